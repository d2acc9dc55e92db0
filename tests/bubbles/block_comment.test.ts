import { afterEach, describe, expect, test } from "vitest";
import type { Coordinate } from "../../src/core/base/coordinate";
import type { PointerLikeEvent } from "../../src/core/base/touch";
import * as Events from "../../src/core/model/events";
import * as Xml from "../../src/core/model/xml";
import type { BlockSvg } from "../../src/core/view/block/block_svg";
import { duplicateAndDragCallback } from "../../src/core/view/menus/block_duplicate";
import { duplicate_ } from "../../src/core/view/menus/clipboard";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import * as DropDownDiv from "../../src/core/widgets/drop_down_div";
import * as WidgetDiv from "../../src/core/widgets/widget_div";
import { bodyOf, closeEditor } from "../support/editor";
import { Hand } from "../support/gestures";
import { at, block, find, load, settle, slotBlock, stack } from "../support/test_blocks";
import { boxOf, expectNextTouchToDrag, label, newsOf, openProject, part, textArea, type } from "./canvas";

let workspace: WorkspaceSvg;

afterEach(() => settle());

const comment = (text: string, attributes = "") =>
  `<comment id="c1" pinned="true" x="300" y="180" w="220" h="150" ${attributes}>${text}</comment>`;
const commented = (text = "abcdefghijklm", attributes = "") =>
  block("stop", "stop", "", at(100, 200)).replace("</block>", `${comment(text, attributes)}</block>`);

const openComment = () => find(workspace, "stop").comment;
const savedComment = () => Xml.workspaceToDom(workspace).querySelector("comment");
const saved = (...names: string[]) => names.map((name) => savedComment()?.getAttribute(name));
const undo = async (redo = false) => {
  workspace.undo(redo);
  await settle();
};

test("opens from a file as it was saved, and only its block can be undone", async () => {
  workspace = await openProject(commented());
  expect(boxOf(workspace, part("zorbicCommentRect"))).toEqual([300, 180, 220, 150]);
  expect(workspace.undoStack_.map((event) => event.type)).not.toContain(Events.COMMENT_CREATE);

  const events = await newsOf(workspace, () => new Hand().tap(part("comment-arrow-down")));
  expect(events).toEqual(['comment_change {"minimized":true}']);
  expect(boxOf(workspace, part("zorbicCommentRect"))).toEqual([300, 180, 200, 32]);
  expect(label()).toBe("abcdefghijkl…");
  expect(saved("w", "h", "minimized")).toEqual(["220", "150", "true"]);
});

test("survives undo and redo of the file's opening", async () => {
  workspace = await openProject(commented());
  const before = Xml.domToText(Xml.workspaceToDom(workspace));
  await undo();
  expect(openComment).toThrow();
  await undo(true);
  expect(Xml.domToText(Xml.workspaceToDom(workspace))).toBe(before);
});

test("right to left, undo brings a deleted one back to its block, also after a zoom", async () => {
  workspace = await openProject(commented(), { rtl: true });
  find(workspace, "stop").setCommentText(null);
  workspace.setScale(0.8);
  await undo();
  expect(saved("x", "y")).toEqual(["300", "180"]);
});

test("a new one opens beside its stack, and redo brings its text back", async () => {
  workspace = await openProject(stack(block("start", "start", "", at(100, 200)), block("stop")));
  const events = await newsOf(workspace, () => find(workspace, "start").setCommentText(""));
  expect(events).toEqual(["comment_create"]);
  const { width } = find(workspace, "start").getHeightWidth();
  expect(boxOf(workspace, part("zorbicCommentRect")).slice(0, 2)).toEqual([100 + width + 32, 184]);
  type("hola");
  textArea().blur();
  await settle();
  for (const text of ["", undefined]) {
    await undo();
    expect(find(workspace, "start").comment?.getText()).toBe(text);
  }
  await undo(true);
  await undo(true);
  expect(find(workspace, "start").comment?.getText()).toBe("hola");
});

describe("typed text is never lost", () => {
  test.each([
    ["minimising by touch", () => new Hand("touch").tap(part("comment-arrow-down"))],
    ["closing", () => openComment()?.setVisible(false)],
    ["leaving", () => textArea().blur()],
  ])("%s commits it", async (_, action) => {
    workspace = await openProject(commented("a"));
    type("bc");
    expect(savedComment()?.textContent).toContain("bc");
    expect((await newsOf(workspace, action))[0]).toMatch(/^comment_change {"text":".*bc.*"}$/);
    expect(openComment()?.text_).toContain("bc");
  });

  test("a pause in typing commits it too, and leaves the cursor", async () => {
    workspace = await openProject(commented("a"));
    textArea().focus();
    textArea().setSelectionRange(0, 0);
    type("bc ");
    await expect.poll(() => savedComment()?.textContent && openComment()?.text_).toBe("bc a");
    expect(textArea().selectionStart).toBe(3);
  });

  test("deleting the comment takes it along, in one event, and undo brings all back", async () => {
    workspace = await openProject(commented("a"));
    type("bc");
    const text = openComment()?.getText();
    const events = await newsOf(workspace, () => new Hand("touch").tap(part("delete-x")));
    expect(events).toEqual(["comment_delete"]);
    expect(openComment()).toBeNull();
    await undo();
    expect(openComment()?.getText()).toBe(text);
  });
});

test.each<[string, (hand: Hand) => void]>([
  ["is cancelled", (hand) => hand.cancel()],
  ["is lifted elsewhere", (hand) => hand.move(0, 60).release()],
])("a touch on the delete icon that %s deletes nothing", async (_, end) => {
  workspace = await openProject(commented());
  end(new Hand("touch").press(part("delete-x")));
  expect(openComment()).not.toBeNull();
});

test("a mouse that leaves the arrow and comes back toggles nothing", async () => {
  workspace = await openProject(commented());
  new Hand().press(part("comment-arrow-down")).move(0, 60).move(0, -60).release();
  expect(openComment()?.isMinimized()).toBe(false);
});

test("follows its block, stays where it is dragged, and both can be undone", async () => {
  workspace = await openProject(commented());
  new Hand("touch").press(part("zorbicCommentTopBar")).move(50, 100).release();
  new Hand()
    .press(bodyOf(find(workspace, "stop")))
    .move(40, 30)
    .release();
  await settle();
  expect(saved("x", "y")).toEqual(["390", "310"]);
  await undo();
  expect(saved("x", "y")).toEqual(["350", "280"]);
  await undo();
  expect(saved("x", "y")).toEqual(["300", "180"]);
});

test("comes back from under the palette, and from outside, so far that its bar can be held", async () => {
  workspace = await openProject(commented(), {
    toolbox: `<xml>${block("stop")}</xml>`,
    horizontalLayout: true,
  });
  const palette = workspace.getFlyout()?.height_ ?? 0;
  const drop = async (x: number, y: number) => {
    const bar = part("zorbicCommentTopBar").getBoundingClientRect();
    new Hand("touch")
      .press({ x: bar.right - 40, y: bar.bottom - 5 })
      .moveTo({ x, y })
      .release();
    await settle(20);
    const { left, right, bottom } = part("zorbicCommentTopBar").getBoundingClientRect();
    return [left, right, bottom].map(Math.round);
  };
  expect((await drop(500, 10))[2]).toBe(palette + 25);
  // Past the button at the end of the bar.
  expect((await drop(2, 400))[1]).toBe(32 + 25);
});

test("a block that was dragged away and deleted comes back with the comment at its side", async () => {
  workspace = await openProject(commented());
  Events.inNewGroup(() => {
    find(workspace, "stop").moveBy(200, 0);
    find(workspace, "stop").dispose();
  });
  await settle();
  await undo();
  expect(saved("x", "y")).toEqual(["300", "180"]);
});

describe("a resize", () => {
  const pull = () => new Hand().press(part("tessaryResizeLine")).move(40, 30);
  const isQuiet = () => {
    let resized = 0;
    const { resizeContents } = workspace;
    workspace.resizeContents = () => resized++;
    workspace.setResizesEnabled(true);
    workspace.resizeContents = resizeContents;
    return resized === 0;
  };

  test("is one event, wherever it ends", async () => {
    workspace = await openProject(commented());
    const hand = pull();
    // Held at its least size, the handle stays behind; the release falls on the delete icon.
    hand.moveTo({ x: 0, y: 0 });
    const events = await newsOf(workspace, () => hand.moveTo(part("delete-x")).release());
    expect(events).toEqual(['comment_change {"height":32,"width":52}']);
    expect(isQuiet()).toBe(true);
    new Hand().press({ x: 700, y: 500 }).move(50, 50).release();
    expect(saved("w", "h")).toEqual(["52", "32"]);
  });

  test("ends when its comment goes, and the next touch counts", async () => {
    workspace = await openProject(commented());
    new Hand("touch").press(part("tessaryResizeLine")).move(40, 30);
    const events = await newsOf(workspace, () => openComment()?.dispose());
    expect(events).toEqual(['comment_change {"height":180,"width":260}', "comment_delete"]);
    expect(isQuiet()).toBe(true);
    expectNextTouchToDrag(workspace);
  });

  test("begins with no right button", async () => {
    workspace = await openProject(commented());
    new Hand().press(part("tessaryResizeLine"), 2).move(40, 30).release();
    expect(saved("w", "h")).toEqual(["220", "150"]);
    expect(isQuiet()).toBe(true);
    expectNextTouchToDrag(workspace);
  });
});

test("a press on its text brings it to the front and leaves the text as it is", async () => {
  workspace = await openProject(commented("línea&#10;".repeat(30)));
  const other = commented("b").replace('id="stop"', 'id="other"').replace('x="300"', 'x="450"');
  load(workspace, other);
  await settle();
  const text = textArea();
  text.focus();
  text.scrollTop = 50;
  new Hand().press(text).move(0, 20).release();
  expect(document.activeElement).toBe(text);
  expect(text.scrollTop).toBe(50);
  expect(part("zorbicCommentTextarea", 1)).toBe(text);
});

test("sizes that are no numbers count as 100", async () => {
  workspace = await openProject(commented());
  openComment()?.setSize(Number.NaN, Number.POSITIVE_INFINITY);
  expect(saved("w", "h")).toEqual(["100", "100"]);
  openComment()?.setSize(10, 10);
  expect(saved("w", "h")).toEqual(["10", "10"]);
  expect(boxOf(workspace, part("zorbicCommentRect")).slice(2)).toEqual([52, 32]);
  expect(textArea().style.height).toBe("0px");
});

test("closes with a block that collapses, goes along with it, and opens again", async () => {
  const repeat = block("repeat", "repeat", commented(), at(100, 200));
  workspace = await openProject(repeat);
  const bubbleXY = () => openComment()?.getXY() as Coordinate;
  const { x, y } = bubbleXY();
  find(workspace, "repeat").setCollapsed(true);
  expect(openComment()?.isVisible()).toBe(false);
  expect(saved("pinned")).toEqual(["true"]);
  find(workspace, "repeat").moveBy(30, 40);
  find(workspace, "repeat").setCollapsed(false);
  expect(openComment()?.isVisible()).toBe(true);
  expect(bubbleXY()).toEqual({ x: x + 30, y: y + 40 });
});

test.each([
  ["its own block", "stop", (text: string) => text],
  ["the loop around it", "repeat", (text: string) => block("repeat", "repeat", text, at(100, 200))],
])("keeps its place when %s is folded, saved, opened and unfolded", async (_name, id, around) => {
  workspace = await openProject(around(commented()));
  const before = openComment()?.getXY();
  find(workspace, id).setCollapsed(true);
  await settle();
  const project = Xml.domToText(Xml.workspaceToDom(workspace));
  closeEditor(workspace);
  workspace = await openProject(project.replace(/<\/?xml>|<variables\/>/g, ""));
  find(workspace, id).setCollapsed(false);
  await settle();
  expect(openComment()?.getXY()).toEqual(before);
});

test("one that is added to a collapsed block opens at once", async () => {
  workspace = await openProject(block("stop", "stop", "", at(100, 200)));
  find(workspace, "stop").setCollapsed(true);
  const events = await newsOf(workspace, () => find(workspace, "stop").setCommentText(""));
  expect(events).toContain("comment_create");
  expect(openComment()?.isVisible()).toBe(true);
});

test.each(["zorbicCommentTextarea", "comment-arrow-down"])(
  "a press on its %s closes what else is open",
  async (name) => {
    workspace = await openProject(commented() + block("forward", "forward", "", at(100, 400)));
    slotBlock(find(workspace, "forward"))?.getField("NUM")?.showEditor_?.();
    expect(WidgetDiv.isVisible()).toBe(true);
    new Hand("touch").tap(part(name));
    expect([WidgetDiv.isVisible(), DropDownDiv.isVisible()]).toEqual([false, false]);
  },
);

test("shows its text where nothing can be edited", async () => {
  workspace = await openProject(commented(`${"palabra ".repeat(12)}&#10;fin`), { readOnly: true });
  const lines = Array.from(
    document.querySelectorAll(".tessaryBubbleCanvas tspan"),
    (line) => line.textContent,
  );
  expect(lines).toHaveLength(4);
  expect(lines.at(-1)).toBe("fin");
  const events = await newsOf(workspace, () => openComment()?.setMinimized(true));
  expect(events).toEqual(['comment_change {"minimized":true}']);
  expect(saved("x", "y", "w", "h")).toEqual(["300", "180", "220", "150"]);
});

describe.each([false, true])("a copy, right to left %s,", (rtl) => {
  /** From each block to its comment: the way that a person sees. */
  const ways = () =>
    workspace.getTopBlocks().map((top) => {
      const { x, y } = top.getRelativeToSurfaceXY();
      const comment = top.comment?.getXY();
      return comment && [comment.x - x, comment.y - y].map(Math.round);
    });

  test.each<[string, (original: BlockSvg) => void]>([
    ["by Ctrl+V", (original) => duplicate_(original)],
    [
      "by touch",
      (original) => {
        const changedTouches = [new Touch({ identifier: 1, target: original.getSvgRoot() })];
        const press = { ...new MouseEvent("touchstart"), type: "touchstart", changedTouches };
        duplicateAndDragCallback(original, press as unknown as PointerLikeEvent)(new MouseEvent("click"));
      },
    ],
  ])("%s has its comment at its side", async (_, copy) => {
    workspace = await openProject(commented(), { rtl });
    copy(find(workspace, "stop"));
    await settle();
    const [original, copied] = ways();
    expect(copied).toEqual(original);
  });
});

test("a copy has an id of its own", async () => {
  workspace = await openProject(commented());
  load(workspace, commented().replace('id="stop"', 'id="copy"'));
  await settle();
  expect(find(workspace, "copy").comment?.id).not.toBe("c1");
  expect(workspace.getCommentById("c1")).toBe(openComment());
});
