import { Coordinate } from "../../base/coordinate";
import type { Size } from "../../base/size";
import { Scrollbar } from "./scrollbar";
import { getCoveredEdges } from "./workspace_metrics";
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
  const { viewWidth, viewHeight, absoluteLeft, absoluteTop } = metrics;
  const covered = getCoveredEdges(workspace);
  const margin = sideMargin + Scrollbar.scrollbarThickness;
  const left = workspace.RTL ? covered.left + margin : viewWidth - covered.right - margin - size.width;
  const top = viewHeight - covered.bottom - bottomMargin - size.height;
  return new Coordinate(absoluteLeft + left, absoluteTop + top);
}
