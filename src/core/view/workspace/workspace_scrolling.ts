import { Colours } from "../../base/colours";
import { LINE_SCROLL_MULTIPLIER } from "../../base/constants";
import { sizes } from "../../base/sizes";
import { clamp } from "../../base/utils";
import { closePopups, hideChaff } from "../../widgets/chaff";
import { changeWidth } from "./mirrored_places";
import { getCoveredEdges } from "./workspace_metrics";
import { pointerInSvg } from "./workspace_pointer";
import type { WorkspaceSvg } from "./workspace_svg";

const PIXELS_PER_ZOOM_STEP = 50;
const NOT_SCROLLABLE = "Tried to scroll a non-scrollable workspace.";

/** Scrolls to these offsets as far as the content reaches; the caller has just put the metrics in `startDragMetrics`. */
export function scroll(workspace: WorkspaceSvg, x: number, y: number): void {
  const metrics = workspace.startDragMetrics;
  if (!workspace.scrollbar || !metrics) return;
  const { contentLeft, contentTop, contentWidth, contentHeight, viewWidth, viewHeight } = metrics;
  closePopups();
  workspace.scrollbar.set(
    distanceFromEdge(x, contentLeft, contentWidth, viewWidth),
    distanceFromEdge(y, contentTop, contentHeight, viewHeight),
  );
}

/**
 * How far inside the content the view begins when it is scrolled to this offset. The view stays inside the content;
 * content smaller than the view sits at the view's far edge.
 */
export function distanceFromEdge(
  scroll: number,
  contentStart: number,
  contentSize: number,
  viewSize: number,
): number {
  return -clamp(scroll, viewSize - contentStart - contentSize, -contentStart) - contentStart;
}

export function onMouseWheel(workspace: WorkspaceSvg, event: WheelEvent): void {
  workspace.cancelCurrentGesture();
  const multiplier = event.deltaMode === WheelEvent.DOM_DELTA_LINE ? LINE_SCROLL_MULTIPLIER : 1;
  const deltaX = event.deltaX * multiplier;
  const deltaY = event.deltaY * multiplier;
  if (event.ctrlKey) {
    workspace.updateScreenCalculationsIfScrolled();
    const { x, y } = pointerInSvg(workspace, event);
    workspace.zoom(x, y, -deltaY / PIXELS_PER_ZOOM_STEP);
  } else {
    closePopups();
    workspace.startDragMetrics = workspace.getMetrics();
    const isSideways = event.shiftKey && deltaX === 0;
    if (isSideways) workspace.scroll(workspace.scrollX - deltaY, workspace.scrollY);
    else workspace.scroll(workspace.scrollX - deltaX, workspace.scrollY - deltaY);
  }
  event.preventDefault();
}

/** Zooms by so many steps. With scrollbars the given point of the drawing, in pixels, stays where it is. */
export function zoom(workspace: WorkspaceSvg, x: number, y: number, amount: number): void {
  const { zoomOptions } = workspace.options;
  const metrics = workspace.getMetrics();
  if (!zoomOptions || !metrics) return;
  const { scale } = workspace;
  const wanted = scale * zoomOptions.scaleSpeed ** amount;
  if (wanted === scale) return;
  if (workspace.scrollbar) {
    const growth = clampScale(workspace, wanted) / scale;
    workspace.scrollX += (x - metrics.absoluteLeft - workspace.scrollX) * (1 - growth);
    workspace.scrollY += (y - metrics.absoluteTop - workspace.scrollY) * (1 - growth);
  }
  workspace.setScale(wanted);
}

/** A limit of 0 is none. */
function clampScale(workspace: WorkspaceSvg, scale: number): number {
  const { maxScale = 0, minScale = 0 } = workspace.options.zoomOptions ?? {};
  if (maxScale && scale > maxScale) return maxScale;
  if (minScale && scale < minScale) return minScale;
  return scale;
}

export function zoomCenter(workspace: WorkspaceSvg, type: number): void {
  const metrics = workspace.getMetrics();
  if (metrics) workspace.zoom(metrics.viewWidth / 2, metrics.viewHeight / 2, type);
}

export function setScale(workspace: WorkspaceSvg, newScale: number): void {
  const rescale = () => {
    workspace.scale = clampScale(workspace, newScale);
  };
  changeWidth(workspace, rescale, !!workspace.scrollbar);
  workspace.updateStackGlowScale_();
  workspace.grid_?.update(workspace.scale);
  if (workspace.scrollbar) workspace.scrollbar.resize();
  else workspace.translate(workspace.scrollX, workspace.scrollY);
  hideChaff();
  workspace.flyout_?.reflow();
  workspace.viewKeeper_?.checkSoon();
}

/** Keeps the glow one size on the screen. */
export function updateStackGlowScale(workspace: WorkspaceSvg): void {
  workspace.options.stackGlowBlur?.setAttribute(
    "stdDeviation",
    String(Colours.stackGlowSize / workspace.scale),
  );
}

export function zoomToFit(workspace: WorkspaceSvg): void {
  const metrics = workspace.getMetrics();
  const box = workspace.getBlocksBoundingBox();
  if (!metrics || !box.width) return;
  const covered = getCoveredEdges(workspace);
  const roomX = metrics.viewWidth - covered.left - covered.right;
  const roomY = metrics.viewHeight - covered.top - covered.bottom;
  if (roomX <= 0 || roomY <= 0) return;
  // Without scrollbars the view starts at the workspace's origin, so the way there has to fit in too.
  const wayX = workspace.RTL ? workspace.getWidth() - box.x - box.width : box.x;
  const startX = workspace.scrollbar ? 0 : Math.max(wayX, 0);
  const startY = workspace.scrollbar ? 0 : Math.max(box.y, 0);
  // A hat stands out above the box of its block; as much below keeps the middle.
  const height = box.height + 2 * sizes.START_HAT_HEIGHT;
  workspace.setScale(Math.min(roomX / (startX + box.width), roomY / (startY + height)));
  workspace.scrollCenter();
}

export function scrollCenter(workspace: WorkspaceSvg): void {
  if (!workspace.scrollbar) {
    console.warn(NOT_SCROLLABLE);
    return;
  }
  hideChaff();
  const metrics = workspace.getMetrics();
  if (!metrics) return;
  const covered = getCoveredEdges(workspace);
  const x = (metrics.contentWidth - metrics.viewWidth - covered.left + covered.right) / 2;
  const y = (metrics.contentHeight - metrics.viewHeight - covered.top + covered.bottom) / 2;
  workspace.scrollbar.set(x, y);
}

export function centerOnBlock(workspace: WorkspaceSvg, blockId: string): void {
  if (!workspace.scrollbar) {
    console.warn(NOT_SCROLLABLE);
    return;
  }
  const block = workspace.getBlockById(blockId);
  const metrics = workspace.getMetrics();
  if (!block || !metrics) return;
  const { x, y } = block.getRelativeToSurfaceXY();
  const { width, height } = block.getHeightWidth();
  const middleX = (workspace.RTL ? x - width / 2 : x + width / 2) * workspace.scale;
  const middleY = (y + height / 2) * workspace.scale;
  hideChaff();
  workspace.scrollbar.set(
    middleX - metrics.contentLeft - metrics.viewWidth / 2,
    middleY - metrics.contentTop - metrics.viewHeight / 2,
  );
}
