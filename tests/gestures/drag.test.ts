import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { defineBlock } from "../../src/blocks_common/definitions";
import { Tessary } from "../../src/core/base/tessary";
import { Blocks } from "../../src/core/model/blocks";
import * as Events from "../../src/core/model/events";
import type { BlockSvg } from "../../src/core/view/block/block_svg";
import type { RenderedConnection } from "../../src/core/view/block/rendered_connection";
import { svgResize } from "../../src/core/view/workspace/svg_resize";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { bodyOf, closeEditor, eventsOf, openEditor, program } from "../support/editor";
import { type Device, Hand } from "../support/gestures";
import { textOf } from "../support/projects";
import { at, block, find, load, settle, slotBlock, stack } from "../support/test_blocks";

let workspace: WorkspaceSvg;

beforeEach(() => {
  workspace = openEditor();
});

afterEach(() => settle());

/** Blocks can be connected to a moment after they were loaded. */
async function show(...blocks: string[]): Promise<void> {
  load(workspace, ...blocks);
  await settle();
}

const place = (id: string) => {
  const { x, y } = find(workspace, id).getRelativeToSurfaceXY();
  return [Math.round(x), Math.round(y)];
};

const markers = () =>
  Array.from(document.querySelectorAll(".tessaryInsertionMarker")).filter(
    (marker) => marker.getAttribute("visibility") === "visible",
  );

function press(id: string, device?: Device): Hand {
  return new Hand(device).press(bodyOf(find(workspace, id)));
}

/** Moves the hand that holds the block until the block's corner is at a place. */
function carry(hand: Hand, id: string, [x, y]: number[], steps?: number): void {
  const [fromX, fromY] = place(id);
  hand.move(x - fromX, y - fromY, steps);
}

describe.each([
  ["mouse", 3],
  ["pen", 3],
  // A finger slips while it taps.
  ["touch", 10],
] as const)("with a %s", (device, radius) => {
  beforeEach(() => show(stack(block("start", "start", "", at(100, 100)), block("forward"))));

  test(`${radius} pixels make a click, one more a drag`, async () => {
    const click = await eventsOf(workspace, () => press("forward", device).move(radius, 0).release());
    expect(click).toEqual(["ui click forward", "ui stackclick start"]);
    expect(place("forward")).toEqual([168, 100]);

    const drag = await eventsOf(workspace, () =>
      press("forward", device)
        .move(radius + 1, 0)
        .release(),
    );
    expect(drag.filter((line) => line.startsWith("ui"))).toEqual([]);
    expect(drag).toContain("endDrag forward");
  });

  test("a hand that comes back to where it pressed makes no click", async () => {
    const there = await eventsOf(workspace, () =>
      press("start", device).move(40, 40).move(-40, -40).release(),
    );
    expect(there).toEqual(["endDrag start"]);
    expect(program(workspace)).toBe("start forward");
  });
});

test("the block exactly under the finger is taken, not the one inside that the browser thinks was meant", async () => {
  await show(block("repeat", "loop", block("forward", "inside"), at(100, 100)));
  const { x: clientX, y: clientY } = bodyOf(find(workspace, "loop"));
  const target = find(workspace, "inside").svgPath_ as Element;
  const touch = new Touch({ identifier: 900, target, clientX, clientY });
  const touches = { touches: [touch], changedTouches: [touch], bubbles: true, cancelable: true };
  target.dispatchEvent(new TouchEvent("touchstart", touches));
  expect(Tessary.selected?.id).toBe("loop");
  workspace.cancelCurrentGesture();
});

describe("a drop is one step back", () => {
  test("a release that is the first event far away drags that far", async () => {
    await show(block("start", "start", "", at(100, 100)));
    press("start");
    document.dispatchEvent(new MouseEvent("mouseup", { clientX: 308, clientY: 208 }));
    expect(place("start")).toEqual([300, 200]);
  });

  test("out of a row, with all that follows, and back", async () => {
    await show(stack(block("start", "start", "", at(100, 100)), block("forward"), block("stop")));
    const events = await eventsOf(workspace, () => {
      press("forward").move(200, 200).release();
    });
    expect(events).toEqual(["move forward", "endDrag forward", "move forward"]);
    expect(program(workspace)).toBe("forward stop, start");
    workspace.undo(false);
    expect([program(workspace), place("forward")]).toEqual(["start forward stop", [168, 100]]);
  });

  test("also by another finger while it is still held", async () => {
    await show(stack(block("start", "start", "", at(100, 100)), block("forward")), block("stop"));
    const hand = press("forward", "touch").move(200, 200);
    workspace.undo(false);
    expect([program(workspace), workspace.isDragging()]).toEqual(["start forward, stop", false]);
    hand.move(30, 30).release();
    expect(program(workspace)).toBe("start forward, stop");
  });

  test("right to left as well", async () => {
    closeEditor(workspace);
    workspace = openEditor({ rtl: true });
    await show(block("start", "start", "", at(300, 100)));
    const before = place("start");
    const { right, top } = find(workspace, "start").getSvgRoot().getBoundingClientRect();
    new Hand()
      .press({ x: right - 8, y: top + 8 })
      .move(-200, 100)
      .release();
    expect(place("start")).toEqual([before[0] - 200, before[1] + 100]);
    await settle();
    workspace.undo(false);
    expect(place("start")).toEqual(before);
  });

  test("outside the editor nothing happens to the program", async () => {
    await show(stack(block("start", "start", "", at(100, 100)), block("forward")), block("stop"));
    workspace.getBlockById("stop")?.dispose();
    workspace.undo(false);
    const hand = press("forward");
    const events = await eventsOf(workspace, () => {
      hand.move(0, 600).move(0, 5).move(0, -300).move(0, 300).release();
    });
    expect(events.filter((line) => line === "dragOutside forward")).toHaveLength(3);
    await settle();
    expect([program(workspace), place("forward")]).toEqual(["start forward, stop", [168, 100]]);
    // What could be redone before, and not the refused drop.
    workspace.undo(true);
    expect([program(workspace), workspace.hasRedoStack()]).toEqual(["start forward", false]);
  });
});

test("what is left to do after a drop is done before the next drag, also when that takes the block", async () => {
  closeEditor(workspace);
  workspace = openEditor({ scrollbars: true, grid: { spacing: 20, snap: true } });
  await show(block("start", "start", "", at(110, 110)), block("stop", "stop", "", at(510, 110)));
  press("start").move(46, 46).release();
  const hand = press("stop").move(0, 46);
  expect(place("start")).toEqual([150, 150]);
  hand.release();
  const next = press("stop");
  Events.laterInGroup(0, () => find(workspace, "stop").dispose());
  next.move(46, 46).release();
  const isAtRest = workspace.getParentSvg().contains(workspace.getCanvas());
  expect([program(workspace), isAtRest]).toEqual(["start", true]);
});

describe("at the lower edge of a page that keeps rows whole, where all lie at one height", () => {
  const LOWEST = 600 - 64;

  test.each([
    { what: "a row hides no block", dropped: "row", at: 400, other: 496, stays: false },
    // It would be hidden as soon as somebody taps the row.
    { what: "a block lies on no row", dropped: "single", at: 496, other: 400, stays: false },
    { what: "a block may lie on a part of one", dropped: "single", at: 350, other: 400, stays: true },
  ])("$what", async ({ dropped, at: x, other, stays }) => {
    workspace.keepsRowsWhole = true;
    const placeOf = (id: string) => (id === dropped ? at(100, 100) : at(other, LOWEST));
    const row = stack(block("stop", "row", "", placeOf("row")), block("stop", "2"), block("stop", "3"));
    await show(row, block("stop", "single", "", placeOf("single")));
    press(dropped)
      .move(x - 100, 590 - 100)
      .release();
    await settle();
    const end = place(dropped);
    expect([end[0] === x && end[1] === LOWEST, place(dropped === "row" ? "single" : "row")]).toEqual([
      stays,
      [other, LOWEST],
    ]);
    workspace.undo(false);
    expect(place(dropped)).toEqual([100, 100]);
    workspace.undo(true);
    await settle();
    expect(place(dropped)).toEqual(end);
  });

  test("a block that would hide goes just above a long row, not past its end", async () => {
    workspace.keepsRowsWhole = true;
    const rest = [2, 3, 4, 5, 6, 7].map((id) => block("stop", `${id}`));
    await show(
      stack(block("stop", "row", "", at(300, LOWEST)), ...rest),
      block("stop", "single", "", at(100, 100)),
    );
    press("single")
      .move(320 - 100, 590 - 100)
      .release();
    await settle();
    const [x, y] = place("single");
    expect(Math.hypot(x - 320, y - LOWEST)).toBeLessThan(150);
  });
});

test("a block that a drop pushes out is seen, though the row grows so tall that the view moves it", async () => {
  workspace.keepsRowsWhole = true;
  const loop = block("forever", "loop", stack(block("stop", "1"), block("stop", "2"), block("stop", "3")));
  await show(
    block("repeat", "above", "", at(498, 48)),
    stack(block("start", "row", "", at(604, 112)), block("stop", "out")),
    stack(block("forward", "first", "", at(300, 400)), loop),
  );
  const [x, y] = place("first");
  press("first")
    .move(690 - x, 115 - y)
    .release();
  await settle();
  const out = find(workspace, "out");
  const { x: left, y: top } = bodyOf(out);
  expect(out.getSvgRoot().contains(document.elementFromPoint(left, top))).toBe(true);
  workspace.undo(false);
  expect(program(workspace)).toBe("above, first loop[1 2 3], row out");
});

test("a block that is dropped outside leaves the canvas where it is", async () => {
  closeEditor(workspace);
  workspace = openEditor({ scrollbars: true });
  await show(block("start", "start", "", at(100, 100)));
  const { left } = find(workspace, "start").getSvgRoot().getBoundingClientRect();
  press("start").move(1100, 0).release();
  await settle();
  expect(find(workspace, "start").getSvgRoot().getBoundingClientRect().left).toBeCloseTo(left);
});

test("a drag that the system ends over the palette throws no program away", async () => {
  closeEditor(workspace);
  workspace = openEditor({ toolbox: "<xml><label text='Palette'/></xml>", horizontalLayout: true });
  await show(block("start", "start", "", at(100, 300)));
  press("start").moveTo({ x: 500, y: 5 });
  workspace.cancelCurrentGesture();
  expect(program(workspace)).toBe("start");
});

test("a definition stays when it is dropped on the palette while something calls it, and no redo deletes it", async () => {
  closeEditor(workspace);
  workspace = openEditor({ toolbox: "<xml><label text='Palette'/></xml>", horizontalLayout: true });
  const signature = { type: "input_statement", name: "custom_block" };
  defineBlock("procedures_definition", () => ({ message0: "%1", args0: [signature], nextStatement: null }));
  Blocks.procedures_prototype = { ...Blocks.stop, getProcCode: () => "dance" };
  const definition = `<block type="procedures_definition" id="definition" ${at(100, 300)}>
    <comment pinned="true" x="300" y="400" w="200" h="100">why</comment>
    <statement name="custom_block"><shadow type="procedures_prototype"/></statement></block>`;
  const alert = vi.spyOn(window, "alert").mockReturnValue();
  for (const called of ["dance", "sing"]) {
    Blocks.procedures_call = { ...Blocks.stop, getProcCode: () => called };
    workspace.clear();
    await show(definition, block("procedures_call", "call", "", at(400, 300)));
    workspace.clearUndo();
    const before = textOf(workspace);
    new Hand().press(find(workspace, "definition").getSvgRoot()).moveTo({ x: 500, y: 5 }).release();
    await settle(20);
    const isRefused = called === "dance";
    expect(textOf(workspace) === before).toBe(isRefused);
    expect([workspace.getBlockById("definition") !== null, workspace.hasUndoStack()]).toEqual([
      isRefused,
      !isRefused,
    ]);
    workspace.undo(true);
    expect(workspace.getBlockById("definition") !== null).toBe(isRefused);
  }
  expect(alert).toHaveBeenCalledOnce();
});

describe("a drop that shows no deletion deletes nothing", () => {
  beforeEach(async () => {
    closeEditor(workspace);
    const toolbox = "<xml><block type='forward' id='new'/></xml>";
    workspace = openEditor({ toolbox, horizontalLayout: true, scrollbars: false }, window.innerWidth);
    await show(block("start", "start", "", at(100, 300)));
  });

  const pull = () => {
    const [paletteBlock] = workspace.getFlyout()?.getWorkspace().getTopBlocks() ?? [];
    return new Hand("touch").press(bodyOf(paletteBlock as BlockSvg));
  };

  test("beyond the edge of the screen, where a finger may be reported", async () => {
    for (const x of [-0.00001, window.innerWidth + 1]) pull().moveTo({ x, y: 200 }).release();
    await settle();
    expect(workspace.getTopBlocks()).toHaveLength(3);
  });

  test("where the hand jerks onto the palette as it lifts, or the palette comes to the hand", async () => {
    press("start").moveTo({ x: 300, y: 200 });
    document.dispatchEvent(new MouseEvent("mouseup", { clientX: 300, clientY: 5 }));
    expect(program(workspace)).toBe("start");

    const hand = press("start").moveTo({ x: 300, y: 200 });
    const host = workspace.getInjectionDiv()?.parentElement as HTMLElement;
    host.style.top = "190px";
    svgResize(workspace);
    hand.release();
    expect(program(workspace)).toBe("start");
  });

  test("nor does the palette offer to delete what was just taken from it", () => {
    const isOffered = () => !!document.querySelector(".tessaryFlyout.tessaryDeletes");
    const hand = pull().move(20, 0);
    expect(isOffered()).toBe(false);
    hand.moveTo({ x: 300, y: 200 }).moveTo({ x: 300, y: 5 });
    expect(isOffered()).toBe(true);
    hand.release();
    expect(isOffered()).toBe(false);
  });
});

test("on its way a drag moves one surface, and measures nothing", async () => {
  const row = ["a", "b", "c"].map((id) => block("forward", id));
  await show(
    stack(block("start", "start", "", at(100, 100)), ...row),
    block("repeat", "new", "", at(400, 400)),
  );
  const hand = press("new").move(20, 20);

  const measures = [
    vi.spyOn(Element.prototype, "getBoundingClientRect"),
    vi.spyOn(SVGGraphicsElement.prototype, "getBBox"),
    vi.spyOn(SVGGraphicsElement.prototype, "getScreenCTM"),
    vi.spyOn(SVGTextContentElement.prototype, "getComputedTextLength"),
  ];
  const changes = new MutationObserver(() => {});
  changes.observe(document, { subtree: true, childList: true, attributes: true, characterData: true });
  hand.move(100, -50, 20);
  const changed = new Set(changes.takeRecords().map(({ target }) => target));
  changes.disconnect();
  expect([...changed]).toEqual([workspace.getBlockDragSurface()?.SVG_]);
  for (const measure of measures) expect(measure).not.toHaveBeenCalled();
  hand.release();
});

describe("the preview of a drop", () => {
  const ROW = stack(block("start", "start", "", at(100, 100)), block("forward", "a"), block("stop", "b"));

  test.each([
    ["between two blocks", ROW, block("stop", "new", "", at(400, 400)), "new", "a", "start new a b"],
    ["at the end", ROW, block("stop", "new", "", at(400, 400)), "new", "end of b", "start a b new"],
    [
      "before the first block, by the end of the dragged stack",
      stack(block("forward", "a", "", at(400, 100)), block("stop", "b")),
      stack(block("start", "start", "", at(100, 400)), block("forward", "new")),
      "start",
      "before a",
      "start new a b",
    ],
    [
      "before the first block",
      stack(block("forward", "a", "", at(400, 100)), block("stop", "b")),
      block("start", "start", "", at(100, 400)),
      "start",
      "before a",
      "start a b",
    ],
    ["around a row", ROW, block("repeat", "new", "", at(400, 400)), "new", "around a", "start new[a b]"],
    [
      "around a row, for ever",
      ROW,
      block("forever", "new", "", at(400, 400)),
      "new",
      "around a",
      "start new[a b]",
    ],
  ])("%s: goes without a trace, or becomes true", async (_name, target, dragged, id, goal, expected) => {
    await show(target, dragged);
    const before = program(workspace);
    const places = ["a", "b"].map(place);
    const far = place(id);
    const undoSteps = workspace.undoStack_.length;
    const width = find(workspace, id).getHeightWidth().width;
    const goals: Record<string, number[]> = {
      a: place("a"),
      "end of b": [place("b")[0] + find(workspace, "b").width, place("b")[1]],
      "before a": [place("a")[0] - width + 8, place("a")[1]],
      "around a": [place("a")[0] - 24, place("a")[1]],
    };

    const hand = press(id);
    carry(hand, id, goals[goal]);
    expect(markers()).toHaveLength(1);
    expect(program(workspace)).toBe(before);

    carry(hand, id, [far[0] + 10, far[1] + 10]);
    expect([markers().length, program(workspace)]).toEqual([0, before]);
    expect(["a", "b"].map(place)).toEqual(places);
    await settle();
    expect(workspace.undoStack_).toHaveLength(undoSteps);

    carry(hand, id, goals[goal]);
    hand.release();
    await settle();
    expect(program(workspace)).toBe(expected);
    expect(document.querySelector(".tessaryInsertionMarker")).toBeNull();
    workspace.undo(false);
    expect(program(workspace)).toBe(before);
  });

  test("shifts the blocks that make room where they are drawn, and inserts its marker alone", async () => {
    await show(ROW, block("repeat", "new", "", at(400, 400)));
    const [x, y] = place("a");
    const canvas = workspace.getCanvas();
    const drawnPlace = (id: string) => {
      const toCanvas = canvas.getScreenCTM()?.inverse();
      const { e, f } = toCanvas?.multiply(find(workspace, id).getSvgRoot().getScreenCTM() as DOMMatrix) ?? {};
      return [Math.round(e as number), Math.round(f as number)];
    };
    const hand = press("new").move(20, 20);
    const changes = new MutationObserver(() => {});
    changes.observe(canvas, { subtree: true, childList: true });
    const shifts = [[x, y], [x - 24, y], place("b"), [x, y + 300]].map((goal) => {
      carry(hand, "new", goal);
      expect(["a", "b"].map(drawnPlace)).toEqual(["a", "b"].map(place));
      return place("b")[0];
    });
    expect(new Set(shifts).size).toBeGreaterThan(1);
    const inserted = new Set(changes.takeRecords().flatMap(({ addedNodes }) => [...addedNodes]));
    changes.disconnect();
    expect([...inserted]).toEqual([document.querySelector(".tessaryInsertionMarker")]);
    hand.release();
  });

  test("a block that ends its row replaces another such block, which glows before", async () => {
    await show(
      stack(block("start", "start", "", at(100, 100)), block("end", "old")),
      block("end", "new", "", at(400, 400)),
    );
    const old = find(workspace, "old").getSvgRoot();
    const hand = press("new");
    carry(hand, "new", place("old"));
    expect([markers().length, old.classList.contains("tessaryReplaceable")]).toEqual([0, true]);
    hand.release();
    expect(old.classList.contains("tessaryReplaceable")).toBe(false);
    expect(program(workspace)).toBe("old, start new");
  });

  test("a slot may go while a value would drop into it", async () => {
    await show(block("forward", "a", "", at(100, 100)), block("minus", "value", "", at(400, 400)));
    const target = find(workspace, "a");
    const slot = target.getInput("SECONDS")?.connection as RenderedConnection;
    const hand = press("value");
    carry(hand, "value", [slot.x_, slot.y_]);
    target.removeInput("SECONDS");
    hand.move(50, 50).release();
    expect(program(workspace)).toBe("a, value");
    expect(document.querySelector(".tessaryInsertionMarker")).toBeNull();
  });

  test("goes around a free row from either side, once the mouth is nearer than the ends", async () => {
    await show(
      stack(block("forward", "a", "", at(400, 100)), block("stop", "b")),
      block("repeat", "new", "", at(100, 100)),
    );
    const hand = press("new");
    const isAround = () => {
      const marker = find(workspace, "a").getParent();
      return !!marker?.isInsertionMarker() && !marker.getNextBlock();
    };
    carry(hand, "new", [400 - find(workspace, "new").width + 8, 100]);
    expect(isAround()).toBe(false);
    carry(hand, "new", [376, 100]);
    expect(isAround()).toBe(true);
    hand.release();
    expect(program(workspace)).toBe("new[a b]");
  });

  test("doesn't come and go while the hand is still, though its marker pushes the row away", async () => {
    await show(
      stack(block("start", "start", "", at(300, 100)), block("forward", "a")),
      block("repeat", "new", "", at(100, 400)),
    );
    const hand = press("new");
    // Just in reach of the first block.
    carry(hand, "new", [place("a")[0] - 68, 100]);
    const shown = [0, 0, 0, 0].map(() => hand.move(0, 0, 1) && markers().length);
    expect(shown).toEqual([1, 1, 1, 1]);
  });

  test("stays where it is until another place is clearly nearer", async () => {
    await show(
      block("start", "one", "", at(100, 100)),
      block("start", "two", "", at(100, 150)),
      block("stop", "new", "", at(400, 400)),
    );
    const end = place("one")[0] + find(workspace, "one").width - 8;
    const hand = press("new");
    const shownAt = (y: number) => {
      carry(hand, "new", [end, y], 1);
      return markers().map((marker) => marker.parentElement?.getAttribute("data-id"));
    };
    expect(shownAt(51)).toEqual([]);
    expect(shownAt(53)).toEqual(["one"]);
    expect(shownAt(33)).toEqual(["one"]);
    expect(shownAt(134)).toEqual(["one"]);
    expect(shownAt(135)).toEqual(["two"]);
    expect(shownAt(116)).toEqual(["two"]);
  });
});

/** Lets an event get lost before the page sees it. */
function lose(type: string, action: () => void): void {
  window.addEventListener(type, (event) => event.stopImmediatePropagation(), { capture: true, once: true });
  action();
}

describe("nothing leaves the editor stuck", () => {
  beforeEach(() => show(block("start", "start", "", at(100, 100)), block("stop", "stop", "", at(300, 300))));

  /** Releases the hand while an operation of the block that it holds fails. */
  function failAtDrop(hand: Hand, id: string, operation: "setDeleteStyle" | "moveOffDragSurface_"): void {
    vi.spyOn(find(workspace, id), operation).mockImplementationOnce(() => {
      throw new Error("in the middle of a drop");
    });
    const reported = vi.fn((event: ErrorEvent) => event.preventDefault());
    window.addEventListener("error", reported, { once: true });
    hand.release();
    expect(reported).toHaveBeenCalledOnce();
  }

  test("an error during a drop", async () => {
    const hand = press("stop").move(50, 50);
    failAtDrop(hand, "stop", "setDeleteStyle");
    expect([Events.getGroup(), Events.isEnabled(), Tessary.draggingConnections_]).toEqual(["", true, []]);

    press("start").move(0, 50).release();
    expect([place("start"), place("stop")]).toEqual([
      [100, 150],
      [350, 350],
    ]);
  });

  test("an error while a preview holds the rest of a row", async () => {
    await show(stack(block("start", "one", "", at(100, 200)), block("forward", "rest")));
    const hand = press("stop");
    carry(hand, "stop", place("rest"));
    expect(find(workspace, "rest").getParent()?.isInsertionMarker()).toBe(true);
    failAtDrop(hand, "stop", "moveOffDragSurface_");
    expect(program(workspace)).toBe("one rest, start, stop");
  });

  test("a workspace that is emptied under a drag", async () => {
    const { width } = find(workspace, "start");
    const hand = press("stop").moveTo({ x: 108 + width, y: 108 });
    expect(markers()).toHaveLength(1);
    workspace.clear();
    expect([workspace.getAllBlocks(), workspace.isDragging()]).toEqual([[], false]);
    hand.release();
    await show(block("start", "start", "", at(100, 100)));
    press("start").move(50, 50).release();
    expect(place("start")).toEqual([150, 150]);
  });

  test("a second finger moves nothing, also when it stays longer", () => {
    const first = press("start", "touch").move(20, 20);
    const second = press("stop", "touch").move(50, 50);
    first.move(10, 10).release();
    second.move(50, 50).release();
    expect([place("start"), place("stop")]).toEqual([
      [130, 130],
      [300, 300],
    ]);
  });

  test.each([0, 20])(
    "a thumb that slid by %i on the canvas and rests there, while another finger works",
    (way) => {
      const thumb = new Hand("touch").press({ x: 600, y: 500 }).move(0, way);
      document.dispatchEvent(new TouchEvent("touchstart"));
      const finger = press("stop", "touch").move(20, 20);
      thumb.move(0, 20).release();
      finger.move(30, 30).release();
      expect(place("stop")).toEqual([350, 350]);
    },
  );

  test("a thumb that slid on a block that can't be moved, and rests there", () => {
    find(workspace, "start").setMovable(false);
    const thumb = press("start", "touch").move(0, 20);
    new Hand("touch").tap({ x: 600, y: 500 });
    expect(Tessary.selected).toBeNull();
    press("stop", "touch").move(50, 50).release();
    thumb.release();
    expect(place("stop")).toEqual([350, 350]);
  });

  test("a finger whose end got lost", () => {
    const hand = press("start", "touch").move(20, 20);
    lose("touchend", () => hand.release());
    press("stop", "touch").move(50, 50).release();
    expect([place("start"), place("stop")]).toEqual([
      [120, 120],
      [350, 350],
    ]);
  });

  test("a mouse release that got lost: the next press drops the block", () => {
    const hand = press("start").move(20, 20);
    lose("mouseup", () => hand.release());
    // Until then the block follows the pointer, though no button is held.
    new Hand().moveTo({ x: 608, y: 508 }).tap({ x: 608, y: 508 });
    expect(place("start")).toEqual([600, 500]);
    press("stop", "touch").move(50, 50).release();
    expect(place("stop")).toEqual([350, 350]);
  });

  test("a finger that taps on a scrollbar while the mouse drags", async () => {
    closeEditor(workspace);
    workspace = openEditor({ scrollbars: true });
    await show(block("start", "start", "", at(100, 100)), block("stop", "stop", "", at(300, 300)));
    const mouse = press("start").move(20, 20);
    const { right, top } = (
      document.querySelector(".tessaryScrollbarHorizontal") as Element
    ).getBoundingClientRect();
    // The browser lets the events of a mouse follow.
    new Hand("touch").tap({ x: right - 5, y: top + 5 });
    mouse.release();
    expect(workspace.currentGesture_).toBeNull();
  });

  test.each(["mouse", "touch"] as const)("a lost release of a %s that holds a number", async (device) => {
    await show(block("forward", "forward", "", at(600, 100)));
    const number = (slotBlock(find(workspace, "forward")) as BlockSvg).getSvgRoot();
    const hand = new Hand(device).press(number).move(20, 20);
    lose(device === "mouse" ? "mouseup" : "touchend", () => hand.release());
    new Hand(device).press(number).move(30, 0).release();
    press("stop", "touch").move(50, 50).release();
    expect([place("forward"), place("stop")]).toEqual([
      [650, 120],
      [350, 350],
    ]);
  });

  test.each(["tessaryScrollbarHandle", "tessaryResizeLine"])(
    "a lost release of a mouse that pulls a %s",
    async (handle) => {
      closeEditor(workspace);
      workspace = openEditor({ scrollbars: true });
      await show(
        block("stop", "stop", "", at(300, 300)),
        '<comment x="500" y="100" w="200" h="100">a</comment>',
      );
      const hand = new Hand().press(document.querySelector(`.${handle}`) as Element).move(5, 5);
      lose("mouseup", () => hand.release());
      for (const x of [350, 400]) {
        press("stop").move(50, 0).release();
        expect([workspace.currentGesture_, place("stop")]).toEqual([null, [x, 300]]);
      }
    },
  );

  test("a lost release of a finger that scrolls", async () => {
    closeEditor(workspace);
    workspace = openEditor({ scrollbars: true });
    await show(block("start", "start", "", at(100, 100)), block("stop", "stop", "", at(300, 300)));
    const hand = new Hand("touch").press({ x: 800, y: 500 }).move(20, 20);
    lose("touchend", () => hand.release());
    for (const id of ["start", "stop"]) press(id, "touch").move(50, 50).release();
    expect([place("start"), place("stop")]).toEqual([
      [150, 150],
      [350, 350],
    ]);
  });
});

describe("a default value below a block", () => {
  const withDefault = `<block type="stop" id="a" ${at(100, 100)}><next><shadow type="stop" id="default"/></next></block>`;

  test("gives way to what is dropped there, and never moves into it", async () => {
    await show(withDefault, block("repeat", "r", "", at(300, 300)));
    const hand = press("r");
    carry(hand, "r", place("default"));
    hand.release();
    expect(program(workspace)).toBe("a r");
    expect(find(workspace, "r").getInputTargetBlock("SUBSTACK")).toBe(null);
  });

  test("does not keep an editor from closing during a preview", async () => {
    await show(withDefault, block("stop", "s", "", at(300, 300)));
    carry(press("s"), "s", place("default"));
    expect(markers()).toHaveLength(1);
    expect(() => closeEditor(workspace)).not.toThrow();
    workspace = openEditor();
  });
});
