import { Coordinate } from "../base/coordinate";
import { endPointerDragOf } from "../base/pointer_drag";
import type { Size } from "../base/size";
import type { PointerLikeEvent } from "../base/touch";
import { bringForward, createSvgElement } from "../base/utils";
import type { BlockDragSurfaceSvg } from "../view/workspace/block_drag_surface";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";

/**
 * A box on the bubble canvas that belongs to a point on a block, its anchor. It keeps its distance from there, so it
 * follows the block. All positions and sizes are in workspace units.
 */
export abstract class AnchoredBubble {
  readonly bubbleGroup_ = createSvgElement("g", {});
  /** From the anchor to the bubble's top left corner; right to left it counts leftwards. */
  relativeLeft_ = 0;
  relativeTop_ = 0;
  width_ = 0;
  height_ = 0;
  /** Whether a change of its size may move it. Not any more once a person has placed or sized it. */
  autoLayout_ = true;
  /** Until then the anchor and the size are only recorded. */
  rendered_ = false;
  private resizeCallback_: (() => void) | null = null;

  constructor(
    readonly workspace_: WorkspaceSvg,
    public anchorXY_: Coordinate,
  ) {}

  abstract setBubbleSize(width: number, height: number): void;
  /** Draws what joins the bubble and its anchor. */
  abstract renderArrow_(): void;
  abstract setColour(hexColour: string): void;
  abstract showContextMenu_(event: PointerLikeEvent): void;

  dispose(): void {
    endPointerDragOf(this);
    this.bubbleGroup_.remove();
  }

  getSvgRoot(): SVGGElement {
    return this.bubbleGroup_;
  }

  getBubbleSize(): Size {
    return { width: this.width_, height: this.height_ };
  }

  /** The callback runs after every change of the size. */
  registerResizeEvent(callback: () => void): void {
    this.resizeCallback_ = callback;
  }

  /** Stores the size; drawing it is the subclass's part. */
  protected keepSize_(width: number, height: number): void {
    this.width_ = width;
    this.height_ = height;
  }

  protected afterResize_(): void {
    if (this.rendered_) {
      this.positionBubble_();
      this.renderArrow_();
    }
    this.resizeCallback_?.();
  }

  bubbleMouseDown_(event: PointerLikeEvent): void {
    this.workspace_.getGesture(event)?.handleBubbleStart(event, this);
  }

  /** Draws the bubble above all others. False when it is there already. */
  promote_(): boolean {
    return bringForward(this.bubbleGroup_);
  }

  /** What joins them stays as it is: both move by the same. */
  setAnchorLocation(xy: Coordinate): void {
    this.anchorXY_ = xy;
    if (this.rendered_) this.positionBubble_();
  }

  positionBubble_(): void {
    const { x, y } = this.getRelativeToSurfaceXY();
    this.translate_(x, y);
  }

  moveTo(x: number, y: number): void {
    this.translate_(x, y);
  }

  private translate_(x: number, y: number): void {
    this.bubbleGroup_.setAttribute("transform", `translate(${x},${y})`);
  }

  moveDuringDrag(dragSurface: BlockDragSurfaceSvg | null, newLoc: Coordinate): void {
    if (dragSurface) dragSurface.translateSurface(newLoc.x, newLoc.y);
    else this.translate_(newLoc.x, newLoc.y);
    this.keepPlace_(newLoc.x, newLoc.y);
    this.renderArrow_();
  }

  protected keepPlace_(x: number, y: number): void {
    const { anchorXY_: anchor, workspace_: workspace } = this;
    this.relativeLeft_ = workspace.RTL ? anchor.x - x : x - anchor.x;
    this.relativeTop_ = y - anchor.y;
  }

  /** Its top left corner, in either writing direction. */
  getRelativeToSurfaceXY(): Coordinate {
    const { anchorXY_: anchor, relativeLeft_: left } = this;
    return new Coordinate(
      this.workspace_.RTL ? anchor.x - left : anchor.x + left,
      anchor.y + this.relativeTop_,
    );
  }

  setAutoLayout(enable: boolean): void {
    this.autoLayout_ = enable;
  }

  /** It goes with what it shows; dropping it on a delete area does nothing. */
  isDeletable(): boolean {
    return false;
  }
}
