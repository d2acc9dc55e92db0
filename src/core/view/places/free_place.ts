import { SNAP_RADIUS } from "../../base/constants";
import { Coordinate } from "../../base/coordinate";
import { doOverlap, type Edges } from "../../base/rect";
import { Size } from "../../base/size";
import type { BlockSvg } from "../block/block_svg";
import { edgesOf, findRoom, placeInRoom, type Room, type Shape, shapeOfStack } from "./room";

/** Two blocks that are no farther apart look like one, in workspace units. */
const LOOKS_LIKE_ONE = 10;
/** Then everything is full, and a block may lie near others, or on them. */
const MOST_TRIES = 500;

/** Looks from the given place on for one where the block would lie on no other one and near no connection. */
export function findFreePlace(block: BlockSvg, start: Coordinate): Coordinate {
  const corners = cornersOfOthers(block);
  const connections = block.getConnections_(false);
  const isFree = (place: Coordinate) => !corners.some((corner) => looksLikeOne(place, corner));
  const seemsJoined = (place: Coordinate) =>
    connections.some((connection) => connection.closest(SNAP_RADIUS, place).connection);
  const isApart = (place: Coordinate) => isFree(place) && !seemsJoined(place);

  const below = placesBelow(block, start);
  const room = findRoomOf(block);
  // Where the canvas scrolls, a block may lie on the end of a stack: there is room to pull it away.
  if (!room) return below.find(isApart) ?? below.find(isFree) ?? start;

  const places = placesForCopy(block, [...below, ...placesAround(start, room)], room);
  const shape = shapeOfStack(block);
  const others = edgesOfOthers(block);
  const coversOther = (place: Coordinate) => {
    const edges = edgesOf(shape, cornerAt(block, place));
    return others.some((other) => doOverlap(other, edges));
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

function cornersOfOthers(block: BlockSvg): Coordinate[] {
  const own = new Set(block.getDescendants(false));
  const others = block.workspace.getAllBlocks().filter((other) => !own.has(other));
  return others.map((other) => other.getRelativeToSurfaceXY());
}

function edgesOfOthers(block: BlockSvg): Edges[] {
  const others = block.workspace.getTopBlocks().filter((stack) => stack !== block);
  return others.map((stack) => edgesOf(shapeOfStack(stack), cornerAt(stack, stack.getRelativeToSurfaceXY())));
}

/** Moves a block away that was put down exactly on another one: nobody would see that there are two. */
export function leaveCoveredBlock(block: BlockSvg): void {
  const place = block.getRelativeToSurfaceXY();
  const room = findRoomOf(block);
  const rest = room ? placeBlock(block, place, shapeOfStack(block), room) : place;
  if (!cornersOfOthers(block).some((corner) => looksLikeOne(rest, corner))) return;
  const { x, y } = Coordinate.difference(findFreePlace(block, place), place);
  block.moveBy(x, y);
}

export function looksLikeOne(place: Coordinate, other: Coordinate): boolean {
  return Math.abs(place.x - other.x) <= LOOKS_LIKE_ONE && Math.abs(place.y - other.y) <= LOOKS_LIKE_ONE;
}
