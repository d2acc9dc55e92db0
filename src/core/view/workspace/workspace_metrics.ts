import { TOOLBOX_AT_BOTTOM, TOOLBOX_AT_LEFT, TOOLBOX_AT_RIGHT, TOOLBOX_AT_TOP } from "../../base/constants";
import { type Box, boxAround, type Edges, Rect } from "../../base/rect";
import { Size } from "../../base/size";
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
  /** How much of the view a palette hides at each side. */
  coveredLeft?: number;
  coveredTop?: number;
  coveredRight?: number;
  coveredBottom?: number;
}

/** Where to scroll to, as fractions of the content's size. */
export interface ScrollRatio {
  x?: number;
  y?: number;
}

export function getTopLevelWorkspaceMetrics(workspace: WorkspaceSvg): Metrics {
  const toolbox = getDimensionsPx(workspace.toolbox_);
  const flyout = getDimensionsPx(workspace.flyout_);
  const position = workspace.toolboxPosition;
  const view = svgSize(workspace.getParentSvg());
  const viewWidth = view.width - (isAtSide(position) ? toolbox.width : 0);
  const viewHeight = view.height - (isAtSide(position) ? 0 : toolbox.height);
  const content = getContentDimensions(workspace, new Size(viewWidth, viewHeight));
  const covered = getCoveredEdges(workspace);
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
    coveredLeft: covered.left,
    coveredTop: covered.top,
    coveredRight: covered.right,
    coveredBottom: covered.bottom,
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
  return boxAround(items.map((item) => item.getBoundingRectangle()));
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

/** What is neither outside the editor nor under its palette: pixels from the workspace's origin. */
export function getFreeView(workspace: WorkspaceSvg): Edges | null {
  const metrics = workspace.getMetrics();
  if (!metrics) return null;
  const { viewWidth, viewHeight, viewLeft, viewTop, absoluteLeft, absoluteTop } = metrics;
  const covered = getCoveredEdges(workspace);
  // Only scrollbars place the canvas by the view's corner, and not by that of the editor.
  const left = viewLeft + (workspace.scrollbar ? 0 : absoluteLeft);
  const top = viewTop + (workspace.scrollbar ? 0 : absoluteTop);
  return {
    left: left + covered.left,
    top: top + covered.top,
    right: left + viewWidth - covered.right,
    bottom: top + viewHeight - covered.bottom,
  };
}
