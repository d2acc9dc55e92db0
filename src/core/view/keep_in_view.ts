import { onceForAll } from "../base/once_for_all";
import type { Edges } from "../base/rect";
import { clamp } from "../base/utils";
import * as Events from "../model/events";
import type { BlockSvg } from "./block_svg";
import { getCoveredEdges } from "./workspace_metrics";
import type { WorkspaceSvg } from "./workspace_svg";

/** Pixels of a stack that stay in view. */
const MARGIN = 25;
/** Workspace units; a shorter way is a rounding error, and moving by it would never end. */
const SHORTEST_MOVE = 0.01;

/**
 * Pushes stacks that leave the view back into it: without scrollbars nobody could reach them any more, and they
 * would still drive the robot.
 */
export function keepStacksInView(workspace: WorkspaceSvg): void {
  const check = onceForAll(() => {
    if (workspace.rendered && !workspace.isDragging()) bringBackStacks(workspace);
  });
  workspace.addChangeListener(check);
  // A tablet that is turned leaves them behind.
  const svg = workspace.getParentSvg();
  if (svg) new ResizeObserver(check).observe(svg);
}

function bringBackStacks(workspace: WorkspaceSvg): void {
  const view = freeView(workspace);
  if (!view) return;
  const moves = workspace.getTopBlocks().map((block) => ({ block, ...wayIntoView(block, workspace, view) }));
  // Undo would otherwise stop at these moves for ever, as each undone one is made again.
  Events.withoutUndo(() => {
    for (const { block, dx, dy } of moves) {
      if (Math.abs(dx) >= SHORTEST_MOVE || Math.abs(dy) >= SHORTEST_MOVE) block.moveBy(dx, dy);
    }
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
function wayIntoView(block: BlockSvg, workspace: WorkspaceSvg, view: Edges): { dx: number; dy: number } {
  const { topLeft, bottomRight } = block.getBoundingRectangle();
  const { scale } = workspace;
  return {
    dx: wayBetween(topLeft.x * scale, bottomRight.x * scale, view.left, view.right) / scale,
    dy: wayBetween(topLeft.y * scale, bottomRight.y * scale, view.top, view.bottom) / scale,
  };
}

function wayBetween(start: number, end: number, viewStart: number, viewEnd: number): number {
  const length = end - start;
  const shown = Math.min(MARGIN, length);
  return clamp(start, viewStart + shown - length, viewEnd - shown) - start;
}
