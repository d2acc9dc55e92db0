import "../../src/blocks_vertical/procedures";
import { afterEach, beforeEach, expect, test } from "vitest";
import { Msg } from "../../src/core/base/msg";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import * as WidgetDiv from "../../src/core/widgets/widget_div";
import { englishMessages } from "../../src/msg/messages";
import { openEditor } from "../support/editor";
import { Hand } from "../support/gestures";
import { find, load, settle } from "../support/projects";
import { signature } from "./procedure_projects";

interface Declaration {
  addLabelExternal(): void;
  addBooleanExternal(): void;
  addStringNumberExternal(): void;
  onChangeFn(): void;
}

let workspace: WorkspaceSvg;

beforeEach(() => {
  Object.assign(Msg, englishMessages);
  workspace = openEditor();
  const mutation = signature("go", [{ id: "a", type: "n" }]);
  load(
    workspace,
    `<block type="procedures_declaration" id="D" x="200" y="200">${mutation.outerHTML}</block>`,
  );
});

afterEach(() => settle());

const declaration = () => find(workspace, "D") as unknown as Declaration;

/** Types into the text editor that is open. */
function type(text: string): void {
  const input = WidgetDiv.DIV.querySelector("input");
  if (!input) throw new Error("No text editor is open.");
  input.value = text;
  input.dispatchEvent(new Event("input", { bubbles: true }));
}

const pressRemove = () => new Hand().tap(WidgetDiv.DIV.querySelector(".tessaryTextRemoveIcon") as Element);

/** What the host page gets: the code, the names and the defaults. */
function result(): unknown[] {
  const mutation = find(workspace, "D").mutationToDom?.();
  const lists = ["argumentnames", "argumentdefaults"].map((name) => mutation?.getAttribute(name));
  return [mutation?.getAttribute("proccode"), ...lists];
}

test("opens each new part for typing, and keeps what was typed when the next one comes", () => {
  declaration().addBooleanExternal();
  type("ok?");
  declaration().addLabelExternal();
  type("100%");
  declaration().addLabelExternal();
  type("%sure \\%");
  declaration().addStringNumberExternal();
  expect(result()).toEqual([
    "go %s %b 100% \\%sure \\\\% %s",
    '["a","ok?","number or text"]',
    '["default a","false",""]',
  ]);
  expect(WidgetDiv.DIV.querySelector("input")?.value).toBe("number or text");
  expect(find(workspace, "D").toString()).toBe("go a ok? 100% %sure \\% number or text");
});

test("the cross over a text removes its part, but never the last one", async () => {
  declaration().addBooleanExternal();
  pressRemove();
  expect(result()).toEqual(["go %s", '["a"]', '["default a"]']);
  new Hand().tap(find(workspace, "D").inputList[0].fieldRow[0].getSvgRoot() as Element);
  pressRemove();
  expect(result()[0]).toBe("%s");
  new Hand().tap(find(workspace, "D").getChildren(false)[0].getSvgRoot());
  pressRemove();
  expect([result()[0], WidgetDiv.isVisible()]).toEqual(["%s", true]);
});

test("undo and redo go part by part and text by text", async () => {
  const states: unknown[] = [];
  const steps = [
    () => declaration().addLabelExternal(),
    () => type("far"),
    () => declaration().addLabelExternal(),
    () => type("out"),
    () => declaration().addBooleanExternal(),
    () => pressRemove(),
    () => {
      find(workspace, "D").inputList[0].fieldRow[0].showEditor_?.();
      pressRemove();
    },
    () => declaration().addLabelExternal(),
    () => type("again"),
  ];
  for (const step of steps) {
    await settle();
    declaration().onChangeFn();
    states.push(result());
    step();
  }
  await settle();
  declaration().onChangeFn();
  states.push(result());
  const redone = states.slice(1);
  const undone = states.slice(0, -1).reverse();
  for (const [redo, expected] of [
    [false, undone],
    [true, redone],
  ] as const) {
    for (const state of expected) {
      workspace.undo(redo);
      declaration().onChangeFn();
      expect(result()).toEqual(state);
    }
  }
});
