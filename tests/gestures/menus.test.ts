import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { replaceMsg } from "../../src/core/base/msg";
import { Tessary } from "../../src/core/base/tessary";
import { Blocks } from "../../src/core/model/blocks";
import * as ContextMenu from "../../src/core/view/menus/context_menu_options";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import * as WidgetDiv from "../../src/core/widgets/widget_div";
import { bodyOf, closeEditor, eventsOf, openEditor, program } from "../support/editor";
import { type Device, Hand } from "../support/gestures";
import { at, block, find, load, settle, stack } from "../support/test_blocks";

let workspace: WorkspaceSvg;

beforeEach(async () => {
  replaceMsg({
    ADD_COMMENT: "Añadir comentario",
    DUPLICATE: "Duplicar",
    DELETE_BLOCK: "Eliminar bloque",
    DELETE_X_BLOCKS: "Eliminar %1 bloques",
    UNDO: "Deshacer",
    REDO: "Rehacer",
  });
  workspace = openEditor();
  load(
    workspace,
    stack(
      block("start", "start", "", at(100, 100)),
      block("repeat", "repeat", stack(block("forward", "a"), block("stop", "b"))),
      block("stop", "c"),
      block("stop", "d"),
    ),
    block("forward", "single", "", at(100, 400)),
  );
  await settle(20);
});

afterEach(async () => {
  // Events that wait for a stopped clock would hold up all later ones.
  if (vi.isFakeTimers()) vi.runOnlyPendingTimers();
  vi.useRealTimers();
  await settle(20);
});

const items = () => Array.from(WidgetDiv.DIV.querySelectorAll(".tessaryMenuItem"));
const texts = () => items().map((item) => item.textContent);
const body = (id: string) => bodyOf(find(workspace, id));

function findItem(text: string): Element {
  const item = items().find((one) => one.textContent === text);
  if (!item) throw new Error(`No item "${text}" among ${texts()}`);
  return item;
}
const choose = (text: string, device?: Device) => new Hand(device).tap(findItem(text));

describe("a finger that rests", () => {
  beforeEach(() => void vi.useFakeTimers());

  test("opens the menu after 750 ms, and lifting it does nothing", async () => {
    const hand = new Hand("touch").press(body("single"));
    await hand.hold(749);
    expect(texts()).toEqual([]);
    await hand.hold(1);
    expect(texts()).toContain("Duplicar");
    const { left, top } = WidgetDiv.DIV.getBoundingClientRect();
    expect({ x: left, y: top }).toEqual(body("single"));
    hand.release();
    expect(texts()).toContain("Duplicar");
    expect(workspace.isDragging()).toBe(false);
  });

  test("opens the canvas's menu under itself, also when the palm comes down after it", async () => {
    const finger = new Hand("touch").press({ x: 600, y: 500 });
    await finger.hold(300);
    const palm = new Hand("touch").press({ x: 900, y: 600 });
    await finger.hold(450);
    const { left, top } = WidgetDiv.DIV.getBoundingClientRect();
    expect([left, top]).toEqual([600, 500]);
    palm.release();
    finger.release();
  });

  test("opens nothing once it has moved away or another finger has lifted", async () => {
    const moved = new Hand("touch").press(body("single")).move(0, 11);
    await moved.hold(1000);
    moved.release();
    const first = new Hand("touch").press(body("single"));
    new Hand("touch").tap({ x: 900, y: 500 });
    await first.hold(1000);
    expect(texts()).toEqual([]);
    first.release();
  });
});

test("a finger that rests on a palette block still pulls it, unless the block has a menu there", async () => {
  closeEditor(workspace);
  Blocks.counter = {
    ...Blocks.stop,
    customContextMenu: (options) => options.push({ text: "Renombrar", enabled: true, callback: () => {} }),
  };
  const toolbox = `<xml>${block("forward")}${block("counter")}</xml>`;
  workspace = openEditor({ toolbox, horizontalLayout: true });
  await settle(20);
  const [forward, counter] = workspace.getFlyout()?.getWorkspace().getTopBlocks() ?? [];
  vi.useFakeTimers();
  for (const [original, menu, taken] of [
    [forward, [], ["forward"]],
    [counter, ["Renombrar"], ["forward"]],
  ] as const) {
    const hand = new Hand("touch").press(bodyOf(original));
    await hand.hold(1000);
    expect(texts()).toEqual(menu);
    hand.move(0, 300).release();
    expect(workspace.getTopBlocks().map(({ type }) => type)).toEqual(taken);
  }
});

describe("the menu of a block", () => {
  test("deletes the block and what is in it; the next ones close up", async () => {
    new Hand().tap(body("repeat"), 2);
    expect(texts()).toEqual(["Duplicar", "Eliminar 3 bloques"]);
    const before = program(workspace);
    choose("Eliminar 3 bloques");
    await settle(20);
    expect([program(workspace), texts()]).toEqual(["single, start c d", []]);
    workspace.undo(false);
    expect(program(workspace)).toBe(before);
  });

  test("opens for the block around a number, and goes with the block", () => {
    const slot = find(workspace, "single").getChildren(false)[0].getSvgRoot();
    new Hand().tap(slot, 2);
    expect(texts()).toContain("Duplicar");
    expect(ContextMenu.currentBlock).toBe(find(workspace, "single"));
    find(workspace, "single").dispose(true, false);
    expect(texts()).toEqual([]);
  });

  test("takes the default block below along, without counting it", async () => {
    load(
      workspace,
      '<block type="stop" id="pair" x="500" y="400"><next><shadow type="stop"/></next></block>',
    );
    await settle(20);
    new Hand().tap(body("pair"), 2);
    choose("Eliminar bloque");
    expect(program(workspace)).toBe("single, start repeat[a b] c d");
  });

  test("hangs a copy on the mouse until the next press", async () => {
    new Hand().tap(body("single"), 2);
    const events = await eventsOf(workspace, () => choose("Duplicar"));
    expect(events).toHaveLength(1);
    const copy = Tessary.selected;
    expect([copy?.id === "single", workspace.isDragging()]).toEqual([false, true]);
    new Hand().tap({ x: body("single").x + 300, y: body("single").y });
    expect(copy?.getRelativeToSurfaceXY()).toMatchObject({ x: 400, y: 400 });
    expect(workspace.isDragging()).toBe(false);
    workspace.undo(false);
    expect(workspace.getTopBlocks()).toHaveLength(2);
  });

  test("lays a copy where it doesn't seem to be joined to another block", async () => {
    // The first place for it would be right behind this one.
    load(workspace, block("stop", "near", "", at(120, 505)));
    new Hand().tap(body("single"), 2);
    await eventsOf(workspace, () => choose("Duplicar", "touch"));
    expect(workspace.getTopBlocks().at(-1)?.getRelativeToSurfaceXY().x).toBe(248);
  });

  test.each<Device>(["mouse", "touch"])("gives each copy made by %s a place of its own", async (device) => {
    const place = body("single");
    for (let count = 0; count < 3; count++) {
      new Hand().tap(place, 2);
      await eventsOf(workspace, () => choose("Duplicar", device));
      // By mouse the copy hangs on the pointer, and is let go where it was taken.
      if (device === "mouse") new Hand().tap(place);
      await settle(20);
    }
    const places = workspace.getTopBlocks().map((top) => String(Object.values(top.getRelativeToSurfaceXY())));
    expect([places.length, new Set(places).size, workspace.isDragging()]).toEqual([5, 5, false]);
    for (const count of [4, 3, 2]) {
      workspace.undo(false);
      expect(workspace.getTopBlocks()).toHaveLength(count);
    }
  });
});

test("the browser's own right click opens a menu and leaves it open", async () => {
  await userEvent.click(find(workspace, "single").getSvgRoot(), {
    button: "right",
    position: { x: 8, y: 8 },
  });
  await userEvent.click(findItem("Eliminar bloque"));
  expect([workspace.getBlockById("single"), texts()]).toEqual([null, []]);
});

test("the menu of the canvas goes back and forth", async () => {
  new Hand().press(body("single")).move(100, 0).release();
  await settle(20);
  const canvas = { x: 900, y: 550 };
  const x = () => find(workspace, "single").getRelativeToSurfaceXY().x;
  new Hand().tap(canvas, 2);
  expect(texts()).toEqual(["Deshacer", "Rehacer", "Eliminar 7 bloques"]);
  choose("Deshacer");
  expect(x()).toBe(100);
  await settle(20);
  new Hand().tap(canvas, 2);
  choose("Rehacer");
  expect(x()).toBe(200);
});

test("a press anywhere closes a menu, and a menu without lines closes what was open", () => {
  new Hand().tap(body("single"), 2);
  new Hand().tap({ x: 900, y: 550 });
  expect(WidgetDiv.isVisible()).toBe(false);
  WidgetDiv.show({}, false);
  ContextMenu.show(new MouseEvent("mousedown"), [], false);
  expect(WidgetDiv.isVisible()).toBe(false);
});

test("a comment from the menu appears under the pointer at any zoom, selected", async () => {
  closeEditor(workspace);
  workspace = openEditor({ comments: true, zoom: { startScale: 0.5 } });
  const canvas = { x: 300, y: 200 };
  new Hand().tap(canvas, 2);
  const events = await eventsOf(workspace, () => choose("Añadir comentario"));
  expect(events).toEqual(["comment_create"]);
  const [comment] = workspace.getTopComments(false);
  expect(comment.getXY()).toMatchObject({ x: 600, y: 400 });
  expect(Tessary.selected).toBe(comment);
});

test("the blocks of all stacks collapse one after the other", () => {
  vi.useFakeTimers();
  const collapsed = () => workspace.getAllBlocks(false).filter((one) => one.isCollapsed()).length;
  ContextMenu.toggleCollapseFn_(workspace.getTopBlocks(true), true);
  const steps = [0, 10, 10, 10, 10, 10].map((pause) => {
    vi.advanceTimersByTime(pause);
    return collapsed();
  });
  expect(steps).toEqual([1, 2, 3, 4, 5, 5]);

  ContextMenu.toggleCollapseFn_(workspace.getTopBlocks(true), false);
  workspace.clear();
  vi.runAllTimers();
});
