import { SNAP_RADIUS } from "../../base/constants";
import { Coordinate } from "../../base/coordinate";
import type { BlockSvg } from "../block/block_svg";
import { findRoom, sizeInView } from "./keep_in_view";

/** Two blocks that are no farther apart look like one, in workspace units. */
const LOOKS_LIKE_ONE = 10;
/** Then everything is full, and a block may lie near others, or on them. */
const MOST_TRIES = 500;

/** Goes down and aside from the given place until the block would lie on no other one and near no connection. */
export function findFreePlace(block: BlockSvg, start: Coordinate): Coordinate {
  const places = placesFrom(block, start);
  const others = block.workspace.getAllBlocks().map((other) => other.getRelativeToSurfaceXY());
  const connections = block.getConnections_(false);
  const isFree = (place: Coordinate) => !others.some((other) => looksLikeOne(place, other));
  const seemsJoined = (place: Coordinate) =>
    connections.some((connection) => connection.closest(SNAP_RADIUS, place).connection);
  return places.find((place) => isFree(place) && !seemsJoined(place)) ?? places.find(isFree) ?? places[0];
}

function placesFrom(block: BlockSvg, start: Coordinate): Coordinate[] {
  const turnBack = turnAtEdges(block);
  const step = new Coordinate(block.RTL ? -SNAP_RADIUS : SNAP_RADIUS, 2 * SNAP_RADIUS);
  const places = [turnBack(start)];
  while (places.length < MOST_TRIES) places.push(turnBack(Coordinate.sum(places[places.length - 1], step)));
  return places;
}

/** Without scrollbars all that leaves the view is pushed back to its edge, where one block would cover the other. */
function turnAtEdges(block: BlockSvg): (place: Coordinate) => Coordinate {
  const { workspace, RTL } = block;
  const view = workspace.scrollbar ? null : findRoom(workspace);
  if (!view) return (place) => place;
  const { width, height } = sizeInView(block);
  const before = RTL ? width : 0;
  const within = (at: number, start: number, end: number) => {
    if (at >= start && at <= end) return at;
    const offset = (at - start) % SNAP_RADIUS;
    return at > end ? start + offset : Math.max(start, end + offset);
  };
  return ({ x, y }) =>
    new Coordinate(
      within(x, view.left + before, view.right - width + before),
      within(y, view.top, view.bottom - height),
    );
}

/** Moves a block away that was put down exactly on another one: nobody would see that there are two. */
export function leaveCoveredBlock(block: BlockSvg): void {
  const own = new Set(block.getDescendants(false));
  const place = block.getRelativeToSurfaceXY();
  const others = block.workspace.getAllBlocks().filter((other) => !own.has(other));
  if (!others.some((other) => looksLikeOne(place, other.getRelativeToSurfaceXY()))) return;
  const { x, y } = Coordinate.difference(findFreePlace(block, place), place);
  block.moveBy(x, y);
}

export function looksLikeOne(place: Coordinate, other: Coordinate): boolean {
  return Math.abs(place.x - other.x) <= LOOKS_LIKE_ONE && Math.abs(place.y - other.y) <= LOOKS_LIKE_ONE;
}
