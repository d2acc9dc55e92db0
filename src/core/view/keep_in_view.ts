import { Coordinate } from "../base/coordinate";
import type { Corners, Edges } from "../base/rect";
import { clamp } from "../base/utils";
import type { BlockSvg } from "./block_svg";
import { keepReachable, type WayBack } from "./reachable";
import { getCoveredEdges } from "./workspace_metrics";
import type { WorkspaceSvg } from "./workspace_svg";

/** Pixels that stay in view. */
const MARGIN = 25;

/** The part of a thing by which a hand takes hold of it, in workspace units. */
interface Grip {
  item: WayBack["item"];
  grip: Corners;
}

/** Pushes what leaves the view back into it: without scrollbars nobody could follow it. */
export function keepInView(workspace: WorkspaceSvg): void {
  keepGripsInView(workspace, () =>
    workspace.getTopBlocks().map((block) => ({ item: block, grip: firstBlockOf(block) })),
  );
  // After the stacks, which take their notes along.
  keepGripsInView(workspace, () =>
    findOpenNotes(workspace).map((note) => ({ item: note, grip: note.getGrip() })),
  );
}

/** Those on the canvas, and those of blocks unless they are closed. */
export function findOpenNotes(workspace: WorkspaceSvg): ReturnType<WorkspaceSvg["getTopComments"]> {
  return workspace.getTopComments().filter((note) => !("blockId" in note) || note.isVisible());
}

function keepGripsInView(workspace: WorkspaceSvg, findGrips: () => Grip[]): void {
  keepReachable(workspace, [workspace.getParentSvg()], () => {
    const view = freeView(workspace);
    return view ? findGrips().map((grip) => wayIntoView(grip, workspace.scale, view)) : [];
  });
}

/** Any other block would leave the stack and take only the rest of it along. */
function firstBlockOf(stack: BlockSvg): Corners {
  const { x, y } = stack.getRelativeToSurfaceXY();
  const left = stack.RTL ? x - stack.width : x;
  return {
    topLeft: new Coordinate(left, y),
    bottomRight: new Coordinate(left + stack.width, y + stack.height),
  };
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

function wayIntoView({ item, grip: { topLeft, bottomRight } }: Grip, scale: number, view: Edges): WayBack {
  return {
    item,
    dx: wayBetween(topLeft.x * scale, bottomRight.x * scale, view.left, view.right) / scale,
    dy: wayBetween(topLeft.y * scale, bottomRight.y * scale, view.top, view.bottom) / scale,
  };
}

function wayBetween(start: number, end: number, viewStart: number, viewEnd: number): number {
  const length = end - start;
  const shown = Math.min(MARGIN, length);
  return clamp(start, viewStart + shown - length, viewEnd - shown) - start;
}
