import { Coordinate } from "../../base/coordinate";
import type { Edges } from "../../base/rect";
import type { Size } from "../../base/size";
import { clamp, toRadians } from "../../base/utils";
import { Workspace } from "../../model/workspace";

/** Workspace units between stacks that make room for each other. */
export const GAP = 10;
/** Of a stack that lies behind the next one, as there is no room: enough to see it and take hold of it. */
const GRIP = 25;
/** In the order of the stacks, one that lies farther right counts as a little lower. */
const TILT = Math.sin(toRadians(Workspace.SCAN_ANGLE));
/** Between stacks that lie on each other: a saved project has whole numbers, and would change their order. */
const STEP = 2;

/** A stack that has to find its place in the view. */
export interface Row {
  /** Where somebody left it. */
  home: Coordinate;
  /** As near to that as the view allows. */
  wanted: Coordinate;
  /** Where it lies, if the view has taken it there already. */
  settled?: Coordinate;
  /** Stays where it wants to be, whatever comes beside it. */
  liesStill: boolean;
  size: Size;
  /** Moves it to the left of what the page lays over its first block. */
  uncover(place: Coordinate): Coordinate;
}

interface PlacedRow extends Row {
  place: Coordinate;
}

/** Ranks between which a stack keeps its order. */
interface Bounds {
  highest: number;
  lowest: number;
}

/** What sorts stacks from top to bottom. */
export function rankOf({ x, y }: Coordinate): number {
  return y + TILT * x;
}

function atRank(rank: number, x: number): Coordinate {
  return new Coordinate(x, rank - TILT * x);
}

/**
 * Places stacks, given from the first to the last, where they cover no other one if they can. They always keep their
 * order: in it they drive the robot.
 */
export function placeInOrder(rows: readonly Row[], view: Edges): Coordinate[] {
  if (rows.every(isAtHome) && areInOrder(rows)) return rows.map(({ home }) => home);
  const highest = findHighestRanks(rows, view);
  const below: PlacedRow[] = [];
  let lowest = Number.POSITIVE_INFINITY;
  // From below: what a low view pushes up pushes the others up.
  for (let index = rows.length - 1; index >= 0; index--) {
    const row = rows[index];
    // Two that lie still may leave less than a step on each side of what comes between them.
    const missing = Math.max(0, highest[index] - lowest) / 2;
    const bounds = { highest: highest[index] - missing, lowest: lowest + missing };
    const place = row.liesStill ? row.wanted : findOwnPlace(row, rows.slice(0, index), below, bounds, view);
    below.unshift({ ...row, place });
    lowest = Math.min(lowest, rankOf(place) - STEP);
  }
  return below.map(({ place }) => place);
}

/** Not where another one was pushed before: nobody would see that there are two. */
function findOwnPlace(
  row: Row,
  above: readonly Row[],
  below: readonly PlacedRow[],
  bounds: Bounds,
  view: Edges,
): Coordinate {
  const place = findPlace(row, above, below, bounds, view);
  if (isNear(place, row.home)) return place;
  const taken = [
    ...below.map((other) => other.place),
    ...above.filter((other) => other.liesStill).map(({ wanted }) => wanted),
  ];
  const isTaken = (x: number) =>
    taken.some((other) => Math.abs(x - other.x) < GRIP && Math.abs(place.y - other.y) < GRIP);
  const { x: first } = row.uncover(place);
  // The second time between those that lie there.
  for (const start of [first, first - GRIP]) {
    for (let x = start; x > view.left; x -= row.size.width + GAP) {
      if (!isTaken(x)) return atRank(rankOf(place), x);
    }
  }
  return atRank(rankOf(place), first);
}

function isAtHome({ home, wanted }: Row): boolean {
  return isNear(home, wanted);
}

function areInOrder(rows: readonly Row[]): boolean {
  return rows.every(({ home }, index) => !index || rankOf(rows[index - 1].home) <= rankOf(home));
}

/** How far up each row may go, so that those above it still have room. */
function findHighestRanks(rows: readonly Row[], view: Edges): number[] {
  const tallest = Math.max(...rows.map(({ size }) => size.height));
  const room = Math.max(0, view.bottom - view.top - tallest) / rows.length;
  let above = Number.NEGATIVE_INFINITY;
  return rows.map(({ wanted, liesStill }, index) => {
    const share = rankOf(new Coordinate(wanted.x, view.top + index * room));
    above = Math.max(above + STEP, liesStill ? rankOf(wanted) : Math.min(rankOf(wanted), share));
    return above;
  });
}

function findPlace(
  { home, wanted, settled, size }: Row,
  above: readonly Row[],
  below: readonly PlacedRow[],
  { highest, lowest }: Bounds,
  view: Edges,
): Coordinate {
  const nearest = atRank(clamp(rankOf(wanted), highest, lowest), wanted.x);
  // What is put down beside one that lies still doesn't move.
  const pushed = below.filter((row) => !isNear(row.home, row.place) && (settled || !row.liesStill));
  if (isNear(nearest, home) && isFree(home, size, pushed)) return home;
  const isAllowed = (place: Coordinate) => rankOf(place) >= highest && rankOf(place) <= lowest;
  // It doesn't jump because something else was put down on it.
  if (settled && isAllowed(settled)) return settled;

  const others = [...below, ...above.map((row) => ({ ...row, place: row.wanted }))];
  const places = others
    .flatMap(({ place, size: { height } }) => [place.y - GAP - size.height, place.y + height + GAP])
    .filter((y) => y >= view.top && y + size.height <= view.bottom)
    .map((y) => new Coordinate(wanted.x, y))
    .filter(isAllowed)
    .sort((a, b) => Math.abs(a.y - nearest.y) - Math.abs(b.y - nearest.y));
  const free = [nearest, ...places].filter((place) => isFree(place, size, below));
  const pushesNone = (place: Coordinate) =>
    isFree(place, size, others) && above.every((row) => rankOf(row.wanted) < rankOf(place));
  const inSight = Math.min(rankOf(wanted), lowest - GRIP);
  return free.find(pushesNone) ?? free[0] ?? atRank(Math.max(inSight, highest), wanted.x);
}

function isFree({ x, y }: Coordinate, { width, height }: Size, others: readonly PlacedRow[]): boolean {
  return others.every(
    ({ place, size }) =>
      x >= place.x + size.width ||
      x + width <= place.x ||
      y >= place.y + size.height ||
      y + height <= place.y,
  );
}

/** Undo brings things back to whole numbers. */
export function isNear(first: Coordinate, second: Coordinate): boolean {
  return Coordinate.distance(first, second) < 0.75;
}
