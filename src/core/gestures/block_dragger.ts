import { DELETE_AREA_NONE, type DeleteArea } from "../base/constants";
import { Coordinate } from "../base/coordinate";
import { message } from "../base/msg";
import type { PointerLikeEvent } from "../base/touch";
import type { Icon } from "../bubbles/icon";
import * as Events from "../model/events";
import { isStillCalled } from "../model/procedures";
import { disconnectUiEffect, disconnectUiStop } from "../view/block/block_animations";
import type { BlockSvg } from "../view/block/block_svg";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";
import { DeleteSigns } from "./delete_signs";
import { InsertionMarkerManager } from "./insertion_marker_manager";
import { pixelsToWorkspaceUnits } from "./workspace_units";

interface IconRecord {
  icon: Icon;
  /** Where it was when the drag began, in workspace units. */
  location: Coordinate;
}

/**
 * Carries a block, with all that hangs from it, across its workspace. Until the drop only the drag surface moves: the
 * connections keep their places in the databases.
 */
export class BlockDragger {
  private readonly draggingBlock_: BlockSvg;
  private readonly workspace_: WorkspaceSvg;
  private readonly draggedConnectionManager_: InsertionMarkerManager;
  private deleteArea_: DeleteArea = DELETE_AREA_NONE;
  private wouldDeleteBlock_ = false;
  private wasOutside_ = false;
  private readonly startXY_: Coordinate;
  private dragIconData_: IconRecord[];
  private readonly deleteSigns_: DeleteSigns;

  constructor(block: BlockSvg, workspace: WorkspaceSvg) {
    this.draggingBlock_ = block;
    this.workspace_ = workspace;
    this.draggedConnectionManager_ = new InsertionMarkerManager(block);
    this.startXY_ = block.getRelativeToSurfaceXY();
    this.dragIconData_ = initIconData_(block);
    this.deleteSigns_ = new DeleteSigns(workspace, block);
  }

  dispose(): void {
    this.dragIconData_ = [];
    this.draggedConnectionManager_.dispose();
  }

  /** @param currentDragDeltaXY How far the pointer is from where it was pressed, in pixels; so in all steps. */
  startBlockDrag(currentDragDeltaXY: Coordinate): void {
    disconnectUiStop();
    const block = this.draggingBlock_;
    if (block.getParent()) {
      this.draggedConnectionManager_.liftBlock();
      const { x, y } = this.locationFor_(currentDragDeltaXY);
      block.translate(x, y);
      disconnectUiEffect(block);
    }
    block.setDragging(true);
    block.moveToDragSurface_();
    this.deleteSigns_.begin();
  }

  /** Returns whether the pointer has left the editor: then the rest of the page may follow it. */
  dragBlock(
    e: PointerLikeEvent,
    currentDragDeltaXY: Coordinate,
    deleteArea = this.workspace_.isDeleteArea(e),
  ): boolean {
    const delta = pixelsToWorkspaceUnits(currentDragDeltaXY, this.workspace_);
    this.draggingBlock_.moveDuringDrag(Coordinate.sum(this.startXY_, delta));
    this.dragIcons_(delta);
    this.deleteArea_ = deleteArea;
    const isOutside = !this.workspace_.isInsideBlocksArea(e);
    this.draggedConnectionManager_.update(delta, this.deleteArea_);
    if (isOutside !== this.wasOutside_) {
      this.fireDragOutsideEvent_(isOutside);
      this.wasOutside_ = isOutside;
    }
    this.updateCursorDuringBlockDrag_(isOutside);
    return isOutside;
  }

  endBlockDrag(e: PointerLikeEvent, currentDragDeltaXY: Coordinate, mayDelete: boolean): void {
    // Only what was shown before: a finger jerks as it lifts, and a turned tablet moves the palette under it.
    const deletes = mayDelete && this.wouldDeleteBlock_;
    try {
      this.dragBlock(e, currentDragDeltaXY, deletes ? this.workspace_.isDeleteArea(e) : DELETE_AREA_NONE);
    } finally {
      // Whatever became of the last step: a stack left on the drag surface would block every later drag.
      this.drop_(currentDragDeltaXY);
    }
  }

  private drop_(currentDragDeltaXY: Coordinate): void {
    const workspace = this.workspace_;
    const block = this.draggingBlock_;
    const isOutside = this.wasOutside_;
    const { scrollX, scrollY } = workspace;
    const group = Events.getGroup();
    let hasDeleted = false;
    try {
      this.fireEndDragEvent_(isOutside);
      block.setMouseThroughStyle(false);
      disconnectUiStop();
      if (this.wouldDeleteBlock_ && isStillCalled(block)) {
        this.putBack_();
      } else {
        block.moveOffDragSurface_(this.locationFor_(currentDragDeltaXY));
        hasDeleted = this.maybeDeleteBlock_();
        if (!hasDeleted) this.putDown_(currentDragDeltaXY);
      }
    } finally {
      this.dragIconData_ = [];
      this.deleteSigns_.end(hasDeleted);
    }
    if (isOutside) {
      setTimeout(() => {
        workspace.takeBack(group);
        if (!workspace.scrollbar) return;
        // The canvas followed the block out.
        workspace.startDragMetrics = workspace.getMetrics();
        workspace.scroll(scrollX, scrollY);
      }, 0);
    }
  }

  /** For a definition, which stands at the top of its stack. */
  private putBack_(): void {
    this.draggingBlock_.moveOffDragSurface_(this.startXY_);
    // Its notes have followed it.
    this.dragIcons_(new Coordinate());
    this.draggingBlock_.setDragging(false);
    this.draggingBlock_.setDeleteStyle(false);
    // The drag ends first: the page's own dialog stops everything.
    setTimeout(() => window.alert(message("PROCEDURE_USED")), 0);
  }

  private putDown_(currentDragDeltaXY: Coordinate): void {
    const block = this.draggingBlock_;
    const delta = pixelsToWorkspaceUnits(currentDragDeltaXY, this.workspace_);
    block.moveConnections_(delta.x, delta.y);
    block.setDragging(false);
    this.fireMoveEvent_();
    if (this.draggedConnectionManager_.wouldConnectBlock()) this.draggedConnectionManager_.applyConnections();
    else {
      this.draggedConnectionManager_.followDrawings();
      block.render();
    }
    block.scheduleSnapAndBump();
  }

  private maybeDeleteBlock_(): boolean {
    if (!this.wouldDeleteBlock_) return false;
    // First the move, so that an undo puts the stack back where it came from.
    this.fireMoveEvent_();
    this.draggingBlock_.dispose(false, true);
    return true;
  }

  private fireDragOutsideEvent_(isOutside: boolean): void {
    const event = new Events.DragBlockOutside(this.draggingBlock_);
    event.isOutside = isOutside;
    Events.fire(event);
  }

  private fireEndDragEvent_(isOutside: boolean): void {
    Events.fire(new Events.EndBlockDrag(this.draggingBlock_, isOutside));
  }

  private fireMoveEvent_(): void {
    const event = new Events.BlockMove(this.draggingBlock_);
    const { x, y } = this.startXY_;
    event.oldCoordinate = new Coordinate(this.workspace_.mirrored(x), y);
    event.recordNew();
    Events.fire(event);
  }

  private updateCursorDuringBlockDrag_(isOutside: boolean): void {
    this.wouldDeleteBlock_ = this.draggedConnectionManager_.wouldDeleteBlock();
    this.draggingBlock_.setDeleteStyle(this.wouldDeleteBlock_);
    this.deleteSigns_.update(this.wouldDeleteBlock_, this.deleteArea_);
    this.draggingBlock_.setMouseThroughStyle(isOutside);
  }

  private locationFor_(currentDragDeltaXY: Coordinate): Coordinate {
    return Coordinate.sum(this.startXY_, pixelsToWorkspaceUnits(currentDragDeltaXY, this.workspace_));
  }

  private dragIcons_(delta: Coordinate): void {
    for (const { icon, location } of this.dragIconData_)
      icon.setIconLocation(Coordinate.sum(location, delta));
  }
}

function initIconData_(block: BlockSvg): IconRecord[] {
  return block
    .getDescendants(false)
    .flatMap((descendant) => descendant.getIcons())
    .map((icon) => ({ icon, location: icon.getIconLocation() }));
}
