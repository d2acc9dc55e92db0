import { Coordinate } from "../base/coordinate";
import { endLostPointerDrag, endPointerDragOf, startPointerDrag } from "../base/pointer_drag";
import type { Size } from "../base/size";
import { clearTouchIdentifier, type PointerLikeEvent } from "../base/touch";
import { createSvgElement, isRightButton } from "../base/utils";
import * as Events from "../model/events";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";
import { hideChaff } from "../widgets/chaff";
import type { WorkspaceCommentSvg } from "./workspace_comment_svg";
import type { ZorbicBlockComment } from "./zorbic_block_comment";

/** Two strokes across a corner, in a square of this size, on an area that takes the press. */
export function createResizeHandle(className: string, size: number, area: string): SVGGElement {
  const handle = createSvgElement("g", { class: className });
  createSvgElement("polygon", { points: area }, handle);
  for (const start of [size / 3, (2 * size) / 3]) {
    const line = { x1: start, y1: size - 1, x2: size - 1, y2: start };
    createSvgElement("line", { class: "tessaryResizeLine", ...line }, handle);
  }
  return handle;
}

interface Resize {
  /** Whose corner is pulled; it ends the resize when it goes. */
  owner: object;
  workspace: WorkspaceSvg;
  /** At the press, in workspace units. */
  size: Size;
  resizeTo(width: number, height: number): void;
  /** Called once, whatever ended the resize. */
  onEnd?(): void;
}

/**
 * Lets the pointer pull the corner of a bubble or a comment until it is released, wherever that is.
 * @returns Whether a resize began. The right button begins none, and no menu opens on the handle either.
 */
export function startResize(event: PointerLikeEvent, resize: Resize): boolean {
  event.stopPropagation();
  if (isRightButton(event)) {
    endLostPointerDrag(event);
    clearTouchIdentifier();
    return false;
  }
  // Or the mouse would select the text that it passes, and the next key would replace it.
  event.preventDefault();
  const { owner, workspace, size, resizeTo, onEnd = () => {} } = resize;
  const move = (moveEvent: PointerLikeEvent) => {
    const { x, y } = workspace.moveDrag(moveEvent);
    resizeTo(workspace.RTL ? -x : x, y);
  };
  startPointerDrag(event, { owner, move, onEnd });
  workspace.startDrag(event, new Coordinate(workspace.RTL ? -size.width : size.width, size.height));
  hideChaff();
  return true;
}

/** The same for a comment: it changes without events on the way, and one event tells of all of it at the end. */
export function startCommentResize(
  event: PointerLikeEvent,
  comment: WorkspaceCommentSvg | ZorbicBlockComment,
  resizeTo: (width: number, height: number) => void,
): void {
  const { workspace } = comment;
  if (!workspace) return;
  const before = comment.getHeightWidth();
  const onEnd = () => {
    const after = comment.getHeightWidth();
    const hasChanged = before.width !== after.width || before.height !== after.height;
    if (hasChanged) Events.fire(new Events.CommentChange(comment, before, after));
    workspace.setResizesEnabled(true);
  };
  const resize = { owner: comment, workspace, size: comment.getBubbleSize(), resizeTo, onEnd };
  if (startResize(event, resize)) workspace.setResizesEnabled(false);
}

/** Before a comment goes: what a pointer still does to it would find nobody, and would never end. */
export function endPointerWork(comment: object, drawing: Element, workspace: WorkspaceSvg): void {
  endPointerDragOf(comment);
  const isCarried = workspace.getBlockDragSurface()?.getCurrentBlock() === drawing;
  if (isCarried || !workspace.isDragging()) workspace.cancelCurrentGesture();
}
