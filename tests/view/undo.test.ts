import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { SNAP_RADIUS } from "../../src/core/base/constants";
import { Tessary } from "../../src/core/base/tessary";
import { roundPlace } from "../../src/core/base/utils";
import * as Events from "../../src/core/model/events";
import * as Xml from "../../src/core/model/xml";
import { blockCommentOption } from "../../src/core/view/menus/context_menu_options";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import * as WidgetDiv from "../../src/core/widgets/widget_div";
import { bodyOf, openEditor, openStackedEditor } from "../support/editor";
import { Hand } from "../support/gestures";
import { textOf } from "../support/projects";
import { actions } from "../support/random_actions";
import { expectCopyToFollow, expectUndoToGiveBackEverything, seeds } from "../support/random_edits";
import { at, block, find, load, slotBlock, transformOf } from "../support/test_blocks";

const SEEDS = seeds(100);

beforeEach(() => {
  vi.useFakeTimers();
});

afterEach(() => {
  vi.runAllTimers();
});

/** The drawing of each block, and where others find its connections. A file rounds the places of whole stacks. */
function drawing(workspace: WorkspaceSvg): object {
  const blocks = workspace.getAllBlocks().map((block) => {
    const { x, y } = block.getRelativeToSurfaceXY();
    const outline = block.blockFrameElement_.getAttribute("d");
    const connections = block
      .getConnections_(true)
      .map(({ inDB_, x_, y_ }) => `${inDB_} ${roundPlace(x_ - x)} ${roundPlace(y_ - y)}`);
    return [block.id, { outline, connections, place: block.getParent() && transformOf(block) }];
  });
  return Object.fromEntries(blocks);
}

// On screen, blocks also push each other away.
it.each(SEEDS)("gives back every earlier place on the canvas, drawn as after a load (seed %i)", (seed) => {
  const open = seed % 2 ? openEditor : openStackedEditor;
  const toolbox = `<xml>${block("forward", "")}${block("set", "")}</xml>`;
  const options = { scrollbars: true, comments: true, toolbox };
  const workspace = open({ ...options, horizontalLayout: open === openEditor });
  // There a row that is put down also leaves what it would hide.
  workspace.keepsRowsWhole = open === openEditor;
  expectUndoToGiveBackEverything(workspace, seed, undefined, undefined, actions);

  const edited = drawing(workspace);
  const loaded = open({ scrollbars: true });
  Xml.domToWorkspace(Xml.workspaceToDom(workspace), loaded);
  vi.runAllTimers();
  expect(edited).toEqual(drawing(loaded));
});

it("redoes a drop whose undo came before its last moves", () => {
  const workspace = openEditor({ scrollbars: true });
  load(workspace, block("forward", "f"), block("math_number", "old"), block("math_number", "new"));
  const connect = (id: string) =>
    Events.inNewGroup(() =>
      find(workspace, "f").getInput("SECONDS")?.connection?.connect(find(workspace, id).outputConnection),
    );
  connect("old");
  vi.runAllTimers();
  connect("new");
  workspace.undo(false);
  vi.runAllTimers();
  workspace.undo(true);
  const places = ["old", "new"].map((id) => find(workspace, id).getRelativeToSurfaceXY());
  expect(places[0].x - places[1].x).toBe(SNAP_RADIUS);
});

it.each([
  ["collapses", 2],
  ["deletes", 4],
])("takes back in one step what %s all blocks, also before it is through", (_what, line) => {
  vi.spyOn(Tessary, "confirm").mockImplementation((_question, answer) => answer(true));
  const workspace = openEditor({ collapse: true });
  load(workspace, ...[100, 200, 300].map((y) => block("stop", `at ${y}`, "", at(100, y))));
  vi.runAllTimers();
  workspace.clearUndo();
  const before = textOf(workspace);
  workspace.showContextMenu_(new MouseEvent("mousedown"));
  WidgetDiv.DIV.querySelectorAll<HTMLElement>("[role=menuitem]")[line].click();
  vi.advanceTimersByTime(15);
  expect(textOf(workspace)).not.toBe(before);
  workspace.undo(false);
  vi.runAllTimers();
  expect([textOf(workspace), workspace.hasUndoStack()]).toEqual([before, false]);
});

it("takes back a comment out of a block's menu together with the blocks that it pushed aside", () => {
  const workspace = openEditor({ scrollbars: true });
  load(workspace, block("stop", "a", "", at(100, 100)), block("stop", "b", "", at(160, 110)));
  vi.runAllTimers();
  workspace.clearUndo();
  const before = textOf(workspace);
  blockCommentOption(find(workspace, "a")).callback(new Event("click"));
  vi.runAllTimers();
  expect(textOf(workspace)).not.toBe(before);
  workspace.undo(false);
  expect([textOf(workspace), workspace.hasUndoStack()]).toEqual([before, false]);
});

it.each([
  ["one step", Events.inNewGroup],
  ["two steps that are undone at once", (edit: () => void) => edit()],
])("gives a note its place again when its block grew and was deleted in %s", (_how, run) => {
  const workspace = openStackedEditor();
  const note = '<comment pinned="true" x="500" y="300" w="200" h="100">why</comment>';
  load(workspace, block("forward", "f").replace("</block>", `${note}</block>`));
  vi.runAllTimers();
  workspace.clearUndo();
  run(() => {
    slotBlock(find(workspace, "f"))?.setFieldValue("1000", "NUM");
    find(workspace, "f").dispose();
  });
  vi.runAllTimers();
  while (workspace.hasUndoStack()) workspace.undo(false);
  expect(find(workspace, "f").comment?.getXY()).toMatchObject({ x: 500, y: 300 });
});

it("gives a note its text again that was deleted before its block was", () => {
  const workspace = openEditor();
  load(workspace, block("stop", "a").replace("</block>", '<comment pinned="true">why</comment></block>'));
  vi.runAllTimers();
  workspace.clearUndo();
  find(workspace, "a").comment?.setText("");
  find(workspace, "a").dispose();
  vi.runAllTimers();
  while (workspace.hasUndoStack()) workspace.undo(false);
  expect(find(workspace, "a").comment?.getText()).toBe("why");
});

it("leaves a loop where it is when another one that was inside would wrap it, and then lands elsewhere", () => {
  const workspace = openEditor({ scrollbars: true });
  load(workspace, block("repeat", "outer", block("repeat", "inner"), at(300, 200)));
  vi.runAllTimers();
  const hand = new Hand().press(bodyOf(find(workspace, "inner"))).move(-25, -10);
  expect(find(workspace, "outer").getParent()?.isInsertionMarker()).toBe(true);
  hand.move(200, 220).release();
  vi.runAllTimers();
  expect(find(workspace, "outer").getRelativeToSurfaceXY()).toMatchObject({ x: 300, y: 200 });
});

it("brings back a block that can be pressed while its deletion is still shown", () => {
  const workspace = openEditor({ scrollbars: true });
  load(workspace, block("stop", "a", "", at(100, 100)));
  find(workspace, "a").dispose(false, true);
  workspace.undo(false);
  const back = find(workspace, "a");
  const { x, y } = bodyOf(back);
  expect(back.getSvgRoot().contains(document.elementFromPoint(x, y))).toBe(true);
});

it.each([1, 2])("is followed by a second editor (seed %i)", (seed) => {
  const open = seed % 2 ? openEditor : openStackedEditor;
  const editors = [open({ scrollbars: true }), open({ scrollbars: true })];
  expectCopyToFollow(editors[0], editors[1], seed, undefined, [], actions);
});
