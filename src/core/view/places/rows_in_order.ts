import { Coordinate } from "../../base/coordinate";
import type { Size } from "../../base/size";
import { roundPlace } from "../../base/utils";
import { Workspace } from "../../model/workspace";
import { findFreeHeights, GAP, isNear, ROUNDING_ERROR, type Room } from "./room";

/** Between rows that lie beside each other: their order goes by whole numbers. */
const STEP = 2;

/** A row on its way into the view. */
export interface Row {
  size: Size;
  rise: number;
  from: Coordinate;
  to: Coordinate;
}

/**
 * Moves the ends of the ways up or down until the rows, given from the first to the last, lie in this order: in it they
 * drive the robot. None of those that move comes to lie on another one; where there is no room for that, they share it.
 */
export function putInOrder(rows: readonly Row[], room: Room): void {
  const free = rows.map(({ to, size }) => findFreeHeights(to.x, size.width, room));
  const lowest = rows.map(({ size }, index) => free[index].bottom - size.height);
  const isTooHigh = (y: number, index: number) =>
    y < Math.min(free[index].top + rows[index].rise, rows[index].to.y) - ROUNDING_ERROR;
  let heights: number[] = [];
  for (let tenths = 10; tenths >= 0; tenths--) {
    heights = findHeights(rows, lowest, tenths / 10);
    if (!heights.some(isTooHigh)) break;
  }
  rows.forEach((row, index) => {
    row.to = new Coordinate(row.to.x, heights[index]);
  });
}

/** @param share How much of a row stays free of the next one. */
function findHeights(rows: readonly Row[], lowest: readonly number[], share: number): number[] {
  const heights = rows.map(({ to }) => to.y);
  const distance = (upper: number, lower: number) => distanceBetween(rows[upper], rows[lower], share);
  for (let lower = 0; lower < rows.length; lower++) {
    for (let upper = 0; upper < lower; upper++) {
      heights[lower] = Math.max(heights[lower], heights[upper] + distance(upper, lower));
    }
  }
  // What lies too low now goes up again, and takes those above it along.
  for (let upper = rows.length - 1; upper >= 0; upper--) {
    heights[upper] = Math.min(heights[upper], lowest[upper]);
    for (let lower = upper + 1; lower < rows.length; lower++) {
      heights[upper] = Math.min(heights[upper], heights[lower] - distance(upper, lower));
    }
  }
  return heights;
}

/** How much lower the second row has to lie than the first. */
function distanceBetween(upper: Row, lower: Row, share: number): number {
  const toTheRight = lower.to.x - upper.to.x;
  const isBeside = toTheRight >= upper.size.width || -toTheRight >= lower.size.width;
  const inOrder = STEP - Workspace.TILT * toTheRight;
  const needed = isBeside ? inOrder : Math.max(inOrder, share * (upper.size.height + GAP + lower.rise));
  // Two that lie still may stay as close as somebody left them. In whole numbers: others may push both by a fraction.
  const apart = roundPlace(lower.to.y) - roundPlace(upper.to.y);
  const lieStill = isNear(upper.from, upper.to) && isNear(lower.from, lower.to);
  const areInOrder = Workspace.rankOf(upper.to) <= Workspace.rankOf(lower.to);
  return lieStill && areInOrder ? Math.min(needed, apart) : needed;
}
