import type { Coordinate } from "../../base/coordinate";
import { onceForAll } from "../../base/once_for_all";
import { Size } from "../../base/size";
import * as Events from "../../model/events";
import { Workspace } from "../../model/workspace";
import type { WorkspaceSvg } from "../workspace/workspace_svg";
import { FormerPlaces } from "./former_places";
import {
  cornerOf,
  findRoom,
  isNear,
  placeInRoom,
  type Room,
  type Shape,
  shapeOfGrip,
  shapeOfStack,
} from "./room";
import { putInOrder } from "./rows_in_order";

/** A stack or a note, in workspace units. */
interface Thing extends Shape {
  id: string;
  item: { moveBy(dx: number, dy: number): void };
  /** Of its upper left corner. */
  place: Coordinate;
}

/** What a workspace without scrollbars holds while it is open. */
export interface ViewKeeper {
  /** Brings back what has left the view. */
  check(): void;
  /** Once the present change is complete. */
  checkSoon(): void;
  /** Watches the view and its covers. These outlive the workspace, and would keep it. */
  observer: ResizeObserver;
}

/** Without scrollbars nobody could follow what leaves the view, and a lost stack would still drive the robot. */
export function keepInView(workspace: WorkspaceSvg): void {
  const formerStacks = new FormerPlaces();
  const formerNotes = new FormerPlaces();
  let { covers } = workspace;
  const check = () => {
    if (!workspace.rendered || workspace.isDragging()) return;
    if (covers !== workspace.covers) {
      covers = workspace.covers;
      // One that keeps to a corner of the page moves with it.
      for (const element of [document.body, ...covers]) observer.observe(element);
    }
    const room = findRoom(workspace);
    if (!room) return;
    // Undo would otherwise stop at these moves for ever, as each undone one is made again.
    Events.withoutUndo(() => {
      bringBack(findStacks(workspace), formerStacks, room, workspace.keepsRowsWhole && !workspace.RTL);
      // After the stacks, which take their notes along.
      bringBack(findOpenNotes(workspace), formerNotes, room, false);
    });
  };
  const checkSoon = onceForAll(check);
  workspace.addChangeListener(checkSoon);
  // A tablet that is turned leaves things out of reach too, and so does a button that appears or grows.
  const observer = new ResizeObserver(checkSoon);
  observer.observe(workspace.getParentSvg());
  workspace.viewKeeper_ = { check, checkSoon, observer };
}

function findStacks(workspace: WorkspaceSvg): Thing[] {
  return workspace.getTopBlocks().map((stack) => {
    return { ...shapeOfStack(stack), id: stack.id, item: stack, place: cornerOf(stack) };
  });
}

/** Those on the canvas, and those of blocks unless they are closed. */
function findOpenNotes(workspace: WorkspaceSvg): Thing[] {
  const notes = workspace.getTopComments().filter((note) => !("blockId" in note) || note.isVisible());
  return notes.map((note) => {
    const { topLeft, bottomRight } = note.getGrip();
    const size = new Size(bottomRight.x - topLeft.x, bottomRight.y - topLeft.y);
    return { ...shapeOfGrip(size, workspace.scale), id: note.id, item: note, place: topLeft };
  });
}

/**
 * As long as the view stays, all things lie still but for those that leave it, and rows on which those would come to
 * lie. Into another view they go from where somebody left them, or to where they lay there before.
 */
function bringBack(things: readonly Thing[], former: FormerPlaces, room: Room, areRows: boolean): void {
  const moves = former
    .recall(things, room)
    .map((thing) => ({ ...thing, to: placeInRoom(thing, thing.from, room) }));
  if (areRows) {
    moves.sort((a, b) => Workspace.rankOf(a.seen) - Workspace.rankOf(b.seen));
    const settled = moves.filter(({ isSettled }) => isSettled);
    // What somebody puts down beside others may lie anywhere.
    putInOrder(settled.length ? settled : moves, room);
  }
  former.remember(moves, room);
  for (const { item, place, to } of moves) {
    // Moving by a rounding error would never end.
    if (!isNear(place, to)) item.moveBy(to.x - place.x, to.y - place.y);
  }
}
