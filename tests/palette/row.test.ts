import { afterEach, describe, expect, test } from "vitest";
import { Coordinate } from "../../src/core/base/coordinate";
import type { HorizontalFlyout } from "../../src/core/palette/flyout_horizontal";
import type { InjectionOptions } from "../../src/core/view/options";
import { Scrollbar } from "../../src/core/view/workspace/scrollbar";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { closeEditor } from "../support/editor";
import { Hand } from "../support/gestures";
import { block, settle } from "../support/test_blocks";
import { blocksOf, groupLabel, openPalette, placesOf, STRIP, separator, wheel } from "./palettes";

let workspace: WorkspaceSvg;
let palette: HorizontalFlyout;

function open(markup: string, options?: InjectionOptions): void {
  ({ workspace, palette } = openPalette<HorizontalFlyout>(markup, options));
}

afterEach(() => settle());

function resizeTo(width: number): void {
  (workspace.getInjectionDiv().parentElement as HTMLElement).style.width = `${width}px`;
  window.dispatchEvent(new Event("resize"));
}

const labels = () => palette.buttons_.map((label) => ({ label, ...label.getPosition() }));
const path = () => palette.getWorkspace().getParentSvg().querySelector("path")?.getAttribute("d");

describe("the place of each item", () => {
  test("in the page's strip", () => {
    open(STRIP);
    const [, bar, motion] = labels();
    const start = 124 + bar.label.width;
    expect([bar.x, bar.y]).toEqual([106, 24]);
    expect(placesOf(palette).slice(0, 6)).toEqual([
      [12, 24],
      ...[0, 90, 180, 270, 360].map((x) => [start + x, 24]),
    ]);
    expect(motion.x + motion.label.width / 2).toBeCloseTo(start + 216);
    expect(motion.y).toBe(5);
  });

  test.each([
    ["the end of the row", groupLabel("LONELY"), 12],
    ["a separator", groupLabel("LONELY") + separator + block("stop"), 12],
    ["another label", groupLabel("LONELY") + groupLabel("") + block("stop"), 12],
    ["a narrower group", groupLabel("WIDER THAN ITS GROUP") + block("stop"), 12],
  ])("a group label before %s stands at the row's place", (_before, markup, x) => {
    open(markup);
    expect(labels()[0].x).toBe(x);
  });

  test("from right to left everything is mirrored, and the row starts at its end", () => {
    const row = STRIP + block("forward", "", "", 'gap="50"') + block("stop");
    open(row);
    const fromLeft = placesOf(palette).map(([x]) => x - 12);
    closeEditor(workspace);
    open(row, { rtl: true });
    const [first, ...others] = placesOf(palette).map(([x]) => x);
    expect(others.map((x) => first - x)).toEqual(fromLeft.slice(1).map((x) => expect.closeTo(x)));
    expect(blocksOf(palette)[0].getSvgRoot().getBoundingClientRect().right).toBeGreaterThan(980);
  });
});

describe("the size of the palette", () => {
  test.each([
    { markup: STRIP, startScale: 0.9, height: 117 },
    { markup: STRIP, startScale: 0.65, height: 84.5 },
    { markup: block("start"), startScale: 0.5, height: 47 },
    { markup: "", startScale: 1, height: 30 },
  ])("at scale $startScale $height pixels and the bar", ({ markup, startScale, height }) => {
    open(markup, { zoom: { startScale } });
    expect(palette.height_ - Scrollbar.scrollbarThickness).toBeCloseTo(height);
    expect(workspace.scrollY).toBe(palette.height_);
  });

  test("follows the zoom and the window", () => {
    open(STRIP);
    workspace.setScale(0.5);
    const height = 65 + Scrollbar.scrollbarThickness;
    expect([palette.width_, palette.height_]).toEqual([1000, height]);
    expect(path()).toBe(`M 0,0 h 1000 v ${height} a 0 0 0 0 1 0 0 h -1000 a 0 0 0 0 1 0 0 z`);
    expect(blocksOf(palette)[0].getSvgRoot().getBoundingClientRect().left).toBeCloseTo(8, 0);
  });

  test("at the bottom it stands above the lower edge", () => {
    open(STRIP, { toolboxPosition: "end" });
    expect(palette.getWorkspace().getParentSvg().getBoundingClientRect().bottom).toBeCloseTo(600);
  });
});

describe("scrolling", () => {
  const atTop = { zoom: { startScale: 1.5 } };
  const offset = () => -palette.getWorkspace().scrollX;
  const end = () => {
    const { contentWidth = 0, viewWidth = 0 } = palette.getMetrics_() ?? {};
    return contentWidth - viewWidth;
  };
  const pressOn = (index: number, device: "mouse" | "touch" = "touch") =>
    new Hand(device).press(blocksOf(palette)[index].getSvgRoot());

  test("with the wheel, sideways or not, no farther than the row", () => {
    open(STRIP, atTop);
    const svg = palette.getWorkspace().getParentSvg();
    const scroll = (x: number, y: number) => {
      wheel(svg, x, y);
      return offset();
    };
    expect([scroll(0, 50), scroll(30, 5), scroll(0, -500)]).toEqual(
      [50, 80, 0].map((x) => expect.closeTo(x)),
    );
    expect(scroll(0, 5000)).toBeCloseTo(end());
  });

  test("with a finger the row stays under it, from the first pixel", () => {
    open(STRIP, atTop);
    const first = pressOn(2).move(-60, 0);
    expect(offset()).toBeCloseTo(60);
    first.release();
    expect(offset()).toBeCloseTo(60);
    const second = pressOn(2).move(-40, 10);
    expect(offset()).toBeCloseTo(100);
    second.move(500, 0).release();
    expect(offset()).toBeCloseTo(0);
    expect(workspace.getTopBlocks()).toEqual([]);
  });

  test("a change of the window leaves in view what is there", () => {
    open(STRIP, atTop);
    palette.setScrollPos(100);
    resizeTo(900);
    expect(palette.width_).toBe(900);
    expect(palette.getScrollPos()).toBeCloseTo(100);
  });

  test("in a narrow window a finger reaches every block, and takes it downwards without scrolling", () => {
    open(STRIP, { zoom: { startScale: 0.55 } });
    resizeTo(360);
    expect(palette.isScrollable()).toBe(true);
    blocksOf(palette).forEach((one, index) => {
      const { right } = one.getSvgRoot().getBoundingClientRect();
      if (right > 360) new Hand("touch").press({ x: 350, y: 40 }).move(-300, 0).release();
      const before = offset();
      pressOn(index).move(8, 30).move(0, 200).release();
      expect([offset(), workspace.getTopBlocks().length]).toEqual([before, index + 1]);
    });
  });
});

describe("a drag toward the workspace", () => {
  test.each([
    {
      edge: "start",
      towards: [
        [0, 15],
        [15, 15],
        [-15, 15],
        [15, 6],
      ],
      away: [
        [15, 5],
        [-15, 5],
        [15, 0],
        [0, -15],
      ],
    },
    {
      edge: "end",
      towards: [
        [0, -15],
        [15, -15],
        [15, -6],
      ],
      away: [
        [0, 15],
        [15, 0],
        [15, -5],
      ],
    },
  ])("from a palette at the $edge", ({ edge, towards, away }) => {
    open(STRIP, { toolboxPosition: edge });
    const test = ([x, y]: number[]) => palette.isDragTowardWorkspace(new Coordinate(x, y));
    expect([towards.map(test), away.map(test)]).toEqual([towards.map(() => true), away.map(() => false)]);
  });

  test("a press on the upper edge of a block under a group label takes the block", () => {
    open(STRIP);
    const { left, top } = blocksOf(palette)[0].getSvgRoot().getBoundingClientRect();
    new Hand("touch")
      .press({ x: left + 40, y: top + 3 })
      .move(0, 200)
      .release();
    expect(workspace.getTopBlocks()).toHaveLength(1);
  });

  test("while everything fits, every direction takes the block", () => {
    open(block("stop"));
    new Hand("touch").press(blocksOf(palette)[0].getSvgRoot()).move(300, 0).move(0, 200).release();
    expect(workspace.getTopBlocks()).toHaveLength(1);
  });

  test("a block dropped on the palette or above it is deleted", async () => {
    open(block("stop"));
    const drop = (y: number) =>
      new Hand().press(blocksOf(palette)[0].getSvgRoot()).move(0, 200).moveTo({ x: 700, y }).release();
    drop(palette.height_ - 1);
    drop(1);
    expect(workspace.getTopBlocks()).toHaveLength(0);
    drop(palette.height_ + 2);
    expect(workspace.getTopBlocks()).toHaveLength(1);
  });
});
