import { afterEach, beforeEach, describe, expect, test } from "vitest";
import { Coordinate } from "../../src/core/base/coordinate";
import { Blocks } from "../../src/core/model/blocks";
import { VerticalFlyout } from "../../src/core/palette/flyout_vertical";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { eventsOf } from "../support/editor";
import { Hand } from "../support/gestures";
import { block, settle } from "../support/test_blocks";
import { blocksOf, openPalette, placesOf } from "./palettes";

let workspace: WorkspaceSvg;
let palette: VerticalFlyout;

/** A block with a checkbox beside it, as the reporters of variables are. */
Blocks.watched = {
  init() {
    this.jsonInit({ message0: "", output: null, checkboxInFlyout: true });
  },
};

function open(markup: string, options = {}): void {
  ({ workspace, palette } = openPalette<VerticalFlyout>(markup, { horizontalLayout: false, ...options }));
}

afterEach(() => settle());

const boxes = () =>
  Array.from(palette.getWorkspace().getCanvas().querySelectorAll("g:has(> .tessaryFlyoutCheckbox)"));

test("each item stands below the last, and a block beside its checkbox", () => {
  open(`<label text="A"/><block type="watched"/>${block("stop")}`);
  expect(palette.buttons_[0].getPosition()).toEqual({ x: 12, y: 12 });
  expect(placesOf(palette)).toEqual([
    [49, 64],
    [12, 108],
  ]);
  expect(boxes()[0].getAttribute("transform")).toBe("translate(12, 67.5)");
  expect([palette.width_, palette.height_, workspace.scrollX]).toEqual([250, 600, 250]);
});

test("from right to left all of it stands at the right edge", () => {
  open(`<label text="A"/><block type="watched"/>${block("stop")}`, { rtl: true });
  const [label] = palette.buttons_;
  expect(label.getPosition()).toEqual({ x: 238 - label.width, y: 12 });
  expect(placesOf(palette)).toEqual([
    [201, 64],
    [238, 108],
  ]);
  expect(boxes()[0].getAttribute("transform")).toBe("translate(213, 67.5)");
});

test("the zoom of the workspace leaves the column as it is", () => {
  open(block("stop"));
  const before = palette.getWorkspace().scale;
  workspace.setScale(0.5);
  expect(palette.getWorkspace().scale).toBe(before);
});

describe("a checkbox", () => {
  beforeEach(async () => {
    open('<block type="watched"/>');
    await settle();
  });

  test.each(["mouse", "touch"] as const)(
    "switches at each press of a %s, which does nothing else",
    async (device) => {
      const events = await eventsOf(palette.getWorkspace(), () => {
        new Hand(device).tap(boxes()[0]);
        palette.setCheckboxState("watched", true);
      });
      expect(events).toEqual(["change checkbox watched"]);
      expect(boxes()[0].classList.contains("checked")).toBe(true);
      await eventsOf(palette.getWorkspace(), () => new Hand(device).tap(boxes()[0]));
      expect(boxes()[0].classList.contains("checked")).toBe(false);
      expect(workspace.currentGesture_).toBeNull();
    },
  );
});

test.each([
  { position: "start", towards: [15, 6], away: [-15, 0], deletes: { left: -100, top: 10 } },
  { position: "end", towards: [-15, 6], away: [15, 0], deletes: { left: 2000, top: 10 } },
])(
  "at the $position edge blocks are taken inwards and deleted outwards",
  ({ position, towards, away, deletes }) => {
    open(block("stop"), { toolboxPosition: position });
    const isToward = ([x, y]: number[]) => palette.isDragTowardWorkspace(new Coordinate(x, y));
    expect([isToward(towards), isToward(away), isToward([0, 15])]).toEqual([true, false, false]);
    const rect = palette.getClientRect();
    expect(rect?.contains(new Coordinate(deletes.left, deletes.top))).toBe(true);
    expect(rect?.contains(new Coordinate(500, 10))).toBe(false);
    expect(rect?.contains(new Coordinate(deletes.left, 700))).toBe(false);
  },
);

test("a palette in another drawing has a clip path of its own", () => {
  open(block("stop"));
  const nested = new VerticalFlyout({}).createDom("g");
  const idOf = (element: Element) => element.querySelector("clipPath")?.id;
  const outer = palette.getWorkspace().getParentSvg();
  expect(idOf(outer)).toBe("tessaryBlockMenuClipPath");
  expect(idOf(nested)).not.toBe(idOf(outer));
  expect(nested.querySelector("[clip-path]")?.getAttribute("clip-path")).toBe(`url(#${idOf(nested)})`);
});

test("what lies below the view can be scrolled to, with the wheel and with a finger", () => {
  open(block("stop", "").repeat(12));
  const svg = palette.getWorkspace().getParentSvg();
  svg.dispatchEvent(new WheelEvent("wheel", { deltaX: 80, deltaY: 50, cancelable: true }));
  expect(palette.getScrollPos()).toBeCloseTo(50);
  new Hand("touch").press(blocksOf(palette)[3].getSvgRoot()).move(0, -30).release();
  expect(palette.getScrollPos()).toBeCloseTo(80);
});
