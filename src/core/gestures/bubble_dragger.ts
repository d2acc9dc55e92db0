import { DELETE_AREA_NONE, type DeleteArea } from "../base/constants";
import { Coordinate } from "../base/coordinate";
import type { PointerLikeEvent } from "../base/touch";
import { is3dSupported } from "../base/utils";
import * as Events from "../model/events";
import type { TopComment } from "../model/workspace";
import { WorkspaceComment } from "../model/workspace_comment";
import type { BlockDragSurfaceSvg } from "../view/workspace/block_drag_surface";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";
import { DeleteSigns } from "./delete_signs";
import { pixelsToWorkspaceUnits } from "./workspace_units";

/** What lies on the bubble canvas and can be pressed and dragged: a block's bubble or a workspace comment. */
export interface BubbleLike {
  getRelativeToSurfaceXY(): Coordinate;
  getSvgRoot(): SVGElement;
  moveTo(x: number, y: number): void;
  moveDuringDrag(dragSurface: BlockDragSurfaceSvg | null, newLoc: Coordinate): void;
  setAutoLayout(enable: boolean): void;
  isDeletable(): boolean;
  dispose(): void;
  showContextMenu_(e: PointerLikeEvent): void;
  setDragging?(dragging: boolean): void;
  setDeleteStyle?(enable: boolean): void;
  setFocus?(): void;
  select?(): void;
  /** The block comment that the bubble shows. */
  comment?: TopComment;
}

/** Carries a bubble or a workspace comment across its workspace. */
export class BubbleDragger {
  private readonly draggingBubble_: BubbleLike;
  private readonly workspace_: WorkspaceSvg;
  private deleteArea_: DeleteArea = DELETE_AREA_NONE;
  private wouldDeleteBubble_ = false;
  private readonly startXY_: Coordinate;
  private readonly dragSurface_: BlockDragSurfaceSvg | null;
  private readonly deleteSigns_: DeleteSigns;

  constructor(bubble: BubbleLike, workspace: WorkspaceSvg) {
    this.draggingBubble_ = bubble;
    this.workspace_ = workspace;
    this.startXY_ = bubble.getRelativeToSurfaceXY();
    this.dragSurface_ = is3dSupported() ? workspace.getBlockDragSurface() : null;
    this.deleteSigns_ = new DeleteSigns(workspace, bubble);
  }

  startBubbleDrag(): void {
    this.draggingBubble_.setAutoLayout(false);
    if (this.dragSurface_) this.moveToDragSurface_(this.dragSurface_);
    this.draggingBubble_.setDragging?.(true);
    this.deleteSigns_.begin();
  }

  /** @param currentDragDeltaXY How far the pointer is from where it was pressed, in pixels. */
  dragBubble(
    e: PointerLikeEvent,
    currentDragDeltaXY: Coordinate,
    deleteArea = this.workspace_.isDeleteArea(e),
  ): void {
    this.draggingBubble_.moveDuringDrag(this.dragSurface_, this.locationFor_(currentDragDeltaXY));
    if (!this.draggingBubble_.isDeletable()) return;
    this.deleteArea_ = deleteArea;
    this.updateCursorDuringBubbleDrag_();
  }

  endBubbleDrag(e: PointerLikeEvent, currentDragDeltaXY: Coordinate, mayDelete: boolean): void {
    // Only what was shown before, as with blocks.
    const deletes = mayDelete && this.wouldDeleteBubble_;
    try {
      this.dragBubble(e, currentDragDeltaXY, deletes ? undefined : DELETE_AREA_NONE);
    } finally {
      // Whatever became of the last step: a bubble left on the drag surface would block every later drag.
      this.drop_(currentDragDeltaXY);
    }
  }

  private drop_(currentDragDeltaXY: Coordinate): void {
    try {
      const { x, y } = this.locationFor_(currentDragDeltaXY);
      this.draggingBubble_.moveTo(x, y);
      // Before a deletion: a surface that stayed would lie over the workspace and take its presses.
      this.dragSurface_?.clearAndHide(this.workspace_.getBubbleCanvas());
      if (!this.maybeDeleteBubble_()) {
        this.draggingBubble_.setDragging?.(false);
        this.fireMoveEvent_();
      }
    } finally {
      this.deleteSigns_.end(this.wouldDeleteBubble_);
    }
  }

  private moveToDragSurface_(dragSurface: BlockDragSurfaceSvg): void {
    this.draggingBubble_.moveTo(0, 0);
    dragSurface.translateSurface(this.startXY_.x, this.startXY_.y);
    dragSurface.setBlocksAndShow(this.draggingBubble_.getSvgRoot());
  }

  private updateCursorDuringBubbleDrag_(): void {
    this.wouldDeleteBubble_ = this.deleteArea_ !== DELETE_AREA_NONE;
    this.draggingBubble_.setDeleteStyle?.(this.wouldDeleteBubble_);
    this.deleteSigns_.update(this.wouldDeleteBubble_, this.deleteArea_);
  }

  private maybeDeleteBubble_(): boolean {
    if (!this.wouldDeleteBubble_) return false;
    // First the move, so that an undo puts the comment back where it came from.
    this.fireMoveEvent_();
    this.draggingBubble_.dispose();
    return true;
  }

  /** Only comments record their moves. */
  private fireMoveEvent_(): void {
    const bubble = this.draggingBubble_;
    const comment = bubble instanceof WorkspaceComment ? bubble : bubble.comment;
    if (!comment) return;
    const event = new Events.CommentMove(comment);
    event.setOldCoordinate(this.startXY_);
    event.recordNew();
    Events.fire(event);
  }

  private locationFor_(currentDragDeltaXY: Coordinate): Coordinate {
    return Coordinate.sum(this.startXY_, pixelsToWorkspaceUnits(currentDragDeltaXY, this.workspace_));
  }
}
