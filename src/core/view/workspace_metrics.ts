import { Colours } from "../base/colours";
import {
  LINE_SCROLL_MULTIPLIER,
  TOOLBOX_AT_BOTTOM,
  TOOLBOX_AT_LEFT,
  TOOLBOX_AT_RIGHT,
  TOOLBOX_AT_TOP,
} from "../base/constants";
import { Coordinate } from "../base/coordinate";
import { type Box, type Edges, Rect } from "../base/rect";
import { Size } from "../base/size";
import type { ClientPosition } from "../base/touch";
import { clamp, mouseToSvg } from "../base/utils";
import { closePopups, hideChaff } from "../widgets/chaff";
import { changeWidth } from "./mirrored_places";
import { svgSize } from "./svg_resize";
import type { WorkspaceSvg } from "./workspace_svg";

/** Where a workspace's content lies, which part of it is in view, and where that part sits in the drawing: pixels. */
export interface Metrics {
  contentHeight: number;
  contentWidth: number;
  /** From the workspace's origin, like `contentLeft`, `viewTop` and `viewLeft`. */
  contentTop: number;
  contentLeft: number;
  viewHeight: number;
  viewWidth: number;
  viewTop: number;
  viewLeft: number;
  absoluteTop: number;
  absoluteLeft: number;
  // Only in the record of a top-level workspace.
  toolboxWidth?: number;
  toolboxHeight?: number;
  flyoutWidth?: number;
  flyoutHeight?: number;
  toolboxPosition?: number;
}

/** Where to scroll to, as fractions of the content's size. */
export interface ScrollRatio {
  x?: number;
  y?: number;
}

const PIXELS_PER_ZOOM_STEP = 50;
const NOT_SCROLLABLE = "Tried to scroll a non-scrollable workspace.";

export function getTopLevelWorkspaceMetrics(workspace: WorkspaceSvg): Metrics {
  const toolbox = getDimensionsPx(workspace.toolbox_);
  const flyout = getDimensionsPx(workspace.flyout_);
  const position = workspace.toolboxPosition;
  const view = svgSize(workspace.getParentSvg());
  const viewWidth = view.width - (isAtSide(position) ? toolbox.width : 0);
  const viewHeight = view.height - (isAtSide(position) ? 0 : toolbox.height);
  const content = getContentDimensions(workspace, new Size(viewWidth, viewHeight));
  return {
    contentHeight: content.height,
    contentWidth: content.width,
    contentTop: content.top,
    contentLeft: content.left,
    viewHeight,
    viewWidth,
    viewTop: -workspace.scrollY,
    viewLeft: -workspace.scrollX,
    absoluteTop: position === TOOLBOX_AT_TOP ? toolbox.height : 0,
    absoluteLeft: position === TOOLBOX_AT_LEFT ? toolbox.width : 0,
    toolboxWidth: toolbox.width,
    toolboxHeight: toolbox.height,
    flyoutWidth: flyout.width,
    flyoutHeight: flyout.height,
    toolboxPosition: position,
  };
}

export function setTopLevelWorkspaceMetrics(workspace: WorkspaceSvg, ratio: ScrollRatio): void {
  if (!workspace.scrollbar) throw "Attempt to set top level workspace scroll without scrollbars.";
  const metrics = workspace.getMetrics();
  if (!metrics) return;
  if (typeof ratio.x === "number") workspace.scrollX = -metrics.contentWidth * ratio.x - metrics.contentLeft;
  if (typeof ratio.y === "number") workspace.scrollY = -metrics.contentHeight * ratio.y - metrics.contentTop;
  const x = workspace.scrollX + metrics.absoluteLeft;
  const y = workspace.scrollY + metrics.absoluteTop;
  workspace.translate(x, y);
  workspace.grid_?.moveTo(x, y);
}

function isAtSide(toolboxPosition: number | undefined): boolean {
  return toolboxPosition === TOOLBOX_AT_LEFT || toolboxPosition === TOOLBOX_AT_RIGHT;
}

function getDimensionsPx(palette: { getWidth(): number | undefined; getHeight(): number } | null): Size {
  // A horizontal palette has no width of its own.
  return palette ? new Size(palette.getWidth() ?? 0, palette.getHeight()) : new Size(0, 0);
}

function getContentDimensions(workspace: WorkspaceSvg, view: Size): Rect {
  const { x, y, width, height } = workspace.getBlocksBoundingBox();
  const { scale } = workspace;
  const exact = new Rect(x * scale, y * scale, width * scale, height * scale);
  if (!workspace.scrollbar) return exact;
  // Right to left, an empty workspace fills up from the right edge.
  if (workspace.RTL && !width) exact.left = view.width;
  return withRoomToScroll(exact, view);
}

/** Half a view around the blocks, and enough to push them just out of the view on each side. */
function withRoomToScroll(content: Rect, view: Size): Rect {
  const contentRight = content.left + content.width;
  const contentBottom = content.top + content.height;
  const left = Math.min(content.left - view.width / 2, contentRight - view.width);
  const right = Math.max(contentRight + view.width / 2, content.left + view.width);
  const top = Math.min(content.top - view.height / 2, contentBottom - view.height);
  const bottom = Math.max(contentBottom + view.height / 2, content.top + view.height);
  return new Rect(left, top, right - left, bottom - top);
}

/** Around all blocks and comments, in workspace units. */
export function getBlocksBoundingBox(workspace: WorkspaceSvg): Box {
  const items = [...workspace.getTopBlocks(), ...workspace.getTopComments()];
  const rectangles = items.map((item) => item.getBoundingRectangle());
  if (!rectangles.length) return { x: 0, y: 0, width: 0, height: 0 };
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const { topLeft, bottomRight } of rectangles) {
    left = Math.min(left, topLeft.x);
    top = Math.min(top, topLeft.y);
    right = Math.max(right, bottomRight.x);
    bottom = Math.max(bottom, bottomRight.y);
  }
  return { x: left, y: top, width: right - left, height: bottom - top };
}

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

function pointerInSvg(workspace: WorkspaceSvg, event: ClientPosition): DOMPoint {
  return mouseToSvg(event, workspace.getParentSvg(), workspace.getInverseScreenCTM());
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
}

/** Keeps the glow one size on the screen. */
export function updateStackGlowScale(workspace: WorkspaceSvg): void {
  workspace.options.stackGlowBlur?.setAttribute(
    "stdDeviation",
    String(Colours.stackGlowSize / workspace.scale),
  );
}

/** The strip, in pixels, that a palette covers on each side of the view. */
export function getCoveredEdges(workspace: WorkspaceSvg): Edges {
  const edges = { left: 0, top: 0, right: 0, bottom: 0 };
  const { toolboxPosition } = workspace;
  // A toolbox at the side has room for its palette too: all of it lies outside the view.
  const flyout = isAtSide(toolboxPosition) ? workspace.flyout_ : workspace.getFlyout();
  if (!flyout?.isVisible()) return edges;
  if (toolboxPosition === TOOLBOX_AT_LEFT) edges.left = flyout.width_;
  else if (toolboxPosition === TOOLBOX_AT_RIGHT) edges.right = flyout.width_;
  else if (toolboxPosition === TOOLBOX_AT_BOTTOM) edges.bottom = flyout.height_;
  else edges.top = flyout.height_;
  return edges;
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
  workspace.setScale(Math.min(roomX / (startX + box.width), roomY / (startY + box.height)));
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

/** Remembers how far a point of something, in workspace units, lies from the pointer that takes hold of it. */
export function startDrag(workspace: WorkspaceSvg, event: ClientPosition, point: Coordinate): void {
  workspace.dragDeltaXY_ = Coordinate.difference(point, pointerInWorkspace(workspace, event));
}

/** Where that point is now. Holds as long as the workspace neither scrolls nor zooms. */
export function moveDrag(workspace: WorkspaceSvg, event: ClientPosition): Coordinate {
  return Coordinate.sum(workspace.dragDeltaXY_ ?? new Coordinate(), pointerInWorkspace(workspace, event));
}

function pointerInWorkspace(workspace: WorkspaceSvg, event: ClientPosition): Coordinate {
  const { x, y } = pointerInSvg(workspace, event);
  return new Coordinate(x / workspace.scale, y / workspace.scale);
}
