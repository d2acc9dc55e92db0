import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import {
  DELETE_AREA_NONE,
  DELETE_AREA_TOOLBOX,
  DELETE_AREA_TRASH,
  type DeleteArea,
} from "../../src/core/base/constants";
import { Coordinate } from "../../src/core/base/coordinate";
import { Tessary } from "../../src/core/base/tessary";
import { WorkspaceCommentSvg } from "../../src/core/bubbles/workspace_comment_svg";
import { DraggedConnectionManager } from "../../src/core/gestures/dragged_connection_manager";
import { WorkspaceDragger } from "../../src/core/gestures/workspace_dragger";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { eventsOf, openEditor, program } from "../support/editor";
import { Hand } from "../support/gestures";
import { at, block, find, load, settle } from "../support/test_blocks";

test.each([
  [300, 100],
  [700, 0],
  [-2000, 1200],
])("a canvas dragged by %i pixels is scrolled to %i, inside its content", (delta, expected) => {
  const set = vi.fn();
  const metrics = { contentLeft: -500, contentWidth: 2000, viewWidth: 800 };
  const rows = { contentTop: 0, contentHeight: 100, viewHeight: 600 };
  const workspace = {
    getMetrics: () => ({ ...metrics, ...rows }),
    scrollX: 100,
    scrollY: 0,
    scrollbar: { set },
    setupDragSurface: vi.fn(),
    resetDragSurface: vi.fn(),
  } as unknown as WorkspaceSvg;
  const dragger = new WorkspaceDragger(workspace);
  dragger.startDrag();
  dragger.endDrag(new Coordinate(delta, 50));
  // Content lower than the view sits at the view's far edge.
  expect(set).toHaveBeenLastCalledWith(expected, -500);
  expect(workspace.resetDragSurface).toHaveBeenCalledOnce();
});

describe("a comment on the canvas", () => {
  let workspace: WorkspaceSvg;
  let comment: WorkspaceCommentSvg;

  beforeEach(async () => {
    const toolbox = '<xml><label text="Palette"/></xml>';
    workspace = openEditor({ comments: true, toolbox, horizontalLayout: true, zoom: { startScale: 2 } });
    comment = new WorkspaceCommentSvg(workspace, "a note", 100, 100, false, "note");
    comment.initSvg();
    comment.moveBy(100, 100);
    await settle(20);
  });

  afterEach(() => settle());

  const press = () => new Hand().press(comment.getSvgRoot());
  const place = () => workspace.getCommentById("note")?.getXY();

  test("moves by the pointer's way at the workspace's zoom, as one step", async () => {
    const events = await eventsOf(workspace, () => press().move(100, 50).release());
    expect(events).toEqual(["comment_move"]);
    expect(place()).toMatchObject({ x: 150, y: 125 });
    workspace.undo(false);
    expect(place()).toMatchObject({ x: 100, y: 100 });
  });

  test("goes when it is dropped on the palette, and comes back where it was", async () => {
    const events = await eventsOf(workspace, () => press().moveTo({ x: 300, y: 5 }).release());
    expect(events).toEqual(["comment_move", "comment_delete"]);
    expect(place()).toBeUndefined();
    expect(workspace.getBlockDragSurface()?.getCurrentBlock()).toBeNull();
    workspace.undo(false);
    expect(place()).toMatchObject({ x: 100, y: 100 });
  });

  test("is selected and ready for its text after a click", () => {
    press().release();
    expect(Tessary.selected).toBe(comment);
    expect(document.activeElement).toBeInstanceOf(HTMLTextAreaElement);
  });
});

test("the simple preview marks the connection that a drop would join", async () => {
  const workspace = openEditor();
  load(workspace, block("start", "start", "", at(100, 100)), block("stop", "stop", "", at(400, 400)));
  await settle();
  const stop = find(workspace, "stop");
  const manager = new DraggedConnectionManager(stop);
  const marks = () => document.querySelectorAll(".tessaryHighlightedConnectionPath").length;
  const near = new Coordinate(100 + find(workspace, "start").width - 400, 100 - 400);

  const step = (way: Coordinate, deleteArea: DeleteArea, isOutside = false) => {
    manager.update(way, deleteArea, isOutside);
    return [marks(), manager.wouldConnectBlock(), manager.wouldDeleteBlock()];
  };
  expect(step(new Coordinate(0, 0), DELETE_AREA_NONE)).toEqual([0, false, false]);
  expect(step(near, DELETE_AREA_NONE)).toEqual([1, true, false]);
  expect(step(near, DELETE_AREA_TRASH)).toEqual([1, true, false]);
  expect(step(near, DELETE_AREA_TOOLBOX)).toEqual([0, true, true]);
  expect(step(near, DELETE_AREA_NONE, true)).toEqual([0, false, false]);
  step(near, DELETE_AREA_NONE);
  manager.applyConnections();
  expect([program(workspace), marks()]).toEqual(["start stop", 0]);
  manager.dispose();
});
