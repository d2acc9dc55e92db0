import { beforeEach, expect, test, vi } from "vitest";
import { defaultToolbox } from "../../src/blocks_vertical/default_toolbox";
import { Msg } from "../../src/core/base/msg";
import { Tessary } from "../../src/core/base/tessary";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import * as DropDownDiv from "../../src/core/widgets/drop_down_div";
import { englishMessages } from "../../src/msg/messages";
import { openStackedEditor } from "../support/editor";
import { find, load, settle, textOf } from "../support/projects";

let workspace: WorkspaceSvg;

beforeEach(() => {
  Object.assign(Msg, englishMessages);
  workspace = openStackedEditor({ toolbox: defaultToolbox });
});

function menuOf(type: string) {
  const block = workspace.getAllBlocks().find((one) => one.type === type);
  return block?.getField("BROADCAST_OPTION");
}

function choose(type: string, label: string): void {
  menuOf(type)?.showEditor_?.();
  const options = [...DropDownDiv.getContentDiv().querySelectorAll<HTMLElement>("[role^=menuitem]")];
  options.find(({ textContent }) => textContent === label)?.click();
}

test("a message from the palette is the same one after any undo and redo", async () => {
  vi.spyOn(Tessary, "prompt").mockImplementation(
    (_question, _name, answer) => void setTimeout(answer, 0, "go"),
  );
  const palette = workspace.getFlyout();
  const hat = palette
    ?.getWorkspace()
    .getTopBlocks()
    .find(({ type }) => type === "event_whenbroadcastreceived");
  if (hat) palette?.createBlock(hat);
  await settle();
  const states = [textOf(workspace)];
  choose("event_whenbroadcastreceived", "New message");
  await settle();
  states.push(textOf(workspace));
  for (let round = 0; round < 2; round++) {
    workspace.undo(false);
    expect(textOf(workspace)).toBe(states[0]);
    workspace.undo(false);
    expect(textOf(workspace)).toBe("<variables/>");
    await settle();
    for (const state of states) {
      workspace.undo(true);
      expect(textOf(workspace)).toBe(state);
    }
  }
});

test.each([
  ["takes the id that it has there", ""],
  ["keeps the id that the project declares", '<variable type="broadcast_msg" id="MINE">message1</variable>'],
])("a project's message that the palette offers %s", (_what, declared) => {
  const palette = workspace.getFlyout()?.getWorkspace();
  const offered = palette?.getPotentialVariableMap()?.getVariable("message1", "broadcast_msg");
  const field = '<field name="BROADCAST_OPTION" id="MINE" variabletype="broadcast_msg">message1</field>';
  const hat = `<block type="event_whenbroadcastreceived">${field}</block>`;
  load(workspace, `<variables>${declared}</variables>`, hat, hat);
  expect(workspace.getAllVariables().map((one) => one.getId())).toEqual([
    declared ? "MINE" : offered?.getId(),
  ]);
});

test.each([
  ["another", ["message1", "go"], "go"],
  ["a new", ["message1"], "message2"],
])("a block that sends a message which the host deletes sends %s one", async (_which, names, next) => {
  vi.spyOn(Tessary, "confirm").mockImplementation((_question, answer) => answer(true));
  const variables = names.map((name) => `<variable type="broadcast_msg" id="${name}">${name}</variable>`);
  const field = '<field name="BROADCAST_OPTION" id="message1" variabletype="broadcast_msg">message1</field>';
  const menu = `<shadow type="event_broadcast_menu">${field}</shadow>`;
  load(
    workspace,
    `<variables>${variables.join("")}</variables>
     <block type="event_broadcast" id="b"><value name="BROADCAST_INPUT">${menu}</value></block>
     <block type="event_whenbroadcastreceived" id="hat">${field}</block>`,
  );
  await settle();
  workspace.clearUndo();
  const sent = () => {
    const options = menuOf("event_broadcast_menu")?.getOptions?.() ?? [];
    const { name } = menuOf("event_broadcast_menu")?.getVariable?.() ?? {};
    return options.some(([label]) => label === name) && name;
  };
  workspace.deleteVariableById("message1");
  expect([sent(), workspace.getBlockById("hat")]).toEqual([next, null]);
  expect(textOf(workspace)).not.toContain("message1");
  workspace.undo(false);
  expect([sent(), find(workspace, "hat").type]).toEqual(["message1", "event_whenbroadcastreceived"]);
  workspace.undo(true);
  expect(sent()).toBe(next);
});
