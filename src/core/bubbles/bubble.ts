import { bindEventWithChecks_ } from "../base/bind_events";
import type { Coordinate } from "../base/coordinate";
import { sizes } from "../base/sizes";
import type { PointerLikeEvent } from "../base/touch";
import { createSvgElement, toRadians } from "../base/utils";
import { Scrollbar } from "../view/workspace/scrollbar";
import { getFreeView } from "../view/workspace/workspace_metrics";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";
import { AnchoredBubble } from "./anchored_bubble";
import { createResizeHandle, startResize } from "./pointer_resize";

/** Least room for the content. */
const MIN_CONTENT_WIDTH = 45;
const MIN_CONTENT_HEIGHT = 20;

/** A speech bubble with a curved arrow to its anchor. */
export class Bubble extends AnchoredBubble {
  /** Where the owner puts the content, and the radius of the corners. */
  static readonly BORDER_WIDTH = 6;
  /** The higher, the thinner the arrow. */
  static readonly ARROW_THICKNESS = 5;
  /** Degrees. */
  static readonly ARROW_ANGLE = 20;
  /** The higher, the smoother the arrow. */
  static readonly ARROW_BEND = 4;
  /** Between the arrow's tip and the anchor. */
  static readonly ANCHOR_RADIUS = 8;

  private readonly arrow_radians_: number;
  private readonly bubbleArrow_: SVGPathElement;
  private readonly bubbleBack_: SVGRectElement;
  private readonly resizeGroup_: SVGGElement | null;

  /**
   * The bubble finds its place with the first `setBubbleSize` of its owner.
   * @param shape What the bubble must not cover when there is no room above the anchor.
   * @param bubbleWidth With both sizes it can be resized; else it is as large as its content.
   */
  constructor(
    workspace: WorkspaceSvg,
    content: SVGGraphicsElement,
    private readonly shape_: SVGGraphicsElement,
    anchorXY: Coordinate,
    bubbleWidth?: number | null,
    bubbleHeight?: number | null,
  ) {
    super(workspace, anchorXY);
    this.arrow_radians_ = toRadians(workspace.RTL ? -Bubble.ARROW_ANGLE : Bubble.ARROW_ANGLE);

    const group = this.bubbleGroup_;
    const emboss = createSvgElement("g", {}, group);
    this.bubbleArrow_ = createSvgElement("path", {}, emboss);
    const corner = { rx: Bubble.BORDER_WIDTH, ry: Bubble.BORDER_WIDTH };
    this.bubbleBack_ = createSvgElement("rect", { class: "tessaryDraggable", x: 0, y: 0, ...corner }, emboss);
    const hasSize = !!bubbleWidth && !!bubbleHeight;
    this.resizeGroup_ = hasSize ? createGripper(workspace.RTL) : null;
    if (this.resizeGroup_) group.append(this.resizeGroup_);
    group.append(content);
    workspace.getBubbleCanvas().append(group);

    if (hasSize) this.setBubbleSize(bubbleWidth, bubbleHeight);
    else {
      const { width, height } = content.getBBox();
      this.setBubbleSize(width + 2 * Bubble.BORDER_WIDTH, height + 2 * Bubble.BORDER_WIDTH);
    }
    this.positionBubble_();
    this.renderArrow_();
    this.rendered_ = true;
    if (workspace.options.readOnly) {
      // It can't be dragged off the bubble that it covers.
      bindEventWithChecks_(this.bubbleBack_, "mousedown", this, this.promote_);
      return;
    }
    bindEventWithChecks_(this.bubbleBack_, "mousedown", this, this.bubbleMouseDown_);
    if (this.resizeGroup_) {
      bindEventWithChecks_(this.resizeGroup_, "mousedown", this, this.resizeMouseDown_);
    }
  }

  /** Lets outside tools find the block of the bubble. */
  setSvgId(id: string): void {
    this.bubbleGroup_.dataset.blockId = id;
  }

  showContextMenu_(): void {}

  resizeMouseDown_(event: PointerLikeEvent): void {
    this.promote_();
    startResize(event, {
      owner: this,
      workspace: this.workspace_,
      size: this.getBubbleSize(),
      resizeTo: (width, height) => {
        this.setAutoLayout(false);
        this.setBubbleSize(width, height);
      },
    });
  }

  override setBubbleSize(width: number, height: number): void {
    const border = 2 * Bubble.BORDER_WIDTH;
    this.keepSize_(
      Math.max(width, border + MIN_CONTENT_WIDTH),
      Math.max(height, border + MIN_CONTENT_HEIGHT),
    );
    this.bubbleBack_.setAttribute("width", String(this.width_));
    this.bubbleBack_.setAttribute("height", String(this.height_));
    const top = this.height_ - border;
    const place = this.workspace_.RTL
      ? `translate(${border},${top}) scale(-1 1)`
      : `translate(${this.width_ - border},${top})`;
    this.resizeGroup_?.setAttribute("transform", place);
    if (this.rendered_ && this.autoLayout_) this.layoutBubble_();
    this.afterResize_();
  }

  /** Places the bubble above its anchor, or below the block when there is no room, and inside the view's sides. */
  layoutBubble_(): void {
    const { workspace_: workspace, anchorXY_: anchor, width_: width, height_: height } = this;
    const view = getFreeView(workspace);
    if (!view) return;
    const thickness = Scrollbar.scrollbarThickness;
    // Without the edges of a view, as in a mutator, none of the tests holds.
    const viewLeft = view.left / workspace.scale;
    const viewRight = view.right / workspace.scale;
    let left = anchor.x - (workspace.RTL ? 3 : 1) * (width / 4);
    if (workspace.RTL) {
      if (left + width > viewRight) left = viewRight - width;
      else if (left < viewLeft + sizes.SEP_SPACE_X + thickness) left = viewLeft + thickness;
    } else if (left < viewLeft) left = viewLeft;
    else if (left + width + sizes.SEP_SPACE_X + thickness > viewRight) left = viewRight - width - thickness;

    let top = anchor.y - height - sizes.MIN_BLOCK_Y;
    if (top < view.top / workspace.scale) top = anchor.y + this.shape_.getBBox().height;
    this.keepPlace_(left, top);
  }

  override renderArrow_(): void {
    this.bubbleArrow_.setAttribute("d", this.arrowPath_());
  }

  /** From the bubble's middle, which its background covers, in a bend to a tip just short of the anchor. */
  private arrowPath_(): string {
    const { width_: width, height_: height } = this;
    const middleX = width / 2;
    const middleY = height / 2;
    const corner = this.getRelativeToSurfaceXY();
    const run = this.anchorXY_.x - corner.x - middleX;
    const rise = this.anchorXY_.y - corner.y - middleY;
    const distance = Math.hypot(run, rise);
    if (!distance) return `M ${middleX},${middleY} z`;

    const halfBase = Math.min((width + height) / Bubble.ARROW_THICKNESS, width, height) / 4;
    const baseX = (-rise / distance) * halfBase;
    const baseY = (run / distance) * halfBase;
    const reach = 1 - Bubble.ANCHOR_RADIUS / distance;
    const tip = `${middleX + reach * run},${middleY + reach * rise}`;
    const cos = Math.cos(this.arrow_radians_) / Bubble.ARROW_BEND;
    const sin = Math.sin(this.arrow_radians_) / Bubble.ARROW_BEND;
    const swirlX = run * cos - rise * sin;
    const swirlY = rise * cos + run * sin;
    const [startX, startY] = [middleX + baseX, middleY + baseY];
    const [endX, endY] = [middleX - baseX, middleY - baseY];
    return [
      `M${startX},${startY}`,
      `C${startX + swirlX},${startY + swirlY} ${tip} ${tip}`,
      `C${tip} ${endX + swirlX},${endY + swirlY} ${endX},${endY}`,
      "z",
    ].join(" ");
  }

  override setColour(hexColour: string): void {
    this.bubbleBack_.setAttribute("fill", hexColour);
    this.bubbleArrow_.setAttribute("fill", hexColour);
  }
}

function createGripper(rtl: boolean): SVGGElement {
  const size = 2 * Bubble.BORDER_WIDTH;
  const corner = `0,${size} ${size},${size} ${size},0`;
  return createResizeHandle(rtl ? "tessaryResizeSW" : "tessaryResizeSE", size, corner);
}
