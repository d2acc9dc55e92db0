import { SNAP_RADIUS } from "../../base/constants";
import { Coordinate } from "../../base/coordinate";
import { type Box, boxAround, type Corners, cornersOf, doOverlap } from "../../base/rect";
import { Size } from "../../base/size";
import type { BlockSvg } from "../block/block_svg";
import { edgesOf, findRoom, placeInRoom, type Room, type Shape, shapeOfStack } from "./room";

/** Two blocks that are no farther apart look like one, in workspace units. */
const LOOKS_LIKE_ONE = 10;
/** Then everything is full, and a block may lie near others, or on them. */
const MOST_TRIES = 500;

/** The blocks of a stack that lies somewhere, and the box around them. */
interface Outline {
  whole: Box;
  blocks: readonly Corners[];
}

/** Looks from the given place on for one where the block would lie on no other one and near no connection. */
export function findFreePlace(block: BlockSvg, start: Coordinate): Coordinate {
  const room = findRoomOf(block);
  const others = outlinesBeside(block, room);
  const isFree = (place: Coordinate) => !isAnyHidden(outlineAt(block, place), others);
  const connections = block.getConnections_(false);
  const seemsJoined = (place: Coordinate) => {
    const way = Coordinate.difference(place, block.getRelativeToSurfaceXY());
    return connections.some((connection) => connection.closest(SNAP_RADIUS, way).connection);
  };
  const isApart = (place: Coordinate) => isFree(place) && !seemsJoined(place);

  const below = placesBelow(block, start);
  // Where the canvas scrolls, a block may lie on the end of a stack: there is room to pull it away.
  if (!room) return below.find(isApart) ?? below.find(isFree) ?? start;

  const places = placesForCopy(block, [...below, ...placesAround(start, room)], room);
  const edgesAt = (stack: BlockSvg, place: Coordinate) =>
    edgesOf(shapeOfStack(stack), cornerAt(stack, place));
  const taken = stacksBeside(block).map((stack) => edgesAt(stack, restOf(stack, room)));
  const coversOther = (place: Coordinate) => {
    const edges = edgesAt(block, place);
    return taken.some((other) => doOverlap(other, edges));
  };
  return (
    places.find((place) => !coversOther(place) && isApart(place)) ??
    places.find(isApart) ??
    places.find(isFree) ??
    places[0]
  );
}

/** What a block can't leave, as nobody could follow it there. */
function findRoomOf({ workspace }: BlockSvg): Room | null {
  return workspace.scrollbar ? null : findRoom(workspace);
}

function placesBelow(block: BlockSvg, start: Coordinate): Coordinate[] {
  const step = new Coordinate(block.RTL ? -SNAP_RADIUS : SNAP_RADIUS, 2 * SNAP_RADIUS);
  const places = [start];
  while (places.length < MOST_TRIES) places.push(Coordinate.sum(places[places.length - 1], step));
  return places;
}

/** The nearest first. */
function placesAround(start: Coordinate, room: Room): Coordinate[] {
  const places: Coordinate[] = [];
  for (let y = room.top; y < room.bottom; y += SNAP_RADIUS / 2) {
    for (let x = room.left; x < room.right; x += SNAP_RADIUS / 2) places.push(new Coordinate(x, y));
  }
  return places.sort((a, b) => Coordinate.distance(a, start) - Coordinate.distance(b, start));
}

function placesForCopy(block: BlockSvg, places: readonly Coordinate[], room: Room): Coordinate[] {
  const { size, rise, hasToShow } = shapeOfStack(block);
  // All of it: at the edge nobody would look for it.
  const all = new Size(Math.max(size.width, hasToShow.width), Math.max(size.height, hasToShow.height));
  const shape = { size, rise, mayHide: new Size(0, -rise), hasToShow: all };
  return places.map((place) => placeBlock(block, place, shape, room));
}

function placeBlock(block: BlockSvg, place: Coordinate, shape: Shape, room: Room): Coordinate {
  const corner = cornerAt(block, place);
  return placeInRoom(shape, corner, room).translate(place.x - corner.x, 0);
}

/** The upper left one of the first block. */
function cornerAt(block: BlockSvg, { x, y }: Coordinate): Coordinate {
  return new Coordinate(block.RTL ? x - block.width : x, y);
}

function stacksBeside(block: BlockSvg): BlockSvg[] {
  return block.workspace.getTopBlocks().filter((stack) => stack !== block);
}

/** Where a stack will lie once the view has taken back what was put down half outside. */
function restOf(stack: BlockSvg, room: Room | null): Coordinate {
  const place = stack.getRelativeToSurfaceXY();
  return room ? placeBlock(stack, place, shapeOfStack(stack), room) : place;
}

/** Moves a stack off others if a block would be hidden there: nobody would see it, but the robot would drive it. */
export function uncoverBlocks(stack: BlockSvg): void {
  if (!stack.isMovable()) return;
  const room = findRoomOf(stack);
  const own = outlineAt(stack, restOf(stack, room));
  if (!isAnyHidden(own, outlinesBeside(stack, room))) return;
  const place = stack.getRelativeToSurfaceXY();
  const { x, y } = Coordinate.difference(findFreePlace(stack, place), place);
  stack.moveBy(x, y);
}

function outlinesBeside(stack: BlockSvg, room: Room | null): Outline[] {
  return stacksBeside(stack).map((other) => outlineAt(other, restOf(other, room)));
}

/** Whichever lies in front: a tap brings a stack there, and an opened project has an order of its own. */
function isAnyHidden(own: Outline, others: readonly Outline[]): boolean {
  return others.some((other) => hides(own, other) || hides(other, own));
}

function hides({ whole }: Outline, { blocks }: Outline): boolean {
  const { x, y, width, height } = whole;
  return blocks.some(({ topLeft, bottomRight }) => {
    const standsOutBy = [x - topLeft.x, y - topLeft.y, bottomRight.x - x - width, bottomRight.y - y - height];
    return Math.max(...standsOutBy) <= LOOKS_LIKE_ONE;
  });
}

function outlineAt(stack: BlockSvg, place: Coordinate): Outline {
  // Large blocks have notches in other grammars, in which small ones lie in plain view: there only the corners count.
  const { keepsRowsWhole } = stack.workspace;
  const way = Coordinate.difference(place, stack.getRelativeToSurfaceXY());
  const visible = stack.getDescendants(false).filter((block) => !block.isShadow());
  const blocks = visible.map((block) => {
    const start = Coordinate.sum(block.getRelativeToSurfaceXY(), way);
    if (!keepsRowsWhole) return cornersOf(start.x, start.y, 0, 0);
    const { x, y } = cornerAt(block, start);
    return cornersOf(x, y, block.width, block.height);
  });
  return { whole: boxAround(keepsRowsWhole ? blocks : blocks.slice(0, 1)), blocks };
}

export function looksLikeOne(place: Coordinate, other: Coordinate): boolean {
  return Math.abs(place.x - other.x) <= LOOKS_LIKE_ONE && Math.abs(place.y - other.y) <= LOOKS_LIKE_ONE;
}
