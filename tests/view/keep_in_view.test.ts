import { beforeEach, describe, expect, test, vi } from "vitest";
import { TOOLBOX_AT_TOP } from "../../src/core/base/constants";
import * as Events from "../../src/core/model/events";
import type { Flyout } from "../../src/core/palette/flyout_base";
import { keepInView } from "../../src/core/view/places/keep_in_view";
import type { Metrics } from "../../src/core/view/workspace/workspace_metrics";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { randomFrom } from "../support/random_edits";
import { at, block, find, load, stack } from "../support/test_blocks";
import { openBareWorkspace } from "./bare_workspace";

let workspace: WorkspaceSvg;
let view: Partial<Metrics>;

beforeEach(() => {
  vi.useFakeTimers();
  view = { viewWidth: 800, viewHeight: 600, viewLeft: 0, viewTop: 0, absoluteLeft: 0, absoluteTop: 0 };
  workspace = openBareWorkspace({ toolboxPosition: TOOLBOX_AT_TOP, getMetrics: () => view as Metrics });
  keepInView(workspace);
});

function placeAfter(x: number, y: number) {
  load(workspace, block("stop", "a", "", at(x, y)));
  vi.advanceTimersByTime(20);
  const place = find(workspace, "a").getRelativeToSurfaceXY();
  return [place.x, place.y].map((value) => Math.round(value * 100) / 100);
}

// A stop block is 72 wide and 64 high.
test.each([
  { scale: 1, from: [100, 100], to: [100, 100] },
  { scale: 1, from: [-30, -30], to: [-30, -30] },
  { scale: 1, from: [-500, -500], to: [25 - 72, 25 - 64] },
  { scale: 1, from: [5000, 5000], to: [775, 575] },
  { scale: 0.5, from: [1500, 1100], to: [1500, 1100] },
  { scale: 0.5, from: [5000, -500], to: [1550, 50 - 64] },
])("at scale $scale a stack dropped at $from comes to lie at $to", ({ scale, from, to }) => {
  workspace.setScale(scale);
  expect(placeAfter(from[0], from[1])).toEqual(to);
});

test("a stack under the palette counts as out of view", () => {
  workspace.flyout_ = { isVisible: () => true, getWorkspace: () => null, height_: 150 } as unknown as Flyout;
  view.viewTop = -150;
  expect(placeAfter(100, -100)).toEqual([100, 25 - 64]);
  workspace.flyout_ = null;
});

test("of a row the first block stays in view: any other one would leave the row", () => {
  load(workspace, stack(block("stop", "a", "", at(-100, 100)), block("stop", "b"), block("stop", "c")));
  vi.advanceTimersByTime(20);
  expect(find(workspace, "a").getRelativeToSurfaceXY()).toMatchObject({ x: 25 - 72, y: 100 });
});

test("a stack that zooming pushes out of the view comes back, and returns with the former scale", () => {
  placeAfter(700, 500);
  const placeAt = (scale: number) => {
    workspace.setScale(scale);
    vi.advanceTimersByTime(20);
    return find(workspace, "a").getRelativeToSurfaceXY();
  };
  expect(placeAt(2)).toMatchObject({ x: 387.5, y: 287.5 });
  expect(placeAt(1)).toMatchObject({ x: 700, y: 500 });
});

test("a tablet that is turned and turned back shows all stacks as before, but for one that was moved since", () => {
  const places = () => workspace.getTopBlocks().map((top) => top.getRelativeToSurfaceXY().y);
  load(workspace, ...[100, 400, 500].map((y) => block("stop", `at${y}`, "", at(100, y))));
  const look = (height: number) => {
    view.viewHeight = height;
    workspace.fireChangeListener(new Events.Ui(null));
    vi.advanceTimersByTime(20);
    return places();
  };
  expect(look(300)).toEqual([100, 275, 275]);
  find(workspace, "at400").moveBy(0, -75);
  expect(look(600)).toEqual([100, 200, 500]);
});

describe("a page that keeps rows whole", () => {
  const place = (id: string) => {
    const { x, y } = find(workspace, id).getRelativeToSurfaceXY();
    return [x, y];
  };
  const row = (id: string, length: number, x: number, y: number) => {
    const rest = Array.from({ length: length - 1 }, (_, index) => block("stop", `${id}${index + 1}`));
    return stack(block("stop", id, "", at(x, y)), ...rest);
  };
  const look = (viewWidth: number, viewHeight: number) => {
    Object.assign(view, { viewWidth, viewHeight });
    workspace.fireChangeListener(new Events.Ui(null));
    vi.advanceTimersByTime(20);
  };

  beforeEach(() => {
    workspace.keepsRowsWhole = true;
  });

  // The blocks of a row are 64 apart, and the last one is 72 wide.
  test.each([
    { name: "a row moves left until its next block has room", length: 4, from: [600, 100], to: [511, 100] },
    {
      name: "a long one no farther than its first block allows",
      length: 20,
      from: [600, 100],
      to: [10, 100],
    },
    { name: "a single block stays at the edge", length: 1, from: [760, 100], to: [760, 100] },
    { name: "all of it lies above the lower edge", length: 1, from: [100, 590], to: [100, 536] },
  ])("$name", ({ length, from, to }) => {
    load(workspace, row("a", length, from[0], from[1]));
    vi.advanceTimersByTime(20);
    expect(place("a")).toEqual(to);
  });

  test("rows that a low view pushes together lie beside each other in their order, and return", () => {
    load(workspace, row("a", 2, 100, 300), row("b", 2, 100, 420), row("c", 9, 300, 500));
    look(800, 300);
    const heights = ["a", "b", "c"].map((id) => place(id)[1]);
    expect(heights[1] - heights[0]).toBeGreaterThanOrEqual(64);
    expect(heights[2] - heights[1]).toBeGreaterThanOrEqual(64);
    look(1000, 600);
    expect(["a", "b", "c"].map(place)).toEqual([
      [100, 300],
      [100, 420],
      [300, 500],
    ]);
  });

  // With the last two seeds, joining two rows once swapped two others.
  test.each([7, 380123, 902777])(
    "many rows keep their order in every view, and undo and the way back give each its place (%i)",
    (seed) => {
      const random = randomFrom(seed);
      for (let round = 0; round < 30; round++) {
        workspace.clear();
        const lengths = Array.from({ length: 9 }, () => 1 + random(9));
        load(
          workspace,
          ...lengths.map((length, index) => row(`r${index}`, length, random(950), random(530))),
        );
        look(1000, 600);
        workspace.clearUndo();
        const places = () => workspace.getTopBlocks(true).map(({ id }) => [id, ...place(id).map(Math.round)]);
        const order = () => workspace.getTopBlocks(true).map(({ id }) => id);
        const [before, orderBefore] = [places(), order()];

        look(600, 300);
        const turned = places();
        expect(order()).toEqual(orderBefore);
        look(1000, 600);
        expect(places()).toEqual(before);
        look(600, 300);
        expect(places()).toEqual(turned);

        const [first, second] = workspace.getTopBlocks();
        Events.inGroup(() => first.lastConnectionInStack()?.connect(second.previousConnection as never));
        look(600, 300);
        const joined = places();
        expect(order()).toEqual(orderBefore.filter((id) => id !== second.id));
        workspace.undo(false);
        look(600, 300);
        expect(places()).toEqual(turned);
        workspace.undo(true);
        look(600, 300);
        expect(places()).toEqual(joined);

        const orderJoined = order();
        workspace.getTopBlocks()[random(8)].moveBy(random(200) - 100, random(200) - 100);
        look(600, 300);
        const orderMoved = order();
        look(1000, 600);
        expect(order()).toEqual(orderMoved);
        workspace.undo(false);
        look(1000, 600);
        expect(order()).toEqual(orderJoined);
        workspace.undo(false);
        look(1000, 600);
        expect(places()).toEqual(before);
      }
    },
  );

  test("rows that another one pushes up keep their order, also where a fraction decides", () => {
    load(workspace, row("a", 1, 100, 100), row("b", 1, 200, 95), row("c", 4, 180, 300));
    find(workspace, "a").moveBy(0, 0.4);
    find(workspace, "b").moveBy(0, -0.4);
    look(800, 232.3);
    expect(place("b")[1]).toBeCloseTo(232.3 - 64 - 10 - 64);
    expect(workspace.getTopBlocks(true).map(({ id }) => id)).toEqual(["a", "b", "c"]);
  });

  test("rows beside each other make no room for each other", () => {
    load(workspace, row("a", 2, 100, 500), row("b", 2, 400, 500));
    look(800, 300);
    expect([place("a"), place("b")]).toEqual([
      [100, 300 - 64],
      [400, 300 - 64],
    ]);
  });

  test("in a narrow view no row lies behind another one as long as there is room", () => {
    const rows = [row("a", 4, 525, 75), row("b", 4, 842, 238), row("c", 5, 526, 261), row("d", 7, 736, 325)];
    load(workspace, ...rows);
    look(1230, 407);
    look(800, 1400);
    const heights = ["a", "b", "c", "d"].map((id) => place(id)[1]);
    for (const index of [1, 2, 3]) expect(heights[index] - heights[index - 1]).toBeGreaterThanOrEqual(64);
  });

  test("rows for which a low view has no room share its height, also below one that stands out of it", () => {
    const ids = ["a", "b", "c", "d", "e"];
    load(workspace, ...ids.map((id, index) => row(id, 2, 100, 100 * index - 20)));
    look(800, 300);
    const heights = ids.map((id) => place(id)[1]);
    expect(heights[0]).toBe(-20);
    for (const index of [1, 2, 3, 4]) expect(heights[index] - heights[index - 1]).toBeGreaterThan(50);
  });

  /** Over the canvas, as a page does whose editor doesn't begin in its corner. */
  function layButton(left: number, top: number, width: number, height: number) {
    const editor = workspace.getInjectionDiv();
    editor.style.cssText = "position: absolute; left: 50px; top: 30px";
    const button = editor.appendChild(document.createElement("div"));
    button.style.cssText = `position: absolute; left: ${left}px; top: ${top}px; width: ${width}px; height: ${height}px`;
    workspace.covers = [button];
    return button;
  }

  // A row of seven blocks is 456 wide.
  test.each([
    { name: "moves to the left of a button", length: 7, from: [300, 500], to: [134, 500] },
    { name: "too long for that lies above it", length: 9, from: [100, 500], to: [100, 426] },
    { name: "that only touches it goes up a little", length: 7, from: [300, 440], to: [300, 426] },
  ])("a row that $name", ({ length, from, to }) => {
    layButton(600, 500, 180, 60);
    load(workspace, row("a", length, from[0], from[1]));
    vi.advanceTimersByTime(20);
    expect(place("a")).toEqual(to);
  });

  test("a button that grows pushes a row aside, which pushes others", async () => {
    const button = layButton(650, 500, 130, 60);
    load(workspace, row("above", 2, 500, 20), row("beside", 4, 100, 500), row("a", 3, 400, 500));
    look(800, 600);
    expect(place("a")).toEqual([400, 500]);
    // Whoever begins to watch something hears of it once at first.
    await new Promise((heard) => new ResizeObserver(heard).observe(button));
    look(800, 600);
    Object.assign(button.style, { left: "550px", width: "230px" });
    await vi.waitFor(() => expect(place("a")).toEqual([550 - 10 - 200, 536]));
    expect(["above", "beside"].map(place)).toEqual([
      [500, 20],
      [100, 536 - 10 - 64],
    ]);
  });

  test("rows that have room don't cover each other because of a rounding error", () => {
    layButton(600, 20, 100, 91);
    load(workspace, row("a", 2, 519, 90), row("b", 1, 421, 110), row("c", 2, 519, 112));
    look(800, 600);
    expect(place("c")[1] - place("a")[1]).toBeGreaterThanOrEqual(64);
  });

  test("rows lie still when another one is put down beside them", () => {
    load(workspace, row("a", 4, 40, 100), row("b", 1, 60, 290));
    look(800, 300);
    const before = [place("a"), place("b")];
    load(workspace, row("c", 4, 88, 200));
    look(800, 300);
    expect([place("a"), place("b"), place("c")]).toEqual([...before, [88, 200]]);
  });

  test.each([
    ["another row", "last", ""],
    ["a new block", "new", block("stop", "new")],
  ])("a row that undo parts from %s goes back, and with redo moves again", (_what, next, made) => {
    load(workspace, row("a", 3, 580, 100), block("stop", "last", "", at(100, 300)));
    look(800, 600);
    const before = place("a");
    Events.inNewGroup(() => {
      load(workspace, made);
      find(workspace, "a2").nextConnection?.connect(find(workspace, next).previousConnection as never);
    });
    look(800, 600);
    const after = place("a");
    expect(after[0]).toBeLessThan(before[0]);
    for (const [isRedo, expected] of [
      [false, before],
      [true, after],
    ] as const) {
      workspace.undo(isRedo);
      look(800, 600);
      expect(place("a")).toEqual(expected);
    }
    expect(workspace.hasRedoStack()).toBe(false);
  });
});

test("undo goes past these moves", () => {
  expect(placeAfter(5000, 0)).toEqual([775, 0]);
  workspace.undo(false);
  vi.advanceTimersByTime(20);
  expect(workspace.getAllBlocks()).toEqual([]);
  workspace.undo(true);
  vi.advanceTimersByTime(20);
  expect(find(workspace, "a").getRelativeToSurfaceXY().x).toBe(775);
});

test("nothing moves during a drag, in a view without size or to and fro in a tiny one", () => {
  const dragging = vi.spyOn(workspace, "isDragging").mockReturnValue(true);
  expect(placeAfter(-500, 0)).toEqual([-500, 0]);
  dragging.mockReturnValue(false);

  view.viewWidth = 0;
  find(workspace, "a").moveBy(0, 1);
  vi.advanceTimersByTime(20);
  expect(find(workspace, "a").getRelativeToSurfaceXY().x).toBe(-500);

  view.viewWidth = 10;
  find(workspace, "a").moveBy(0, 1);
  vi.advanceTimersByTime(20);
  const moves = vi.spyOn(find(workspace, "a"), "moveBy");
  find(workspace, "a").moveBy(0, 1);
  vi.advanceTimersByTime(20);
  expect(moves).toHaveBeenCalledTimes(1);
});
