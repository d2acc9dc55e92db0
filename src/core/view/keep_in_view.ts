import type { Edges } from "../base/rect";
import { clamp } from "../base/utils";
import type { BlockSvg } from "./block_svg";
import { keepStacksReachable, type WayBack } from "./reachable_stacks";
import { getCoveredEdges } from "./workspace_metrics";
import type { WorkspaceSvg } from "./workspace_svg";

/** Pixels of a stack that stay in view. */
const MARGIN = 25;
/** Pushes stacks that leave the view back into it: without scrollbars nobody could follow them. */
export function keepStacksInView(workspace: WorkspaceSvg): void {
  keepStacksReachable(workspace, [workspace.getParentSvg()], () => {
    const view = freeView(workspace);
    return view ? workspace.getTopBlocks().map((block) => wayIntoView(block, workspace, view)) : [];
  });
}

/** What is neither outside the editor nor under its palette: pixels from the workspace's origin. */
function freeView(workspace: WorkspaceSvg): Edges | null {
  const metrics = workspace.getMetrics();
  if (!metrics) return null;
  const covered = getCoveredEdges(workspace);
  const edgeLeft = metrics.viewLeft + metrics.absoluteLeft;
  const edgeTop = metrics.viewTop + metrics.absoluteTop;
  const view = {
    left: edgeLeft + covered.left,
    top: edgeTop + covered.top,
    right: edgeLeft + metrics.viewWidth - covered.right,
    bottom: edgeTop + metrics.viewHeight - covered.bottom,
  };
  return view.right > view.left && view.bottom > view.top ? view : null;
}

/** Workspace units. */
function wayIntoView(block: BlockSvg, workspace: WorkspaceSvg, view: Edges): WayBack {
  const { topLeft, bottomRight } = block.getBoundingRectangle();
  const { scale } = workspace;
  return {
    block,
    dx: wayBetween(topLeft.x * scale, bottomRight.x * scale, view.left, view.right) / scale,
    dy: wayBetween(topLeft.y * scale, bottomRight.y * scale, view.top, view.bottom) / scale,
  };
}

function wayBetween(start: number, end: number, viewStart: number, viewEnd: number): number {
  const length = end - start;
  const shown = Math.min(MARGIN, length);
  return clamp(start, viewStart + shown - length, viewEnd - shown) - start;
}
