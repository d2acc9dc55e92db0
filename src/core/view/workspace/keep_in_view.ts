import { Coordinate } from "../../base/coordinate";
import type { Corners, Edges } from "../../base/rect";
import { Size } from "../../base/size";
import { clamp, toRadians } from "../../base/utils";
import { Workspace } from "../../model/workspace";
import type { BlockSvg } from "../block/block_svg";
import { keepReachable, type WayBack } from "./reachable";
import { getFreeView } from "./workspace_metrics";
import type { WorkspaceSvg } from "./workspace_svg";

/** Pixels that stay in view, and that stay free behind a row for its next block. */
const MARGIN = 25;
/** Workspace units between stacks that make room for each other. */
const GAP = 10;
/** In the order of the stacks, one that lies farther right counts as a little lower. */
const TILT = Math.sin(toRadians(Workspace.SCAN_ANGLE));

/** A stack or a note, in workspace units. */
interface Thing {
  item: WayBack["item"];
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
export function findOpenNotes(workspace: WorkspaceSvg): ReturnType<WorkspaceSvg["getTopComments"]> {
  return workspace.getTopComments().filter((note) => !("blockId" in note) || note.isVisible());
}

/** Where a thing was pushed from, and to: where the view wanted it, unless others lay there. */
interface Push {
  home: Coordinate;
  wanted: Coordinate;
  place: Coordinate;
}

function keepThingsInView(workspace: WorkspaceSvg, findThings: () => Thing[]): void {
  const pushes = new WeakMap<Thing["item"], Push>();
  keepReachable(workspace, [workspace.getParentSvg()], () => {
    const view = findRoom(workspace);
    return view ? waysIntoView(findThings(), pushes, view, MARGIN / workspace.scale) : [];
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
  pushes: WeakMap<Thing["item"], Push>,
  view: Edges,
  margin: number,
): WayBack[] {
  const taken = new Map<Thing["item"], Corners>();
  for (const { item, whole } of things) if (whole) taken.set(item, whole);
  const placed = things.map((thing) => {
    const place = thing.grip.topLeft;
    const push = pushes.get(thing.item);
    // Not that of a thing that somebody has moved since.
    const lastPush = push && isNear(push.place, place) ? push : null;
    return { thing, place, lastPush, home: lastPush?.home ?? place };
  });
  // From below: rows that a low view pushes up pile up in the order in which they lay.
  placed.sort((a, b) => rank(b.home) - rank(a.home));
  let lowest = Number.POSITIVE_INFINITY;
  return placed.map(({ thing, place, lastPush, home }) => {
    const { item, whole } = thing;
    const wanted = nearestInView(home, thing, view, margin);
    let next = wanted;
    if (whole && !isNear(wanted, home)) {
      taken.delete(item);
      const start = new Coordinate(wanted.x, Math.min(wanted.y, lowest - TILT * wanted.x));
      // A row that was pushed before doesn't jump because something else was put down on it.
      const isSettled = lastPush && isNear(lastPush.wanted, wanted);
      next = isSettled ? place : besideOthers(start, home.y, sizeOf(whole), [...taken.values()], view);
    }
    if (whole) {
      taken.set(item, movedTo(next, whole));
      lowest = Math.min(lowest, rank(next) - 1);
    }
    pushes.set(item, { home, wanted, place: next });
    return { item, dx: next.x - place.x, dy: next.y - place.y };
  });
}

function rank({ x, y }: Coordinate): number {
  return y + TILT * x;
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

/** Up or down from there to where the stack covers no other one, and lies between the same ones if it can. */
function besideOthers(
  { x, y }: Coordinate,
  homeY: number,
  { width, height }: Size,
  others: Corners[],
  view: Edges,
): Coordinate {
  const inWay = others.filter(({ topLeft, bottomRight }) => x < bottomRight.x && x + width > topLeft.x);
  const isFree = (top: number) =>
    inWay.every(({ topLeft, bottomRight }) => top >= bottomRight.y || top + height <= topLeft.y);
  if (isFree(y)) return new Coordinate(x, y);
  const changesOrder = (top: number) =>
    others.some(({ topLeft }) => Math.sign(topLeft.y - top) !== Math.sign(topLeft.y - homeY));
  const free = inWay
    .flatMap(({ topLeft, bottomRight }) => [topLeft.y - GAP - height, bottomRight.y + GAP])
    .filter((top) => top >= view.top && top + height <= view.bottom && isFree(top))
    .sort((a, b) => Math.abs(a - y) - Math.abs(b - y));
  return new Coordinate(x, free.find((top) => !changesOrder(top)) ?? free[0] ?? y);
}

function sizeOf({ topLeft, bottomRight }: Corners): Size {
  return new Size(bottomRight.x - topLeft.x, bottomRight.y - topLeft.y);
}

function movedTo(topLeft: Coordinate, corners: Corners): Corners {
  const { width, height } = sizeOf(corners);
  return { topLeft, bottomRight: new Coordinate(topLeft.x + width, topLeft.y + height) };
}

function isNear(first: Coordinate, second: Coordinate): boolean {
  return Math.hypot(first.x - second.x, first.y - second.y) < 0.5;
}

function wayBetween(start: number, end: number, viewStart: number, viewEnd: number, margin: number): number {
  const length = end - start;
  const shown = Math.min(margin, length);
  return clamp(start, viewStart + shown - length, viewEnd - shown) - start;
}
