import { SNAP_RADIUS } from "../../base/constants";
import { Coordinate } from "../../base/coordinate";
import { doOverlap, moveEdges } from "../../base/rect";
import { Size } from "../../base/size";
import { roundPlace } from "../../base/utils";
import type { BlockSvg } from "../block/block_svg";
import type { WorkspaceSvg } from "../workspace/workspace_svg";
import { doHide, moveOutline, type Outline, outlineOf } from "./outline";
import { cornerOf, findRoom, placeInRoom, type Room, shapeOfStack } from "./room";

/** Then everything is full, and a block may lie near others, or on them. */
const MOST_TRIES = 500;

/** Moves a stack off others if a block would be hidden there: nobody would see it, but the robot would drive it. */
export function uncoverBlocks(stack: BlockSvg): void {
  if (!stack.isMovable()) return;
  const room = findRoomOf(stack);
  const own = outlineAtRest(stack, room);
  const others = outlinesBeside(stack, room);
  if (!others.some((other) => doHide(own, other))) return;
  // Whoever has just built a row looks for it where it was. The way down would lead far along the lower edge.
  const ways = room ? shortestFirst(waysInRoom(stack, room)) : waysDown(stack);
  const { x, y } = findFreeWay(stack, room, others, ways);
  stack.moveBy(x, y);
}

/**
 * The same for all stacks of a project that has just been opened, also those that no hand can move, before the view takes
 * them in. Each goes down off those before it, and those after it go along: so they keep their order, in which the robot
 * drives them.
 */
export function uncoverAll(workspace: WorkspaceSvg): void {
  const before: Outline[] = [];
  let way = new Coordinate();
  for (const stack of workspace.getTopBlocks(true)) {
    stack.moveBy(way.x, way.y);
    const own = outlineAtRest(stack, null);
    if (before.some((other) => doHide(own, other))) {
      const further = findFreeWay(stack, null, before, waysDown(stack));
      stack.moveBy(further.x, further.y);
      way = Coordinate.sum(way, further);
    }
    before.push(outlineAtRest(stack, null));
  }
}

/** Moves a stack on from where it lies, if need be, to where it lies on no other one and near no connection. */
export function moveToFreePlace(stack: BlockSvg): void {
  const room = findRoomOf(stack);
  const ways = room ? waysInRoom(stack, room) : waysDown(stack);
  const { x, y } = findFreeWay(stack, room, outlinesBeside(stack, room), ways);
  stack.moveBy(x, y);
}

function findFreeWay(
  stack: BlockSvg,
  room: Room | null,
  others: readonly Outline[],
  ways: readonly Coordinate[],
): Coordinate {
  const own = outlineOf(stack);
  const connections = stack.getConnections_(false);
  const isAlone = (way: Coordinate) => {
    const edges = moveEdges(own.edges, way);
    return !others.some((other) => doOverlap(other.edges, edges));
  };
  const isSeen = (way: Coordinate) => {
    const moved = moveOutline(own, way);
    return !others.some((other) => doHide(moved, other));
  };
  const seemsJoined = (way: Coordinate) =>
    connections.some((connection) => connection.closest(SNAP_RADIUS, way).connection);
  const isApart = (way: Coordinate) => isSeen(way) && !seemsJoined(way);

  // Where the canvas scrolls, a block may lie on the end of a stack: there is room to pull it away.
  const best = room && ways.find((way) => isAlone(way) && isApart(way));
  return best ?? ways.find(isApart) ?? ways.find(isSeen) ?? ways[0];
}

/** To where the whole stack is seen: at the edge nobody would look for it. */
function waysInRoom(stack: BlockSvg, room: Room): Coordinate[] {
  const start = cornerOf(stack);
  const { size, rise, hasToShow } = shapeOfStack(stack);
  const all = new Size(Math.max(size.width, hasToShow.width), Math.max(size.height, hasToShow.height));
  const shape = { size, rise, mayHide: new Size(0, -rise), hasToShow: all };
  return [...waysDown(stack), ...waysAround(start, room)].map((way) =>
    Coordinate.difference(placeInRoom(shape, Coordinate.sum(start, way), room), start),
  );
}

function waysDown({ RTL }: BlockSvg): Coordinate[] {
  const ways = [new Coordinate()];
  const step = new Coordinate(RTL ? -SNAP_RADIUS : SNAP_RADIUS, 2 * SNAP_RADIUS);
  while (ways.length < MOST_TRIES) ways.push(Coordinate.sum(ways[ways.length - 1], step));
  return ways;
}

function waysAround({ x, y }: Coordinate, room: Room): Coordinate[] {
  const ways: Coordinate[] = [];
  for (let top = room.top; top < room.bottom; top += SNAP_RADIUS / 2) {
    for (let left = room.left; left < room.right; left += SNAP_RADIUS / 2) {
      ways.push(new Coordinate(left - x, top - y));
    }
  }
  return shortestFirst(ways);
}

function shortestFirst(ways: Coordinate[]): Coordinate[] {
  return ways.sort((a, b) => Math.hypot(a.x, a.y) - Math.hypot(b.x, b.y));
}

/** What a block can't leave, as nobody could follow it there. */
function findRoomOf({ workspace }: BlockSvg): Room | null {
  return workspace.scrollbar ? null : findRoom(workspace);
}

function outlinesBeside(stack: BlockSvg, room: Room | null): Outline[] {
  const others = stack.workspace.getTopBlocks().filter((other) => other !== stack);
  return others.map((other) => outlineAtRest(other, room));
}

/**
 * Where the stack will lie once the view has taken it back from outside. In whole numbers, as projects store places: by a
 * fraction, it could hide a block now and not when the project opens, or the other way round.
 */
function outlineAtRest(stack: BlockSvg, room: Room | null): Outline {
  const corner = cornerOf(stack);
  const { x, y } = room ? placeInRoom(shapeOfStack(stack), corner, room) : corner;
  const rest = new Coordinate(roundPlace(x), roundPlace(y));
  return moveOutline(outlineOf(stack), Coordinate.difference(rest, corner));
}
