import { bindEventWithChecks_ } from "../base/bind_events";
import { Coordinate } from "../base/coordinate";
import { sizes } from "../base/sizes";
import type { PointerLikeEvent } from "../base/touch";
import { createSvgElement, getRelativeXY, isRightButton } from "../base/utils";
import type { BlockSvg } from "../view/block/block_svg";
import type { AnchoredBubble } from "./anchored_bubble";

/** From the block's top edge, where a renderer puts its icons in a row. */
const TOP_MARGIN = 5;

/** A small picture on a block that opens and closes a bubble. */
export abstract class Icon {
  /** Whether a collapsed block hides it. */
  collapseHidden = true;
  /** Side of its square, in workspace units. */
  SIZE = 17;
  /** While it is open. */
  bubble_: AnchoredBubble | null = null;
  /** Its middle on the workspace, which is the anchor of its bubble. */
  iconXY_: Coordinate | null = null;
  iconGroup_: SVGGElement | null = null;
  /** Null once the icon is disposed of, and for a mutator until its block takes it. */
  block_: BlockSvg;

  constructor(block: BlockSvg | null) {
    this.block_ = block as BlockSvg;
  }

  protected abstract drawIcon_(group: SVGGElement): void;
  abstract setVisible(visible: boolean): void;

  createIcon(): void {
    if (this.iconGroup_) return;
    const className = `tessaryIconGroup${this.block_.isInFlyout ? " tessaryIconGroupReadonly" : ""}`;
    this.iconGroup_ = createSvgElement("g", { class: className });
    this.drawIcon_(this.iconGroup_);
    this.block_.getSvgRoot().append(this.iconGroup_);
    bindEventWithChecks_(this.iconGroup_, "mouseup", this, this.iconClick_);
    this.updateEditable();
  }

  dispose(): void {
    this.iconGroup_?.remove();
    this.iconGroup_ = null;
    this.setVisible(false);
    Object.assign(this, { block_: null });
  }

  /** The block can be edited from now on, or no longer. */
  updateEditable(): void {}

  isVisible(): boolean {
    return !!this.bubble_;
  }

  /** The block collapses, or disappears inside one that does. */
  hideWithBlock(): void {
    this.setVisible(false);
  }

  showWithBlock(): void {}

  iconClick_(event: PointerLikeEvent): void {
    // The end of a drag is no click, and neither is a touch that the system took away.
    if (this.block_.workspace.isDragging() || event.type === "touchcancel") return;
    if (!this.block_.isInFlyout && !isRightButton(event)) this.setVisible(!this.isVisible());
  }

  updateColour(): void {
    this.bubble_?.setColour(this.getBubbleColour_());
  }

  protected getBubbleColour_(): string {
    return this.block_.getColour();
  }

  /** For a renderer that puts icons in a row: takes the place at the cursor, and gives the next one. */
  renderIcon(cursorX: number, topMargin = TOP_MARGIN): number {
    if (this.collapseHidden && this.block_.isCollapsed()) {
      this.iconGroup_?.setAttribute("display", "none");
      return cursorX;
    }
    const { RTL } = this.block_;
    const x = RTL ? cursorX - this.SIZE : cursorX;
    this.iconGroup_?.setAttribute("display", "block");
    this.iconGroup_?.setAttribute("transform", `translate(${x},${topMargin})`);
    this.computeIconLocation();
    return RTL ? x - sizes.SEP_SPACE_X : x + this.SIZE + sizes.SEP_SPACE_X;
  }

  setIconLocation(xy: Coordinate): void {
    this.iconXY_ = xy;
    this.bubble_?.setAnchorLocation(xy);
  }

  computeIconLocation(): void {
    if (!this.iconGroup_) return;
    const middle = Coordinate.sum(this.block_.getRelativeToSurfaceXY(), getRelativeXY(this.iconGroup_));
    middle.translate(this.SIZE / 2, this.SIZE / 2);
    if (!Coordinate.equals(middle, this.iconXY_)) this.setIconLocation(middle);
  }

  getIconLocation(): Coordinate {
    // An icon that a standing block was given has not moved with it yet.
    if (!this.iconXY_) this.computeIconLocation();
    return this.iconXY_ ?? new Coordinate();
  }
}
