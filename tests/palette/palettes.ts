import type { Flyout } from "../../src/core/palette/flyout_base";
import type { BlockSvg } from "../../src/core/view/block/block_svg";
import type { InjectionOptions } from "../../src/core/view/options";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { openEditor } from "../support/editor";
import { block } from "../support/test_blocks";

export const groupLabel = (text: string) => `<label text="${text}" web-class="group-label of-${text}"/>`;
export const separator = '<label text="|" web-class="group-separator"/>';
const blocks = (...types: string[]) => types.map((type) => block(type, "")).join("");

/** The page's own strip in small: the same shapes in the same groups. */
export const STRIP = [
  groupLabel("EVENTOS") + blocks("start"),
  groupLabel("MOVIMIENTO") + blocks("forward", "forward", "forward", "forward", "stop"),
  groupLabel("CONTROL") + blocks("forward", "repeat", "forever"),
].join(separator);

/** An editor 1000 by 600 pixels in the corner of the window, with a row of blocks along its top edge. */
export function openPalette<T extends Flyout>(
  markup: string,
  options: InjectionOptions = {},
): { workspace: WorkspaceSvg; palette: T } {
  const workspace = openEditor({ toolbox: `<xml>${markup}</xml>`, horizontalLayout: true, ...options });
  return { workspace, palette: workspace.getFlyout() as T };
}

export function blocksOf(palette: Flyout): BlockSvg[] {
  return palette.getWorkspace().getTopBlocks();
}

/** In the palette's own units. */
export function placesOf(palette: Flyout): number[][] {
  return blocksOf(palette).map((one) => {
    const { x, y } = one.getRelativeToSurfaceXY();
    return [x, y];
  });
}

export function elements(markup: string): Element[] {
  const { documentElement } = new DOMParser().parseFromString(`<xml>${markup}</xml>`, "text/xml");
  return [...documentElement.children];
}

export function wheel(target: Element, deltaX: number, deltaY: number): void {
  target.dispatchEvent(new WheelEvent("wheel", { deltaX, deltaY, bubbles: true, cancelable: true }));
}
