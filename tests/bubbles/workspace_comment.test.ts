import { afterEach, describe, expect, test } from "vitest";
import type { Rect } from "../../src/core/base/rect";
import { Tessary } from "../../src/core/base/tessary";
import type { WorkspaceCommentSvg } from "../../src/core/bubbles/workspace_comment_svg";
import * as Events from "../../src/core/model/events";
import * as Xml from "../../src/core/model/xml";
import type { Trashcan } from "../../src/core/view/workspace/trashcan";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { bodyOf } from "../support/editor";
import { type Device, Hand } from "../support/gestures";
import { at, block, find, settle } from "../support/test_blocks";
import { boxOf, expectNextTouchToDrag, label, newsOf, openProject, part, textArea, type } from "./canvas";

let workspace: WorkspaceSvg;

afterEach(() => settle());

const note = '<comment id="n" x="300" y="100" w="200" h="200">hola</comment>';
const comment = () => workspace.getCommentById("n") as WorkspaceCommentSvg;
const savedText = () =>
  Array.from(Xml.workspaceToDom(workspace).querySelectorAll("comment"), Xml.domToText).join();
const body = () => part("zorbicCommentTarget");

test("a minimised one is a bar, and keeps the size that the file didn't give", async () => {
  workspace = await openProject('<comment id="n" x="30" y="40" minimized="true">hola</comment>');
  expect(boxOf(workspace, part("zorbicCommentRect"))).toEqual([30, 40, 200, 32]);
  expect(savedText()).toBe('<comment id="n" minimized="true" x="30" y="40" h="100" w="100">hola</comment>');
  expect(comment().getBoundingRectangle().bottomRight).toEqual({ x: 130, y: 140 });
  // On its label.
  new Hand("touch").press(part("zorbicCommentTopBar")).move(50, 0).release();
  expect(comment().getXY()).toEqual({ x: 80, y: 40 });
});

test("comes and goes with one event each, and undo brings it back whole", async () => {
  workspace = await openProject("");
  const project = Xml.textToDom(`<xml>${note}</xml>`);
  expect(await newsOf(workspace, () => Xml.domToWorkspace(project, workspace))).toEqual(["comment_create"]);
  type(" y más");
  const text = savedText();
  expect(await newsOf(workspace, () => new Hand("touch").tap(part("delete-x")))).toEqual(["comment_delete"]);
  expect(savedText()).toBe("");
  workspace.undo(false);
  expect(savedText()).toBe(text);
});

test("one outside the view comes back so far that its bar can be held", async () => {
  workspace = await openProject(note.replace("300", "5000"));
  // Past the button at the start of the bar.
  expect(comment().getXY()).toEqual({ x: workspace.getWidth() - 32 - 25, y: 100 });
});

test("what was typed last comes back also when more than the comment went", async () => {
  workspace = await openProject(note);
  comment().select();
  type("!");
  const text = savedText();
  Events.inNewGroup(() => workspace.clear());
  await settle();
  workspace.undo(false);
  expect(savedText()).toBe(text);
});

describe.each<Device>(["mouse", "touch"])("with a %s", (device) => {
  const hand = () => new Hand(device);

  test("the first press on the text selects it, the next one writes", async () => {
    workspace = await openProject(note + block("stop", "stop", "", at(100, 100)));
    find(workspace, "stop").select();
    await settle();
    expect(await newsOf(workspace, () => hand().tap(body()))).toEqual(["ui selected n"]);
    expect(Tessary.selected).toBe(comment());
    expect(document.activeElement).toBe(textArea());

    const press = await newsOf(workspace, () => hand().press(textArea()).move(50, 50).release());
    expect(press).toEqual([]);
    hand().press(part("zorbicCommentTopBar")).move(50, 50).release();
    expect(comment().getXY()).toEqual({ x: 350, y: 150 });

    hand().tap({ x: 900, y: 500 });
    await settle();
    hand().press(body()).move(50, 50).release();
    expect(comment().getXY()).toEqual({ x: 400, y: 200 });
  });

  test("minimising keeps what was typed; opening it again is one step of undo", async () => {
    workspace = await openProject(note);
    type("!");
    const text = comment().getText();
    expect(await newsOf(workspace, () => hand().tap(part("comment-arrow-down")))).toEqual([
      `comment_change {"text":"${text}"}`,
      'comment_change {"minimized":true}',
    ]);
    expect(label()).toBe(text);
    expect(await newsOf(workspace, () => hand().tap(part("comment-arrow-up")))).toEqual([
      'comment_change {"minimized":false}',
      '(comment_change {"height":200,"width":200})',
    ]);
    expect(textArea().value).toBe(text);
  });

  test("a resize tells of itself once, at its end", async () => {
    workspace = await openProject(note);
    const pull = hand().press(part("tessaryResizeLine"));
    expect(await newsOf(workspace, () => pull.move(-190, -190))).toEqual([]);
    expect(await newsOf(workspace, () => pull.release())).toEqual([
      'comment_change {"height":54,"width":52}',
    ]);
    workspace.undo(false);
    expect(boxOf(workspace, part("zorbicCommentRect")).slice(2)).toEqual([200, 200]);
  });
});

test("a tap on a long one leaves its text where it is", async () => {
  workspace = await openProject(note.replace("hola", "hola&#10;".repeat(30)));
  new Hand("touch").tap(body());
  await settle();
  expect([document.activeElement, textArea().scrollTop]).toEqual([textArea(), 0]);
});

test("is deleted by a drop on the trash can, and comes back where it was", async () => {
  workspace = await openProject(note, { trashcan: true });
  comment().select();
  await settle();
  const { left, top } = (workspace.trashcan as Trashcan).getClientRect() as Rect;
  const carryToTrash = () =>
    new Hand("touch").press(part("zorbicCommentTopBar")).moveTo({ x: left + 30, y: top + 30 });
  const events = await newsOf(workspace, () => carryToTrash().release());
  expect(events.map((line) => line.split(" ")[0])).toEqual(["comment_move", "ui", "comment_delete"]);
  workspace.undo(false);
  expect(savedText()).toContain('x="300" y="100"');
  new Hand().press(body()).move(50, 0).release();
  expect(comment().getXY().x).toBe(350);

  // The system, not the finger, ends this one.
  const hand = carryToTrash();
  workspace.cancelCurrentGesture();
  hand.release();
  expect(savedText()).toContain("hola");
});

test.each<[Device, number]>([
  ["mouse", 0],
  ["mouse", 60],
  ["touch", 60],
])("a %s that has moved it by %i lets go when it is deleted meanwhile", async (device, distance) => {
  workspace = await openProject(note + block("stop", "stop", "", at(100, 100)));
  const hand = new Hand(device).press(part("zorbicCommentTopBar")).move(distance, 0);
  comment().dispose();
  hand.release();
  expect([Tessary.selected, workspace.currentGesture_]).toEqual([null, null]);
  expectNextTouchToDrag(workspace);
});

test("right to left, its place counts from the right edge", async () => {
  workspace = await openProject(note, { rtl: true });
  expect(boxOf(workspace, part("zorbicCommentRect"))).toEqual([500, 100, 200, 200]);
  expect(savedText()).toContain('x="300" y="100"');
  new Hand().press(part("tessaryResizeLine")).move(-40, 10).release();
  expect(boxOf(workspace, part("zorbicCommentRect"))).toEqual([460, 100, 240, 210]);
});

test("can be opened and closed, but not changed, where nothing can be edited", async () => {
  workspace = await openProject(note, { readOnly: true });
  expect(() => part("delete-x")).toThrow();
  new Hand("touch").tap(textArea());
  type(" a todos");
  expect(textArea().value).toBe("hola");
  new Hand("touch").tap(part("comment-arrow-down"));
  expect(boxOf(workspace, part("zorbicCommentRect")).slice(2)).toEqual([200, 32]);
});

test("a press that ends on the delete icon after a block was dragged there lets go of the block", async () => {
  workspace = await openProject(note + block("stop", "stop", "", at(100, 100)));
  new Hand()
    .press(bodyOf(find(workspace, "stop")))
    .moveTo(part("delete-x"))
    .release();
  expect(workspace.isDragging()).toBe(false);
  expect(comment()).not.toBeNull();
});
