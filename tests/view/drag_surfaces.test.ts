import { beforeEach, describe, expect, test } from "vitest";
import * as utils from "../../src/core/base/utils";
import { BlockDragSurfaceSvg } from "../../src/core/view/workspace/block_drag_surface";
import { WorkspaceDragSurfaceSvg } from "../../src/core/view/workspace/workspace_drag_surface_svg";

let container: HTMLElement;

beforeEach(() => {
  container = document.createElement("div");
  document.body.replaceChildren(container);
});

describe("the surface of dragged blocks", () => {
  test("moves by whole pixels, halves away from zero", () => {
    const surface = new BlockDragSurfaceSvg(container);
    surface.translateAndScaleGroup(0, 0, 0.5);
    surface.translateSurface(101, 33);
    expect(surface.SVG_.style.transform).toBe("translate3d(51px, 17px, 0px)");
    expect(surface.getSurfaceTranslation()).toMatchObject({ x: 102, y: 34 });

    surface.translateSurface(-55, 0);
    expect(surface.SVG_.style.transform).toBe("translate3d(-28px, 0px, 0px)");

    surface.translateAndScaleGroup(10.4, -3.5, 0.9);
    expect(surface.getGroup().getAttribute("transform")).toBe("translate(10,-4) scale(0.9)");
  });

  test("carries one thing at a time, beyond the edges of its own editor", () => {
    const surface = new BlockDragSurfaceSvg(container);
    const canvas = utils.createSvgElement("g", {});
    const block = utils.createSvgElement("g", {});
    surface.setBlocksAndShow(block);
    expect(() => surface.setBlocksAndShow(canvas)).toThrow("Already dragging a block.");
    expect(surface.getCurrentBlock()).toBe(block);
    expect([surface.SVG_.style.display, container.style.overflow]).toEqual(["block", "visible"]);

    surface.clearAndHide(canvas);
    expect(canvas.lastElementChild).toBe(block);
    expect([surface.SVG_.style.display, container.style.overflow]).toEqual(["none", "hidden"]);
  });
});

test("the surface of the workspace gives the canvases back to where they were", () => {
  const surface = new WorkspaceDragSurfaceSvg(container);
  const group = utils.createSvgElement("g", {});
  const background = utils.createSvgElement("rect", {}, group);
  const blocks = utils.createSvgElement("g", { class: "tessaryBlockCanvas" }, group);
  const bubbles = utils.createSvgElement("g", { class: "tessaryBubbleCanvas" }, group);
  const controls = utils.createSvgElement("g", {}, group);

  expect(() => surface.clearAndHide(group)).toThrow("A node was missing.");
  surface.setContentsAndShow(blocks, bubbles, background, 400, 300, 2);
  surface.translateSurface(10.5, -10.5);
  expect(surface.getSurfaceTranslation()).toMatchObject({ x: 11, y: -11 });
  surface.clearAndHide(group);
  expect([...group.children]).toEqual([background, blocks, bubbles, controls]);
  expect([surface.SVG_.style.display, surface.SVG_.style.transform]).toEqual(["none", ""]);

  surface.setContentsAndShow(blocks, bubbles, null, 400, 300, 2);
  surface.clearAndHide(group);
  expect([...group.children]).toEqual([blocks, bubbles, background, controls]);
});
