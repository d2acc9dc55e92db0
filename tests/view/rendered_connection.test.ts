import { beforeEach, expect, test, vi } from "vitest";
import { Coordinate } from "../../src/core/base/coordinate";
import { Tessary } from "../../src/core/base/tessary";
import * as Events from "../../src/core/model/events";
import type { RenderedConnection } from "../../src/core/view/block/rendered_connection";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { openEditor } from "../support/editor";
import { at, block, find, load, number, settle, slotBlock, stack } from "../support/test_blocks";

let workspace: WorkspaceSvg;

beforeEach(() => {
  workspace = openEditor();
});

function next(id: string): RenderedConnection {
  return find(workspace, id).nextConnection as RenderedConnection;
}

function previous(id: string): RenderedConnection {
  return find(workspace, id).previousConnection as RenderedConnection;
}

test("the closest connection is found within the radius, its edge included", async () => {
  load(workspace, block("stop", "a", "", at(100, 100)), block("stop", "b", "", at(300, 100)));
  await settle();
  // From b's start to a's end it is 136.
  const here = new Coordinate();
  expect(previous("b").closest(136, here)).toEqual({ connection: next("a"), radius: 136 });
  expect(previous("b").closest(135, here)).toEqual({ connection: null, radius: 135 });
  expect(previous("b").closest(10, new Coordinate(-130, 0))).toEqual({ connection: next("a"), radius: 6 });
  expect(previous("b").x_).toBe(300);
});

test("of two equally close connections the one below wins", async () => {
  const blocks = [0, 200].map((y) => block("stop", `a${y}`, "", at(100, y)));
  load(workspace, ...blocks, block("stop", "b", "", at(164, 100)));
  await settle();
  expect(previous("b").closest(100, new Coordinate()).connection).toBe(next("a200"));
});

test("a hidden connection follows its block unseen", async () => {
  load(workspace, block("stop", "a", "", at(100, 100)));
  await settle();
  const connection = next("a");
  connection.setHidden(true);
  connection.setHidden(true);
  find(workspace, "a").moveBy(50, 0);
  expect([connection.inDB_, connection.x_]).toEqual([false, 214]);
  connection.setHidden(false);
  connection.setHidden(false);
  expect(connection.db_?.connections_).toContain(connection);
});

test("palette blocks are never found", async () => {
  workspace.isFlyout = true;
  load(workspace, block("stop", "a", "", at(100, 100)));
  await settle();
  find(workspace, "a").moveBy(1, 1);
  expect(next("a").inDB_).toBe(false);
});

test("a pushed stack keeps the mark of the selection", async () => {
  load(workspace, block("stop", "a", "", at(100, 100)), block("stop", "b", "", at(170, 100)));
  await settle();
  const b = find(workspace, "b");
  const isMarked = () => b.getSvgRoot().classList.contains("tessarySelected");
  previous("b").bumpAwayFrom_(next("a"));
  expect([previous("b").x_ - next("a").x_, previous("b").y_ - next("a").y_, isMarked()]).toEqual([
    48,
    48,
    false,
  ]);
  b.select();
  previous("b").bumpAwayFrom_(next("a"));
  expect(isMarked()).toBe(true);
  Tessary.selected = null;
});

test("nothing is pushed while something is dragged", async () => {
  load(workspace, block("stop", "a", "", at(100, 100)), block("stop", "b", "", at(170, 100)));
  vi.spyOn(workspace, "isDragging").mockReturnValue(true);
  previous("b").bumpAwayFrom_(next("a"));
  expect(find(workspace, "b").getRelativeToSurfaceXY().x).toBe(170);
});

test("a slot gets its number back, but not while an undo brings blocks of its own", async () => {
  const seconds = `<value name="SECONDS">${number(1)}${number(2, "block")}</value>`;
  load(
    workspace,
    `<block type="forward" id="a">${seconds}</block><block type="forward" id="b">${seconds}</block>`,
  );
  await settle();
  const [a, b] = [find(workspace, "a"), find(workspace, "b")];
  slotBlock(a)?.unplug();
  expect(slotBlock(a)?.isShadow()).toBe(true);
  Events.withoutUndo(() => slotBlock(b)?.unplug());
  expect(slotBlock(b)).toBeUndefined();
});

test("a value that no longer fits leaves its slot and moves aside", async () => {
  load(workspace, `<block type="forward" id="a"><value name="SECONDS">${number(2, "block")}</value></block>`);
  await settle();
  const value = slotBlock(find(workspace, "a"));
  find(workspace, "a").getInput("SECONDS")?.setCheck("String");
  expect(value?.getParent()).toBeNull();
  expect(value?.outputConnection?.distanceFrom(next("a"))).toBeGreaterThan(0);
});

test("one connection is highlighted at a time", async () => {
  load(workspace, stack(block("stop", "a", "", at(100, 100)), block("stop", "b")));
  next("a").highlight();
  const path = workspace.getCanvas().querySelector(".tessaryHighlightedConnectionPath");
  expect(path?.getAttribute("transform")).toBe("translate(64,56)");
  expect(path?.getAttribute("d")).toMatch(/^m -20,0 h 5 c 2,0 .* h 5$/);
  next("a").unhighlight();
  next("a").unhighlight();
  expect(path?.isConnected).toBe(false);
});
