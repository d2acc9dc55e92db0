import "../../src/blocks_vertical/procedures";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { Msg } from "../../src/core/base/msg";
import { Tessary } from "../../src/core/base/tessary";
import type { BlockSvg } from "../../src/core/view/block/block_svg";
import { onKeyDown_ } from "../../src/core/view/menus/clipboard";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import * as WidgetDiv from "../../src/core/widgets/widget_div";
import { englishMessages } from "../../src/msg/messages";
import { bodyOf, openEditor } from "../support/editor";
import { Hand } from "../support/gestures";
import { find, load, settle, textOf } from "../support/projects";
import { call, definition, signature } from "./procedure_projects";

const USED = "To delete a block definition, first remove all uses of the block";

let workspace: WorkspaceSvg;

const openWithProcedures = () =>
  openEditor({
    toolbox: '<xml><category name="My Blocks" id="more" custom="PROCEDURE"/></xml>',
    comments: false,
  });

beforeEach(async () => {
  Object.assign(Msg, englishMessages);
  workspace = openWithProcedures();
});

afterEach(() => settle());

const menuTexts = () =>
  Array.from(WidgetDiv.DIV.querySelectorAll(".tessaryMenuItem"), (item) => item.textContent);

function choose(text: string): void {
  const items = Array.from(WidgetDiv.DIV.querySelectorAll(".tessaryMenuItem"));
  new Hand().tap(items.find((item) => item.textContent === text) as Element);
}

const palette = () => workspace.getFlyout()?.getWorkspace() as WorkspaceSvg;
const paletteTexts = () => palette().getTopBlocks().map(String);

test("a new procedure comes into the palette, and its calls out of it with values to type over", async () => {
  vi.spyOn(Tessary.Procedures, "externalProcedureDefCallback").mockImplementation((_mutation, callback) => {
    const args = [
      { id: "a", name: "n" },
      { id: "b", name: "ok", type: "b" },
    ];
    const mutation = signature("jump", args);
    mutation.setAttribute("proccode", "jump %s times %b");
    callback(mutation);
  });
  new Hand().tap(document.querySelector(".tessaryFlyoutButton") as Element);
  await settle();
  expect(workspace.getTopBlocks().map(String)).toEqual(["define jump n times ok"]);

  const [inPalette] = palette().getTopBlocks();
  const inputs = inPalette.inputList.map(
    ({ name, connection, fieldRow }) =>
      fieldRow[0]?.getText() ?? [name, connection?.check_, connection?.targetBlock()?.type],
  );
  expect(inputs).toEqual([
    "jump",
    ["a", null, "text"],
    "times",
    ["b", ["Boolean"], undefined],
    ["", undefined, undefined],
  ]);

  new Hand("touch").press(bodyOf(inPalette)).move(500, 300).release();
  await settle();
  const taken = workspace.getTopBlocks().find((block) => block.type === "procedures_call");
  expect(taken?.mutationToDom?.()?.getAttributeNames()).toEqual(["proccode", "argumentids", "warp"]);
  expect(taken?.getChildren(false).map((child) => child.type)).toEqual(["text"]);

  workspace.undo(false);
  workspace.undo(false);
  await settle();
  expect(paletteTexts()).toEqual([]);
});

test("a new procedure comes into the editor whose button was pressed", async () => {
  vi.spyOn(Tessary.Procedures, "externalProcedureDefCallback").mockImplementation((mutation, callback) =>
    callback(mutation),
  );
  const inFront = openWithProcedures();
  workspace.refreshToolboxSelection_();
  new Hand().tap(inFront.getInjectionDiv()?.querySelector(".tessaryFlyoutButton") as Element);
  await settle();
  expect([inFront, workspace].map((editor) => editor.getTopBlocks().length)).toEqual([1, 0]);
});

test("an argument's name that is dragged out of a definition is one step to undo", async () => {
  load(workspace, definition(signature("go", [{ id: "a" }])));
  await settle();
  workspace.clearUndo();
  const before = textOf(workspace);
  const [name] = find<BlockSvg>(workspace, "P").getChildren(false) as BlockSvg[];
  new Hand().press(bodyOf(name)).move(200, 200).release();
  await settle();
  expect(workspace.getTopBlocks().map(String)).toEqual(["define go a", "a"]);
  workspace.undo(false);
  expect(textOf(workspace)).toBe(before);
});

describe("a definition", () => {
  const alert = () => vi.spyOn(Tessary, "alert").mockImplementation(() => {});
  const openMenu = (id: string) => new Hand().tap(bodyOf(find<BlockSvg>(workspace, id)), 2);
  const press = (keyCode: number, ctrlKey = false) =>
    onKeyDown_(new KeyboardEvent("keydown", { keyCode, ctrlKey, cancelable: true }));

  const waysOut: [string, () => void][] = [
    ["its menu", () => choose("Delete Block")],
    ["the Delete key", () => press(46)],
    ["a cut", () => press(88, true)],
  ];

  test.each(waysOut)(
    "stays while it is called elsewhere, and then goes with its body: by %s",
    async (_name, remove) => {
      const go = signature("go");
      const alerts = alert();
      const lost = call("LOST", signature("gone"));
      load(workspace, definition(go, call("INSIDE", go)), lost, call("CALL", go));
      await settle();
      workspace.clearUndo();
      find<BlockSvg>(workspace, "D").select();
      openMenu("D");
      expect(menuTexts()).not.toContain("Duplicate");
      const before = textOf(workspace);
      remove();
      await settle();
      expect(textOf(workspace)).toBe(before);
      expect([workspace.hasUndoStack(), workspace.hasRedoStack()]).toEqual([false, false]);

      workspace.getBlockById("CALL")?.dispose();
      find<BlockSvg>(workspace, "D").select();
      openMenu("D");
      remove();
      await settle();
      expect(workspace.getAllBlocks().map(({ id }) => id)).toEqual(["LOST"]);
      expect(alerts.mock.calls).toEqual([[USED]]);
    },
  );
});
