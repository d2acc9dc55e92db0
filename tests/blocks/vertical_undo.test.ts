import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { defaultToolbox } from "../../src/blocks_vertical/default_toolbox";
import { Msg } from "../../src/core/base/msg";
import { parseXml } from "../../src/core/base/xml_text";
import { FieldDropdown } from "../../src/core/fields/field_dropdown";
import { Workspace } from "../../src/core/model/workspace";
import type { Menu, MenuItem } from "../../src/core/widgets/menu";
import { englishMessages } from "../../src/msg/messages";
import { openStackedEditor } from "../support/editor";
import { load } from "../support/projects";
import { actions } from "../support/random_actions";
import {
  expectCopyToFollow,
  expectUndoToGiveBackEverything,
  type FurtherEdit,
  seeds,
} from "../support/random_edits";
import { call, definition, editProcedure, signature, text } from "./procedure_projects";

beforeEach(() => {
  vi.useFakeTimers();
  Object.assign(Msg, englishMessages);
});

afterEach(() => {
  vi.runAllTimers();
});

const offered = [...(parseXml(defaultToolbox)?.querySelectorAll("category > block") ?? [])];

// No ids for default values, as in what is pasted: one that is covered by now would ask for its id again.
for (const shadow of offered.flatMap((block) => [...block.querySelectorAll("shadow")])) {
  shadow.removeAttribute("id");
}

const takeFromPalette: FurtherEdit = (workspace, random) => {
  const block = offered[random(offered.length)];
  load(workspace, block.outerHTML);
  return block.id;
};

/** Without a drawing no menu opens. */
const chooseOption: FurtherEdit = (workspace, random) => {
  const menus = workspace
    .getAllBlocks(true)
    .flatMap((block) => block.getFields_())
    .filter((field) => field instanceof FieldDropdown);
  const menu = menus[random(menus.length)];
  // Not the action in the menu of sounds, and neither those that ask for a name.
  const values = (menu?.getOptions() ?? [])
    .map(([, value]) => value)
    .filter((value) => typeof value === "string" && !value.endsWith("_ID"));
  if (values.length) menu.onItemSelected({} as Menu, { value: values[random(values.length)] } as MenuItem);
  return `choice of ${menu?.name}: ${menu?.getValue()}`;
};

const ARGUMENTS = signature("jump", [{ id: "a" }, { id: "b", type: "b" }]);
const PROCEDURE = definition(ARGUMENTS) + call("C", ARGUMENTS, { a: text("A", "hi") });
const MESSAGES = offered
  .filter((block) => /^event_(whenbroadcastreceived|broadcast)$/.test(block.getAttribute("type") ?? ""))
  .map(({ outerHTML }) => outerHTML)
  .join("");
/** The palette's own have the ids of variables that a program has by now. */
const VARIABLES = `
  <block type="data_setvariableto">
    <field name="VARIABLE" variabletype="">speed</field>
    <value name="VALUE"><shadow type="text"><field name="TEXT">0</field></shadow></value>
  </block>
  <block type="data_variable"><field name="VARIABLE" variabletype="">speed</field></block>
  <block type="data_lengthoflist"><field name="LIST" variabletype="list">names</field></block>`;
const START = PROCEDURE + MESSAGES + VARIABLES;
const EDITS = Array(5).fill(takeFromPalette);

it.each(seeds(60))("undoes and redoes any edits with the whole library (seed %i)", (seed) => {
  const warn = vi.spyOn(console, "warn");
  const options = {
    scrollbars: true,
    collapse: false,
    comments: false,
    toolbox: `<xml><category name="events">${MESSAGES}</category></xml>`,
  };
  const drawn = seed % 2 ? openStackedEditor(options) : null;
  const steps = [editProcedure, ...(drawn ? actions : [chooseOption, chooseOption])];
  expectUndoToGiveBackEverything(drawn ?? new Workspace(), seed, START, EDITS, steps);
  // A covered default value comes back with the message of its name when the one of its id was deleted, and says so.
  const warnings = warn.mock.calls.filter(([text]) => !/conflicts with the passed in id/.test(text));
  expect(warnings).toEqual([]);
});

it("is followed by a second editor", () => {
  const editors = [openStackedEditor({ scrollbars: true }), openStackedEditor({ scrollbars: true })];
  expectCopyToFollow(editors[0], editors[1], 1, START, EDITS, [editProcedure, ...actions]);
});
