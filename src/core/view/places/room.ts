import { Coordinate } from "../../base/coordinate";
import { doOverlap, type Edges } from "../../base/rect";
import { Size } from "../../base/size";
import { clamp, getScreenMatrix, windowBox } from "../../base/utils";
import type { BlockSvg } from "../block/block_svg";
import { getFreeView } from "../workspace/workspace_metrics";
import type { WorkspaceSvg } from "../workspace/workspace_svg";

/** Pixels of each thing that stay in view: enough to take hold of it. */
const GRIP = 25;
/** Pixels that stay free behind a row for its next block. */
const ROOM_BEHIND = 25;
/** Workspace units between things that make room for each other. */
export const GAP = 10;
/** Places that lie no farther apart, in workspace units, are the same. */
export const ROUNDING_ERROR = 0.01;

/** The part of the canvas that a person sees, in workspace units. */
export interface Room extends Edges {
  /** What the page lays over it, with a gap around. */
  covers: readonly Edges[];
}

/** What has to be seen of a stack or a note, in workspace units from its place: its upper left corner. */
export interface Shape {
  /** The part that doesn't lie under a cover. */
  size: Size;
  /** So far it stands out above its place. */
  rise: number;
  /** So much may stand out of the room at the left and above. */
  mayHide: Size;
  /** So much of it has to lie before the right and the lower edge. */
  hasToShow: Size;
}

/** Null if the palette leaves nothing free. */
export function findRoom(workspace: WorkspaceSvg): Room | null {
  const view = getFreeView(workspace);
  if (!view || view.right <= view.left || view.bottom <= view.top) return null;
  const { scale } = workspace;
  return {
    left: view.left / scale,
    top: view.top / scale,
    right: view.right / scale,
    bottom: view.bottom / scale,
    covers: findCovers(workspace),
  };
}

function findCovers(workspace: WorkspaceSvg): Edges[] {
  // From the canvas to the window, wherever the page shows the editor, and however large.
  const origin = workspace.getSvgXY(workspace.getCanvas());
  const matrix = getScreenMatrix(workspace.getParentSvg())
    .translate(origin.x, origin.y)
    .scale(workspace.scale);
  const { a: scale, e: x, f: y } = matrix;
  const boxes = workspace.covers.map(windowBox).filter(({ width }) => width);
  return boxes.map(({ left, top, right, bottom }) => ({
    left: (left - x) / scale - GAP,
    top: (top - y) / scale - GAP,
    right: (right - x) / scale + GAP,
    bottom: (bottom - y) / scale + GAP,
  }));
}

export function shapeOfStack(stack: BlockSvg): Shape {
  const { keepsRowsWhole, scale } = stack.workspace;
  // Any other block would leave the stack and take only the rest of it along.
  const firstBlock = shapeOfGrip(new Size(stack.width, stack.height), scale);
  if (!keepsRowsWhole || stack.RTL) return firstBlock;
  const { width, height } = stack.getHeightWidth();
  // The place is that of the first block, and a loop behind it is taller.
  const rise = stack.getHeightWidth(true).height - stack.height;
  const size = new Size(width, height - rise);
  const isRow = stack.getChildren(false).some((child) => !child.isShadow());
  const hasToShow = new Size(isRow ? width + ROOM_BEHIND / scale : GRIP / scale, size.height);
  return { ...firstBlock, size, rise, hasToShow };
}

/** Of the part by which a hand takes hold of something. */
export function shapeOfGrip(size: Size, scale: number): Shape {
  const hasToShow = new Size(Math.min(GRIP / scale, size.width), Math.min(GRIP / scale, size.height));
  const mayHide = new Size(size.width - hasToShow.width, size.height - hasToShow.height);
  return { size, rise: 0, mayHide, hasToShow };
}

/** The upper left one of its first block. */
export function cornerOf(stack: BlockSvg): Coordinate {
  const { x, y } = stack.getRelativeToSurfaceXY();
  return new Coordinate(stack.RTL ? x - stack.width : x, y);
}

export function edgesOf({ size, rise }: Pick<Shape, "size" | "rise">, { x, y }: Coordinate): Edges {
  return { left: x, top: y - rise, right: x + size.width, bottom: y + size.height };
}

/** As near as the room allows to the given place. */
export function placeInRoom(shape: Shape, { x, y }: Coordinate, room: Room): Coordinate {
  const { size, mayHide, hasToShow } = shape;
  const rightmost = Math.max(room.left + GAP, room.right - hasToShow.width);
  const lowest = Math.max(room.top, room.bottom - hasToShow.height);
  const place = new Coordinate(
    clamp(x, room.left - mayHide.width, rightmost),
    clamp(y, room.top - mayHide.height, lowest),
  );
  // Off the buttons: up if most of it lies above them or doesn't fit beside them, else to the left.
  const overIt = room.covers.filter((cover) => doOverlap(cover, edgesOf(shape, place)));
  if (!overIt.length) return place;
  const { top, bottom } = findFreeHeights(place.x, size.width, room);
  const middle = place.y + size.height / 2;
  const beside = Math.min(...overIt.map(({ left }) => left)) - size.width;
  if (beside >= room.left + GAP && (middle < top || middle > bottom)) return new Coordinate(beside, place.y);
  return new Coordinate(place.x, clamp(place.y, top + shape.rise, bottom - size.height));
}

/** Between which heights no cover lies over what is so wide. */
export function findFreeHeights(left: number, width: number, room: Room) {
  let { top, bottom } = room;
  for (const cover of room.covers) {
    if (cover.left >= left + width || cover.right <= left) continue;
    const isLow = cover.top + cover.bottom > room.top + room.bottom;
    if (isLow) bottom = Math.min(bottom, cover.top);
    else top = Math.max(top, cover.bottom);
  }
  return { top, bottom };
}

export function isNear(first: Coordinate, second: Coordinate): boolean {
  return Coordinate.distance(first, second) < ROUNDING_ERROR;
}
