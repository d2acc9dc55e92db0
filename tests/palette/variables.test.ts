import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { Msg } from "../../src/core/base/msg";
import { Tessary } from "../../src/core/base/tessary";
import { Blocks } from "../../src/core/model/blocks";
import { DataCategory } from "../../src/core/palette/data_category";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { openEditor } from "../support/editor";

const VARIABLE_BLOCKS = ["variable", "setvariableto", "changevariableby", "showvariable", "hidevariable"];
const LIST_BLOCKS = ["listcontents", "addtolist", "deleteoflist", "insertatlist", "showlist"];
const TYPES = [...VARIABLE_BLOCKS, ...LIST_BLOCKS].map((name) => `data_${name}`);

let workspace: WorkspaceSvg;

beforeEach(() => {
  workspace = openEditor();
  for (const type of TYPES) Blocks[type] = {};
});

afterEach(() => {
  for (const type of TYPES) delete Blocks[type];
  delete Msg.DEFAULT_LIST_ITEM;
});

/** Each element in a line: its type, what it names, its gap. */
function lines(): string[] {
  return DataCategory(workspace).map((element) =>
    [
      element.getAttribute("type") ?? element.getAttribute("callbackKey") ?? element.nodeName,
      element.querySelector(":scope > field")?.textContent,
      element.getAttribute("gap"),
    ]
      .filter(Boolean)
      .join(" "),
  );
}

test("variables come in the order of their names, and the first one has the operations", () => {
  for (const name of ["item 10", "item 2", "banana", "Apricot"]) workspace.createVariable(name);
  workspace.createVariable("no variable", "broadcast_msg");
  expect(lines()).toEqual([
    "CREATE_VARIABLE",
    "data_variable Apricot 8",
    "data_variable banana 8",
    "data_variable item 2 8",
    "data_variable item 10 24",
    ...["setvariableto", "changevariableby", "showvariable", "hidevariable"].map(
      (type) => `data_${type} Apricot 8`,
    ),
    "CREATE_LIST",
  ]);
});

test("names and texts of any kind stay text, and reporters have the id of their variable", () => {
  const name = 'a<b & "c"';
  Msg.DEFAULT_LIST_ITEM = "<thing> & more";
  const list = workspace.createVariable(name, "list");
  expect(lines()).toEqual([
    "CREATE_VARIABLE",
    "CREATE_LIST",
    `data_listcontents ${name} 24`,
    `data_addtolist ${name} 8`,
    "sep 36",
    `data_deleteoflist ${name} 8`,
    `data_insertatlist ${name} 8`,
    "sep 36",
    `data_showlist ${name} 8`,
  ]);
  const elements = DataCategory(workspace);
  expect([elements[2].id, elements[3].hasAttribute("id")]).toEqual([list.getId(), false]);
  const slots = Array.from(elements[6].querySelectorAll("value"), (value) => [
    value.getAttribute("name"),
    value.querySelector("shadow")?.getAttribute("type"),
    value.querySelector("field")?.getAttribute("name"),
    value.textContent,
  ]);
  expect(slots).toEqual([
    ["INDEX", "math_integer", "NUM", "1"],
    ["ITEM", "text", "TEXT", "<thing> & more"],
  ]);
});

test("without blocks for variables only the two buttons are left", () => {
  for (const type of TYPES) delete Blocks[type];
  workspace.createVariable("a");
  workspace.createVariable("b", "list");
  expect(DataCategory(workspace).map(({ nodeName }) => nodeName)).toEqual(["button", "button"]);
});

test("the buttons make a variable and a list", () => {
  vi.spyOn(Tessary, "prompt").mockImplementation((_message, _default, callback) => callback("mine"));
  DataCategory(workspace);
  for (const key of ["CREATE_VARIABLE", "CREATE_LIST"]) {
    workspace.getButtonCallback(key)?.({ getTargetWorkspace: () => workspace } as never);
  }
  expect(workspace.getAllVariables().map(({ name, type }) => [name, type])).toEqual([
    ["mine", ""],
    ["mine", "list"],
  ]);
});
