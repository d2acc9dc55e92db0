import { TOOLBOX_AT_BOTTOM, TOOLBOX_AT_LEFT, TOOLBOX_AT_RIGHT } from "../base/constants";
import { Coordinate } from "../base/coordinate";
import type { Size } from "../base/size";
import { Scrollbar } from "./scrollbar";
import type { WorkspaceSvg } from "./workspace_svg";

/**
 * Where a control stands in the lower corner at the end of the reading direction, clear of the scrollbar and of a
 * palette at that edge: pixels. Null while the workspace isn't shown.
 */
export function cornerPlace(
  workspace: WorkspaceSvg,
  size: Size,
  sideMargin: number,
  bottomMargin: number,
): Coordinate | null {
  const metrics = workspace.getMetrics();
  if (!metrics) return null;
  const { toolboxPosition, flyoutWidth = 0, flyoutHeight = 0 } = metrics;
  const margin = sideMargin + Scrollbar.scrollbarThickness;

  let left = metrics.viewWidth + metrics.absoluteLeft - size.width - margin;
  if (toolboxPosition === TOOLBOX_AT_RIGHT) left -= flyoutWidth;
  if (workspace.RTL) {
    left = margin;
    if (toolboxPosition === TOOLBOX_AT_LEFT) left += flyoutWidth + metrics.absoluteLeft;
  }

  let top = metrics.viewHeight + metrics.absoluteTop - size.height - bottomMargin;
  if (toolboxPosition === TOOLBOX_AT_BOTTOM) top -= flyoutHeight;
  return new Coordinate(left, top);
}
