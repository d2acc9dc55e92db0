import { Coordinate } from "../../base/coordinate";
import type { Corners, Edges } from "../../base/rect";
import { clamp } from "../../base/utils";
import type { BlockSvg } from "../block/block_svg";
import { keepReachable, type WayBack } from "./reachable";
import { getFreeView } from "./workspace_metrics";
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

/** Where a thing was pushed from, and to. */
interface Push {
  home: Coordinate;
  place: Coordinate;
}

function keepGripsInView(workspace: WorkspaceSvg, findGrips: () => Grip[]): void {
  const pushes = new WeakMap<Grip["item"], Push>();
  keepReachable(workspace, [workspace.getParentSvg()], () => {
    const view = findRoom(workspace);
    return view ? findGrips().map((grip) => wayIntoView(grip, pushes, workspace.scale, view)) : [];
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

/** The free view, unless the palette leaves nothing of it. */
export function findRoom(workspace: WorkspaceSvg): Edges | null {
  const view = getFreeView(workspace);
  return view && view.right > view.left && view.bottom > view.top ? view : null;
}

/**
 * As near as the view allows to where somebody left the thing: when the tablet is turned and turned back, all rows lie as
 * before, and drive the robot in the same order.
 */
function wayIntoView(
  { item, grip: { topLeft: place, bottomRight } }: Grip,
  pushes: WeakMap<Grip["item"], Push>,
  scale: number,
  view: Edges,
): WayBack {
  const push = pushes.get(item);
  const home = push && isNear(push.place, place) ? push.home : place;
  const { x: width, y: height } = Coordinate.difference(bottomRight, place);
  const x = home.x + wayBetween(home.x * scale, (home.x + width) * scale, view.left, view.right) / scale;
  const y = home.y + wayBetween(home.y * scale, (home.y + height) * scale, view.top, view.bottom) / scale;
  pushes.set(item, { home, place: new Coordinate(x, y) });
  return { item, dx: x - place.x, dy: y - place.y };
}

function isNear(first: Coordinate, second: Coordinate): boolean {
  return Math.hypot(first.x - second.x, first.y - second.y) < 0.5;
}

function wayBetween(start: number, end: number, viewStart: number, viewEnd: number): number {
  const length = end - start;
  const shown = Math.min(MARGIN, length);
  return clamp(start, viewStart + shown - length, viewEnd - shown) - start;
}
