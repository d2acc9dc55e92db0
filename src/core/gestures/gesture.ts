import { assert } from "../base/assert";
import { type BindData, bindEventWithChecks_, unbindEvent_ } from "../base/bind_events";
import { DRAG_RADIUS, FLYOUT_DRAG_RADIUS } from "../base/constants";
import { Coordinate } from "../base/coordinate";
import { makers } from "../base/makers";
import { endLostPointerDrag } from "../base/pointer_drag";
import { Tessary } from "../base/tessary";
import { clearTouchIdentifier, longStart_, longStop_, type PointerLikeEvent } from "../base/touch";
import { isRightButton, isTargetInput, noEvent } from "../base/utils";
import type { Field } from "../fields/field";
import { isShadowArgumentReporter } from "../model/blocks_utils";
import * as Events from "../model/events";
import { buildBlock } from "../model/new_block";
import * as Xml from "../model/xml";
import type { Flyout } from "../palette/flyout_base";
import { disconnectUiStop } from "../view/block/block_animations";
import type { BlockSvg } from "../view/block/block_svg";
import { hasPaletteMenu } from "../view/menus/block_menu";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";
import { hideChaff } from "../widgets/chaff";
import * as DropDownDiv from "../widgets/drop_down_div";
import * as Tooltip from "../widgets/tooltip";
import * as WidgetDiv from "../widgets/widget_div";
import { BlockDragger } from "./block_dragger";
import { BubbleDragger, type BubbleLike } from "./bubble_dragger";
import { FlyoutDragger } from "./flyout_dragger";
import { WorkspaceDragger } from "./workspace_dragger";

/**
 * One pointer interaction, from the press to the release. On the press's way outwards each thing under the pointer
 * records itself; the outermost one, the workspace or the palette, starts the gesture. From then on it listens on the
 * whole page, tells a click from a drag by the distance travelled, and ends with the release.
 */
export class Gesture {
  /** Client pixels, as all positions here: the distances don't depend on the zoom. */
  private mouseDownXY_ = new Coordinate();
  /** In pixels of the editor. */
  private currentDragDeltaXY_ = new Coordinate();
  private pageZoom_ = 1;

  // What the press began on, from the innermost outwards.
  private startField_: Field | null = null;
  private startBubble_: BubbleLike | null = null;
  private startBlock_: BlockSvg | null = null;
  private flyout_: Flyout | null = null;
  /** Recorded by what starts the gesture; becomes the palette's target once a block has been dragged out. */
  private startWorkspace_!: WorkspaceSvg;

  /** The block that a drag moves. */
  private targetBlock_: BlockSvg | null = null;
  /** A drag moves a copy of the target, which itself stays: so for the arguments of a procedure definition. */
  private shouldDuplicateOnDrag_ = false;

  private readonly creatorWorkspace_: WorkspaceSvg;
  private mostRecentEvent_: PointerLikeEvent;

  private hasStarted_ = false;
  private isEnding_ = false;
  /** Never reset: a pointer that comes back makes no click. */
  private hasExceededDragRadius_ = false;
  private calledUpdateIsDragging_ = false;
  private isEditing_ = false;

  // At most one of them is set.
  private isDraggingBubble_ = false;
  private isDraggingBlock_ = false;
  private isDraggingWorkspace_ = false;
  private bubbleDragger_: BubbleDragger | null = null;
  private blockDragger_: BlockDragger | null = null;
  private workspaceDragger_: WorkspaceDragger | null = null;

  private onMoveWrapper_: BindData = [];
  private onUpWrapper_: BindData = [];

  constructor(e: PointerLikeEvent, creatorWorkspace: WorkspaceSvg) {
    this.mostRecentEvent_ = e;
    this.creatorWorkspace_ = creatorWorkspace;
  }

  dispose(): void {
    clearTouchIdentifier();
    Tooltip.unblock();
    this.creatorWorkspace_.clearGesture();
    unbindEvent_(this.onMoveWrapper_);
    unbindEvent_(this.onUpWrapper_);
    document.removeEventListener("touchstart", this.giveWay_, true);

    this.startField_ = null;
    this.startBlock_ = null;
    this.targetBlock_ = null;
    this.flyout_ = null;
    this.workspaceDragger_ = null;
    this.bubbleDragger_ = null;
    try {
      this.blockDragger_?.dispose();
    } finally {
      this.blockDragger_ = null;
      this.endEdit_();
    }
  }

  /** From here to the end of the gesture all changes are one undo step, and don't each measure the workspace. */
  private beginEdit_(): void {
    this.isEditing_ = true;
    if (!Events.getGroup()) Events.setGroup(true);
    this.startWorkspace_.setResizesEnabled(false);
  }

  private endEdit_(): void {
    if (!this.isEditing_) return;
    this.isEditing_ = false;
    Events.setGroup(false);
    this.startWorkspace_.setResizesEnabled(true);
  }

  isDragging(): boolean {
    return this.isDraggingWorkspace_ || this.isDraggingBlock_ || this.isDraggingBubble_;
  }

  hasStarted(): boolean {
    return this.hasStarted_;
  }

  // The press: each thing under the pointer records itself.

  setStartField(field: Field): void {
    this.assertNotStarted_("setStartField");
    this.startField_ ??= field;
  }

  handleBlockStart(e: PointerLikeEvent, block: BlockSvg): void {
    this.assertNotStarted_("handleBlockStart");
    this.setStartBlock(block);
    this.mostRecentEvent_ = e;
  }

  handleBubbleStart(e: PointerLikeEvent, bubble: BubbleLike): void {
    this.assertNotStarted_("handleBubbleStart");
    this.setStartBubble(bubble);
    this.mostRecentEvent_ = e;
  }

  handleFlyoutStart(e: PointerLikeEvent, flyout: Flyout): void {
    this.assertNotStarted_("handleFlyoutStart");
    this.flyout_ ??= flyout;
    this.handleWsStart(e, flyout.getWorkspace());
  }

  handleWsStart(e: PointerLikeEvent, workspace: WorkspaceSvg): void {
    this.assertNotStarted_("handleWsStart");
    this.startWorkspace_ ??= workspace;
    this.mostRecentEvent_ = e;
    this.doStart(e);
  }

  setStartBubble(bubble: BubbleLike): void {
    this.startBubble_ ??= bubble;
  }

  /** The first block pressed is the innermost one. */
  setStartBlock(block: BlockSvg): void {
    if (this.startBlock_ || this.startBubble_) return;
    this.startBlock_ = block;
    this.shouldDuplicateOnDrag_ = isShadowArgumentReporter(block);
    // Only whole stacks leave a palette.
    this.setTargetBlock_(block.isInFlyout ? block.getRootBlock() : block);
  }

  private setTargetBlock_(block: BlockSvg): void {
    const parent = block.isShadow() && !this.shouldDuplicateOnDrag_ ? block.getParent() : null;
    if (parent) this.setTargetBlock_(parent);
    else this.targetBlock_ = block;
  }

  private assertNotStarted_(operation: string): void {
    assert(
      !this.hasStarted_,
      "Tried to call gesture.%s, but the gesture had already been started.",
      operation,
    );
  }

  doStart(e: PointerLikeEvent): void {
    if (isTargetInput(e)) {
      this.cancel();
      return;
    }
    this.hasStarted_ = true;
    endLostPointerDrag(e);
    disconnectUiStop();
    (this.flyout_?.targetWorkspace_ ?? this.startWorkspace_).updateScreenCalculationsIfScrolled();
    if (this.startWorkspace_.isMutator) this.startWorkspace_.resize();
    this.startWorkspace_.markFocused();
    this.mostRecentEvent_ = e;

    hideChaff(!!this.flyout_);
    Tooltip.block();
    this.targetBlock_?.select();

    if (isRightButton(e)) {
      this.handleRightClick(e);
      return;
    }
    if (e.type.toLowerCase() === "touchstart" && this.hasLongPressMenu_()) longStart_(e, this);
    this.mouseDownXY_ = new Coordinate(e.clientX, e.clientY);
    this.pageZoom_ = this.startWorkspace_.getPageZoom();
    this.currentDragDeltaXY_ = new Coordinate();
    this.bindMouseEvents(e);
  }

  /** A child rests on a block of the palette, looks, then pulls: only a menu that has something to show ends that. */
  private hasLongPressMenu_(): boolean {
    return !this.flyout_ || (!!this.targetBlock_ && hasPaletteMenu(this.targetBlock_));
  }

  bindMouseEvents(e: PointerLikeEvent): void {
    this.onMoveWrapper_ = bindEventWithChecks_(document, "mousemove", this, this.handleMove);
    this.onUpWrapper_ = bindEventWithChecks_(document, "mouseup", this, this.handleUp);
    // On the way down: what the other finger presses hears of it only once this one is given up.
    document.addEventListener("touchstart", this.giveWay_, true);
    noEvent(e);
  }

  /**
   * A thumb that holds the tablet leaves the editor to the other hand. But as long as it is still, it may be a finger that
   * waits for the canvas's menu, and what comes down beside it a palm.
   */
  private readonly giveWay_ = ({ target }: Event): void => {
    // A host page may send touches of its own to the document.
    const takesBlock = target instanceof Element && target.closest(".tessaryDraggable, .tessaryFlyout");
    if ((takesBlock || this.hasExceededDragRadius_) && !this.canMove_()) this.cancel();
  };

  /** Whether something moves with the pointer, or still may; a palette only counts once it scrolls. */
  private canMove_(): boolean {
    if (this.hasExceededDragRadius_) return this.isDragging();
    return !!this.targetBlock_ || !!this.startBubble_ || this.startWorkspace_.isDraggable();
  }

  /** Starts a block drag without any travel; the block then follows the pointer, also with no button held. */
  forceStartBlockDrag(fakeEvent: PointerLikeEvent, block: BlockSvg): void {
    this.handleBlockStart(fakeEvent, block);
    this.handleWsStart(fakeEvent, block.workspace);
    this.isDraggingBlock_ = true;
    this.hasExceededDragRadius_ = true;
    this.startDraggingBlock_();
  }

  // The way: click or drag, and a drag of what.

  handleMove(e: PointerLikeEvent): void {
    this.updateFromEvent_(e);
    const delta = this.currentDragDeltaXY_;
    this.workspaceDragger_?.drag(delta);
    this.bubbleDragger_?.dragBubble(e, delta);
    const isOutside = this.blockDragger_?.dragBlock(e, delta);
    // Outside the editor the rest of the page may take part in the drag.
    if (!isOutside) noEvent(e);
  }

  private updateFromEvent_(e: PointerLikeEvent): void {
    if (this.updateDragDelta_(e)) {
      longStop_();
      this.beginDrag_();
    }
    this.mostRecentEvent_ = e;
  }

  /** Returns whether the pointer has left the drag radius just now, which happens once. */
  private updateDragDelta_({ clientX, clientY, changedTouches }: PointerLikeEvent): boolean {
    const way = Coordinate.difference(new Coordinate(clientX, clientY), this.mouseDownXY_);
    this.currentDragDeltaXY_ = way.scale(1 / this.pageZoom_);
    if (this.hasExceededDragRadius_) return false;
    const radius = this.flyout_ || changedTouches ? FLYOUT_DRAG_RADIUS : DRAG_RADIUS;
    const { x, y } = this.currentDragDeltaXY_;
    this.hasExceededDragRadius_ = Math.hypot(x, y) > radius;
    return this.hasExceededDragRadius_;
  }

  /** A drag that can't begin ends the gesture, and with it the undo step. */
  private beginDrag_(): void {
    try {
      // What the last drop left to do would be left out: nothing moves of itself during a drag.
      Events.finishActions();
      // That may have deleted the block.
      if (!this.isEnding_) this.updateIsDragging_();
    } catch (failure) {
      if (!this.isEnding_) this.cancel();
      throw failure;
    }
  }

  private updateIsDragging_(): void {
    assert(!this.calledUpdateIsDragging_, "updateIsDragging_ should only be called once per gesture.");
    this.calledUpdateIsDragging_ = true;
    if (this.startBubble_) this.startDraggingBubble_(this.startBubble_);
    else if (!this.updateIsDraggingBlock_()) this.updateIsDraggingWorkspace_();
  }

  private updateIsDraggingBlock_(): boolean {
    if (!this.targetBlock_) return false;
    this.isDraggingBlock_ = this.flyout_
      ? this.updateIsDraggingFromFlyout_(this.flyout_, this.targetBlock_)
      : this.targetBlock_.isMovable() || this.shouldDuplicateOnDrag_;
    if (this.isDraggingBlock_) this.startDraggingBlock_();
    return this.isDraggingBlock_;
  }

  /** Takes a new block out of the palette, unless the drag scrolls the palette. */
  private updateIsDraggingFromFlyout_(flyout: Flyout, paletteBlock: BlockSvg): boolean {
    // The page may have filled the palette anew since the press.
    if (paletteBlock.disabled || !paletteBlock.workspace) return false;
    if (flyout.isScrollable() && !flyout.isDragTowardWorkspace(this.currentDragDeltaXY_)) return false;
    this.startBlock_ = null;
    this.targetBlock_ = this.createBlock_(flyout, paletteBlock);
    this.targetBlock_.select();
    return true;
  }

  /** From here on the gesture is one of the workspace that gets the block. */
  private createBlock_(flyout: Flyout, paletteBlock: BlockSvg): BlockSvg {
    this.startWorkspace_ = flyout.targetWorkspace_;
    this.beginEdit_();
    return flyout.createBlock(paletteBlock);
  }

  private updateIsDraggingWorkspace_(): void {
    const isMovable = this.flyout_ ? this.flyout_.isScrollable() : this.startWorkspace_.isDraggable();
    if (!isMovable) return;
    this.isDraggingWorkspace_ = true;
    this.workspaceDragger_ = this.flyout_
      ? new FlyoutDragger(this.flyout_)
      : new WorkspaceDragger(this.startWorkspace_);
    this.workspaceDragger_.startDrag();
  }

  private startDraggingBubble_(bubble: BubbleLike): void {
    this.isDraggingBubble_ = true;
    this.beginEdit_();
    this.bubbleDragger_ = new BubbleDragger(bubble, this.startWorkspace_);
    this.bubbleDragger_.startBubbleDrag();
    this.bubbleDragger_.dragBubble(this.mostRecentEvent_, this.currentDragDeltaXY_);
  }

  private startDraggingBlock_(): void {
    if (!this.targetBlock_) return;
    this.beginEdit_();
    if (this.shouldDuplicateOnDrag_) this.targetBlock_ = this.duplicateOnDrag_(this.targetBlock_);
    this.blockDragger_ = new BlockDragger(this.targetBlock_, this.startWorkspace_);
    this.blockDragger_.startBlockDrag(this.currentDragDeltaXY_);
    this.blockDragger_.dragBlock(this.mostRecentEvent_, this.currentDragDeltaXY_);
  }

  /** Returns a free-standing copy that lies on the block, or the block itself where that fails. */
  private duplicateOnDrag_(block: BlockSvg): BlockSvg {
    let copy: BlockSvg;
    try {
      const workspace = this.startWorkspace_;
      copy = buildBlock(workspace, () => copyInPlace(block, workspace));
    } catch (error) {
      console.error("Something went wrong while duplicating a block.", error);
      return block;
    }
    copy.select();
    return copy;
  }

  // The end: a release, a cancellation or a context menu.

  handleUp(e: PointerLikeEvent): void {
    if (this.isEnding_) return;
    try {
      this.updateFromEvent_(e);
    } finally {
      this.end_(() => {
        if (!this.endDrag_(e) && !this.hasExceededDragRadius_) this.doClick_();
        noEvent(e);
      });
    }
  }

  /** Ends the gesture where the pointer last was: a drag as if it had been released there, and without a click. */
  cancel(): void {
    if (this.isEnding_) {
      // So at each drop on a delete area: a selected block that is disposed of cancels the gesture.
      console.log("Trying to cancel a gesture recursively.");
      return;
    }
    this.end_(() => this.endDrag_(this.mostRecentEvent_));
  }

  /** Whatever fails on the way: a gesture that stayed would leave the editor deaf to every later press. */
  private end_(lastSteps: () => void): void {
    this.isEnding_ = true;
    longStop_();
    try {
      lastSteps();
    } finally {
      this.dispose();
    }
  }

  /** Returns whether there was a drag to end. */
  private endDrag_(e: PointerLikeEvent): boolean {
    // A screen that goes dark ends the drag as well. That may take a new block back, but throw nobody's work away.
    const mayDelete = !!this.flyout_ || /(up|end)$/.test(e.type);
    this.bubbleDragger_?.endBubbleDrag(e, this.currentDragDeltaXY_, mayDelete);
    this.blockDragger_?.endBlockDrag(e, this.currentDragDeltaXY_, mayDelete);
    this.workspaceDragger_?.endDrag(this.currentDragDeltaXY_);
    return this.isDragging();
  }

  /** Shows the context menu of what was pressed. */
  handleRightClick(e: PointerLikeEvent): void {
    try {
      if (this.targetBlock_) {
        this.bringBlockToFront_();
        hideChaff(!!this.flyout_);
        this.targetBlock_.showContextMenu_(e);
      } else if (this.startBubble_) {
        this.startBubble_.showContextMenu_(e);
      } else if (!this.flyout_) {
        hideChaff();
        this.startWorkspace_.showContextMenu_(e);
      }
      noEvent(e);
    } finally {
      this.dispose();
    }
  }

  private doClick_(): void {
    if (this.startBubble_) this.doBubbleClick_(this.startBubble_);
    else if (this.startField_?.isCurrentlyEditable()) this.doFieldClick_(this.startField_);
    else if (this.startBlock_) this.doBlockClick_(this.startBlock_);
    else if (!this.startField_) this.doWorkspaceClick_();
  }

  private doBubbleClick_(bubble: BubbleLike): void {
    bubble.setFocus?.();
    bubble.select?.();
  }

  private doFieldClick_(field: Field): void {
    field.showEditor_?.();
    this.bringBlockToFront_();
  }

  private doBlockClick_(block: BlockSvg): void {
    if (this.flyout_?.autoClose) {
      this.createBlockByClick_(this.flyout_);
    } else if (!WidgetDiv.isVisible() && !DropDownDiv.isVisible()) {
      Events.fire(new Events.Ui(block, "click", undefined, undefined));
      Events.fire(new Events.Ui(block.getRootBlock(), "stackclick", undefined, undefined));
    }
    this.bringBlockToFront_();
  }

  private createBlockByClick_(flyout: Flyout): void {
    if (!this.targetBlock_ || this.targetBlock_.disabled) return;
    this.createBlock_(flyout, this.targetBlock_).scheduleSnapAndBump();
  }

  private doWorkspaceClick_(): void {
    Tessary.selected?.unselect();
  }

  private bringBlockToFront_(): void {
    if (!this.flyout_) this.targetBlock_?.bringToFront();
  }
}

function copyInPlace(block: BlockSvg, workspace: WorkspaceSvg): BlockSvg {
  const copy = Xml.domToBlock(Xml.blockToDom(block), workspace) as BlockSvg;
  const { x, y } = block.getRelativeToSurfaceXY();
  copy.moveBy(x, y);
  copy.setShadow(false);
  return copy;
}

makers.gesture = (event, workspace) => new Gesture(event, workspace);
