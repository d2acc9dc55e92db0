import { beforeEach, expect, test } from "vitest";
import { Coordinate } from "../../src/core/base/coordinate";
import { createSvgElement } from "../../src/core/base/utils";
import { Bubble } from "../../src/core/bubbles/bubble";
import { Scrollbar } from "../../src/core/view/workspace/scrollbar";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { closeEditor } from "../support/editor";
import { Hand } from "../support/gestures";
import { boxOf, openProject, part } from "./canvas";

let workspace: WorkspaceSvg;

beforeEach(async () => {
  workspace = await openProject("");
});

function open(x: number, y: number, width?: number, height?: number): Bubble {
  const shape = createSvgElement("rect", { width: 50, height: 60 }, workspace.getCanvas());
  const content = createSvgElement("rect", { width: 100, height: 48 });
  const bubble = new Bubble(workspace, content, shape, new Coordinate(x, y), width, height);
  const size = bubble.getBubbleSize();
  bubble.setBubbleSize(size.width, size.height);
  return bubble;
}

const arrowOf = (bubble: Bubble) =>
  bubble
    .getSvgRoot()
    .querySelector("path")
    ?.getAttribute("d")
    ?.replace(/\d+\.\d+/g, (number) => Number(number).toFixed(2));

test("points at its anchor with a bent arrow", () => {
  const bubble = open(500, 300, 160, 80);
  expect(bubble.getRelativeToSurfaceXY()).toEqual({ x: 460, y: 156 });
  expect(arrowOf(bubble)).toBe(
    "M68.80,35.69 C50.51,56.70 42.87,136.53 42.87,136.53 C42.87,136.53 72.91,65.32 91.20,44.31 z",
  );
  bubble.moveDuringDrag(null, new Coordinate(420, 260));
  expect(arrowOf(bubble)).toBe("M 80,40 z");
});

const RIGHT = 1000 - 112 - Scrollbar.scrollbarThickness;
test.each([
  ["above", [500, 300], [472, 176]],
  ["below the block, without room above", [500, 100], [472, 160]],
  ["inside the left edge", [10, 300], [0, 176]],
  ["inside the right edge", [990, 300], [RIGHT, 176]],
])("opens %s", (_, [x, y], [left, top]) => {
  const bubble = open(x, y);
  expect(bubble.getBubbleSize()).toEqual({ width: 112, height: 60 });
  expect(bubble.getRelativeToSurfaceXY()).toEqual({ x: left, y: top });
});

test("opens below the block where the palette hides what is above", async () => {
  closeEditor(workspace);
  const toolbox = '<xml><label text="blocks"/></xml>';
  workspace = await openProject("", { toolbox, horizontalLayout: true, scrollbars: false });
  expect(open(500, 100).getRelativeToSurfaceXY().y).toBe(160);
});

test("keeps its distance from the anchor once a person has sized it, and its least size", () => {
  const bubble = open(500, 300, 160, 80);
  const other = open(200, 300, 160, 80);
  const hand = new Hand("touch").press(part("tessaryResizeSE")).move(40, 20);
  // Another bubble that closes ends nothing here.
  other.dispose();
  hand.move(-400, -400).release();
  expect(boxOf(workspace, part("tessaryDraggable"))).toEqual([460, 156, 57, 32]);
  hand.press({ x: 800, y: 500 }).move(10, 10).release();
  bubble.setAnchorLocation(new Coordinate(510, 310));
  expect(boxOf(workspace, part("tessaryDraggable"))).toEqual([470, 166, 57, 32]);
});
