import { Coordinate } from "../../base/coordinate";
import type { Corners, Edges } from "../../base/rect";
import { Size } from "../../base/size";
import { clamp } from "../../base/utils";
import type { BlockSvg } from "../block/block_svg";
import { FormerPlaces } from "./former_places";
import { keepReachable, type WayBack } from "./reachable";
import { GAP, isNear, placeInOrder } from "./rows_in_order";
import { findCovers, type Uncover, uncoverFrom } from "./uncovered";
import { getFreeView } from "./workspace_metrics";
import type { WorkspaceSvg } from "./workspace_svg";

/** Pixels that stay in view, and that stay free behind a row for its next block. */
const MARGIN = 25;

/** A stack or a note, in workspace units. */
interface Thing {
  item: WayBack["item"] & { id: string };
  /** The part by which a hand takes hold of it. */
  grip: Corners;
  /** Of a stack that stays in view whole, as far as its first block allows. */
  whole?: Corners | null;
  /** Other blocks join it, so that its end has to be in reach too. */
  isRow?: boolean;
}

/** Pushes what leaves the view back into it: without scrollbars nobody could follow it. */
export function keepInView(workspace: WorkspaceSvg): void {
  keepThingsInView(workspace, () =>
    workspace.getTopBlocks().map((block) => ({
      item: block,
      grip: firstBlockOf(block),
      whole: wholeOf(block),
      isRow: isRow(block),
    })),
  );
  // After the stacks, which take their notes along.
  keepThingsInView(workspace, () =>
    findOpenNotes(workspace).map((note) => ({ item: note, grip: note.getGrip() })),
  );
}

/** Those on the canvas, and those of blocks unless they are closed. */
function findOpenNotes(workspace: WorkspaceSvg): ReturnType<WorkspaceSvg["getTopComments"]> {
  return workspace.getTopComments().filter((note) => !("blockId" in note) || note.isVisible());
}

function keepThingsInView(workspace: WorkspaceSvg, findThings: () => Thing[]): void {
  const formerPlaces = new FormerPlaces();
  keepReachable(workspace, () => {
    const view = findRoom(workspace);
    if (!view) return [];
    const covers = findCovers(workspace);
    formerPlaces.setView(view, covers);
    return waysIntoView(
      findThings(),
      formerPlaces,
      view,
      MARGIN / workspace.scale,
      uncoverFrom(covers, workspace),
    );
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

function isRow(stack: BlockSvg): boolean {
  return stack.getChildren(false).some((child) => !child.isShadow());
}

function wholeOf(stack: BlockSvg): Corners | null {
  return stack.workspace.keepsRowsWhole && !stack.RTL ? stack.getBoundingRectangle() : null;
}

/** What a stack needs of the view to stay where it is put, in workspace units. */
export function sizeInView(stack: BlockSvg): Size {
  const whole = wholeOf(stack);
  const { width, height } = sizeOf(whole ?? firstBlockOf(stack));
  return new Size(whole && isRow(stack) ? width + MARGIN / stack.workspace.scale : width, height);
}

/** The free view in workspace units, unless the palette leaves nothing of it. */
export function findRoom(workspace: WorkspaceSvg): Edges | null {
  const view = getFreeView(workspace);
  if (!view || view.right <= view.left || view.bottom <= view.top) return null;
  const { scale } = workspace;
  return {
    left: view.left / scale,
    top: view.top / scale,
    right: view.right / scale,
    bottom: view.bottom / scale,
  };
}

/**
 * As near as the view allows to where somebody left the things: when the tablet is turned and turned back, all rows lie as
 * before, and drive the robot in the same order.
 */
function waysIntoView(
  things: Thing[],
  formerPlaces: FormerPlaces,
  view: Edges,
  margin: number,
  uncover: Uncover,
): WayBack[] {
  const known = formerPlaces.recall(
    things.map((thing) => ({ ...thing, id: thing.item.id, place: thing.grip.topLeft })),
  );
  const rows = known.map((thing) => {
    const { id, home, place, grip, whole } = thing;
    const { width, height } = sizeOf(whole ?? grip);
    // Taken from places, they differ a little from place to place.
    const size = new Size(Math.round(width), Math.round(height));
    const findNearest = (from: Coordinate) => uncover(nearestInView(from, thing, view, margin), sizeOf(grip));
    const nearest = findNearest(home);
    const isSettled = formerPlaces.isSettled(id, place, size) && isNear(findNearest(place), place);
    // What others pushed aside goes home once they are gone.
    const liesStill = isSettled && (isNear(place, home) || !isNear(nearest, home));
    const wanted = liesStill ? place : nearest;
    return {
      id,
      home,
      wanted,
      settled: isSettled ? place : undefined,
      size,
      liesStill,
      uncover: (place: Coordinate) => uncover(place, sizeOf(grip)),
    };
  });
  const places = things.some(({ whole }) => whole)
    ? formerPlaces.arrange(rows, () => placeInOrder(rows, view))
    : rows.map(({ wanted }) => wanted);
  return known.map(({ id, item, place, home, order }, index) => {
    const next = places[index];
    formerPlaces.rememberStay(id, { place: next, home, order });
    formerPlaces.settle(id, next, rows[index].size);
    return { item, dx: next.x - place.x, dy: next.y - place.y };
  });
}

function nearestInView(
  home: Coordinate,
  { grip, whole, isRow }: Thing,
  view: Edges,
  margin: number,
): Coordinate {
  const { width, height } = sizeOf(grip);
  const x = home.x + wayBetween(home.x, home.x + width, view.left, view.right, margin);
  const y = home.y + wayBetween(home.y, home.y + height, view.top, view.bottom, margin);
  if (!whole) return new Coordinate(x, y);
  const size = sizeOf(whole);
  return new Coordinate(
    isRow ? showEnd(x, size.width, view.left + GAP, view.right - margin) : x,
    showEnd(y, size.height, view.top, view.bottom),
  );
}

function showEnd(start: number, length: number, viewStart: number, viewEnd: number): number {
  return Math.min(start, Math.max(viewStart, viewEnd - length));
}

function sizeOf({ topLeft, bottomRight }: Corners): Size {
  return new Size(bottomRight.x - topLeft.x, bottomRight.y - topLeft.y);
}

function wayBetween(start: number, end: number, viewStart: number, viewEnd: number, margin: number): number {
  const length = end - start;
  const shown = Math.min(margin, length);
  return clamp(start, viewStart + shown - length, viewEnd - shown) - start;
}
