import { type BindData, bindEventWithChecks_, unbindEvent_ } from "../../base/bind_events";
import { Coordinate } from "../../base/coordinate";
import { endLostPointerDrag, endPointerDragOf, startPointerDrag } from "../../base/pointer_drag";
import { clearTouchIdentifier, type PointerLikeEvent, TOUCH_MAP } from "../../base/touch";
import {
  createSvgElement,
  insertAfter,
  isRightButton,
  noEvent,
  setAttributes,
  setCssTransform,
  windowBox,
} from "../../base/utils";
import { closePopups, hideChaff } from "../../widgets/chaff";
import type { Metrics } from "./workspace_metrics";
import type { WorkspaceSvg } from "./workspace_svg";

const METRICS_OF_THE_VIEW = [
  "viewWidth",
  "viewHeight",
  "absoluteTop",
  "absoluteLeft",
  "coveredLeft",
  "coveredTop",
  "coveredRight",
  "coveredBottom",
] as const;

const METRICS_OF_A_BAR = [
  ...METRICS_OF_THE_VIEW,
  "viewLeft",
  "viewTop",
  "contentWidth",
  "contentHeight",
  "contentLeft",
  "contentTop",
] as const;

/** How much of its own length the handle jumps at a press beside it. */
const PAGE = 0.95;
/** Room between the handle and the bar's edges, on each side. */
const HANDLE_INSET = 2.5;

/** The horizontal and the vertical scrollbar of the main workspace, and the square where they meet. */
export class ScrollbarPair {
  readonly hScroll: Scrollbar;
  readonly vScroll: Scrollbar;
  private readonly corner_: SVGRectElement;
  private oldHostMetrics_: Metrics | null = null;

  constructor(private readonly workspace_: WorkspaceSvg) {
    this.hScroll = new Scrollbar(workspace_, true, true, "tessaryMainWorkspaceScrollbar");
    this.vScroll = new Scrollbar(workspace_, false, true, "tessaryMainWorkspaceScrollbar");
    const size = Scrollbar.scrollbarThickness;
    const attributes = { height: size, width: size, class: "tessaryScrollbarBackground" };
    this.corner_ = createSvgElement("rect", attributes);
    insertAfter(this.corner_, workspace_.getBubbleCanvas());
  }

  resize(): void {
    const metrics = this.workspace_.getMetrics();
    // A hidden editor has no view yet, and would lose its place in it.
    if (!metrics || metrics.viewWidth <= 0 || metrics.viewHeight <= 0) return;
    const old = this.oldHostMetrics_;
    const differs = (...keys: (keyof Metrics)[]) => keys.some((key) => metrics[key] !== old?.[key]);

    const isViewNew = differs(...METRICS_OF_THE_VIEW);
    if (isViewNew || differs("contentWidth", "viewLeft", "contentLeft")) this.hScroll.resize(metrics);
    if (isViewNew || differs("contentHeight", "viewTop", "contentTop")) this.vScroll.resize(metrics);
    if (isViewNew) setAttributes(this.corner_, { x: this.vScroll.position_.x, y: this.hScroll.position_.y });
    this.oldHostMetrics_ = metrics;
  }

  /** Scrolls to these distances from the content's corner, in pixels: both axes in one step. */
  set(x: number, y: number): void {
    const { hScroll, vScroll } = this;
    const handleX = x * hScroll.ratio_;
    const handleY = y * vScroll.ratio_;
    this.workspace_.setMetrics({
      x: getRatio(handleX, hScroll.scrollViewSize_),
      y: getRatio(handleY, vScroll.scrollViewSize_),
    });
    hScroll.setHandlePosition(handleX);
    vScroll.setHandlePosition(handleY);
  }

  setContainerVisible(visible: boolean): void {
    this.hScroll.setContainerVisible(visible);
    this.vScroll.setContainerVisible(visible);
  }

  dispose(): void {
    this.corner_.remove();
    this.oldHostMetrics_ = null;
    this.hScroll.dispose();
    this.vScroll.dispose();
  }
}

/** The place of a handle on its track; 0 where there is no track. */
function getRatio(handlePosition: number, trackLength: number): number {
  return handlePosition / trackLength || 0;
}

/** One bar. Shows which part of a workspace's content is in view, and scrolls through the workspace's `setMetrics`. */
export class Scrollbar {
  /** Pixels; wider for fingers. */
  static readonly scrollbarThickness = TOUCH_MAP.mousedown ? 14 : 11;

  /** The bar's corner, from `origin_`. */
  position_ = new Coordinate();
  /** Length of the track. */
  scrollViewSize_ = 0;
  /** Track length for each pixel of content. */
  ratio_ = 0;
  private origin_ = new Coordinate();
  private originHasChanged_ = true;
  private oldHostMetrics_: Metrics | null = null;
  private handleLength_ = 0;
  private handlePosition_ = 0;
  private isVisible_ = true;
  private containerVisible_ = true;

  private readonly outerSvg_: SVGSVGElement;
  private readonly svgBackground_: SVGRectElement;
  private readonly svgHandle_: SVGRectElement;
  private readonly bindings_: BindData[];
  private readonly lengthAttribute_: "width" | "height";
  private readonly positionAttribute_: "x" | "y";

  constructor(
    private readonly workspace_: WorkspaceSvg,
    private readonly horizontal_: boolean,
    private readonly pair_ = false,
    className = "",
  ) {
    this.lengthAttribute_ = horizontal_ ? "width" : "height";
    this.positionAttribute_ = horizontal_ ? "x" : "y";
    const thickness = Scrollbar.scrollbarThickness;
    const across = horizontal_ ? "height" : "width";
    const direction = horizontal_ ? "tessaryScrollbarHorizontal" : "tessaryScrollbarVertical";
    const radius = Math.floor((thickness - 2 * HANDLE_INSET) / 2);

    this.outerSvg_ = createSvgElement("svg", {
      class: className ? `${direction} ${className}` : direction,
      [across]: thickness,
    });
    const group = createSvgElement("g", {}, this.outerSvg_);
    const track = { class: "tessaryScrollbarBackground", [across]: thickness };
    this.svgBackground_ = createSvgElement("rect", track, group);
    const handle = {
      class: "tessaryScrollbarHandle",
      rx: radius,
      ry: radius,
      [across]: thickness - 2 * HANDLE_INSET,
      [horizontal_ ? "y" : "x"]: HANDLE_INSET,
    };
    this.svgHandle_ = createSvgElement("rect", handle, group);
    workspace_.getParentSvg()?.after(this.outerSvg_);
    this.bindings_ = [
      bindEventWithChecks_(this.svgBackground_, "mousedown", this, this.onMouseDownBar_),
      bindEventWithChecks_(this.svgHandle_, "mousedown", this, this.onMouseDownHandle_),
    ];
  }

  /** Fits the bar to these metrics, or to the workspace's own. */
  resize(hostMetrics?: Metrics): void {
    const metrics = hostMetrics ?? this.workspace_.getMetrics();
    if (!metrics) return;
    if (!this.originHasChanged_ && Scrollbar.metricsAreEquivalent_(metrics, this.oldHostMetrics_)) return;
    this.originHasChanged_ = false;
    this.oldHostMetrics_ = metrics;
    if (this.horizontal_) this.resizeViewHorizontal(metrics);
    else this.resizeViewVertical(metrics);
    // Content that shrank may have left the view beyond its edge.
    this.onScroll_();
  }

  static metricsAreEquivalent_(first: Metrics | null, second: Metrics | null): boolean {
    return !!first && !!second && METRICS_OF_A_BAR.every((key) => first[key] === second[key]);
  }

  // Both bars stand beside a palette: under it nobody could take hold of them.

  resizeViewHorizontal(metrics: Metrics): void {
    const { viewWidth, viewHeight, absoluteLeft, absoluteTop } = metrics;
    const { coveredLeft = 0, coveredRight = 0, coveredBottom = 0 } = metrics;
    const corner = this.pair_ ? Scrollbar.scrollbarThickness : 0;
    this.setScrollViewSize_(Math.max(0, viewWidth - coveredLeft - coveredRight - 1 - corner));
    const x = absoluteLeft + coveredLeft + 0.5 + (this.workspace_.RTL ? corner : 0);
    const bottom = absoluteTop + viewHeight - coveredBottom;
    this.setPosition_(x, bottom - Scrollbar.scrollbarThickness - 0.5);
    this.resizeContentHorizontal(metrics);
  }

  resizeContentHorizontal(metrics: Metrics): void {
    this.resizeContent(metrics.viewWidth, metrics.viewLeft - metrics.contentLeft, metrics.contentWidth);
  }

  resizeViewVertical(metrics: Metrics): void {
    const { viewWidth, viewHeight, absoluteLeft, absoluteTop } = metrics;
    const { coveredLeft = 0, coveredTop = 0, coveredRight = 0, coveredBottom = 0 } = metrics;
    const corner = this.pair_ ? Scrollbar.scrollbarThickness : 0;
    this.setScrollViewSize_(Math.max(0, viewHeight - coveredTop - coveredBottom - 1 - corner));
    const rightEnd = viewWidth - coveredRight - Scrollbar.scrollbarThickness - 1;
    const x = absoluteLeft + (this.workspace_.RTL ? coveredLeft : rightEnd);
    this.setPosition_(x + 0.5, absoluteTop + coveredTop + 0.5);
    this.resizeContentVertical(metrics);
  }

  resizeContentVertical(metrics: Metrics): void {
    this.resizeContent(metrics.viewHeight, metrics.viewTop - metrics.contentTop, metrics.contentHeight);
  }

  private resizeContent(viewLength: number, viewStart: number, contentLength: number): void {
    if (!this.pair_) this.setVisible(this.scrollViewSize_ < contentLength);
    this.ratio_ = contentLength ? this.scrollViewSize_ / contentLength : 0;
    this.setHandleLength_(Math.max(0, viewLength * this.ratio_));
    this.setHandlePosition(this.constrainHandle_(viewStart * this.ratio_));
  }

  /** Scrolls to this distance from the content's start, in pixels; infinity is the end. */
  set(value: number): void {
    this.setHandlePosition(this.constrainHandle_(value * this.ratio_));
    this.onScroll_();
  }

  /** The point, in the editor's container, that the bar's place is measured from. It moves at its next `resize`. */
  setOrigin(x: number, y: number): void {
    if (x === this.origin_.x && y === this.origin_.y) return;
    this.origin_ = new Coordinate(x, y);
    this.originHasChanged_ = true;
  }

  isVisible(): boolean {
    return this.isVisible_;
  }

  setVisible(visible: boolean): void {
    if (this.pair_) throw "Unable to toggle visibility of paired scrollbars.";
    if (visible === this.isVisible_) return;
    this.isVisible_ = visible;
    this.updateDisplay_();
  }

  /** Whether what the bar belongs to is shown at all. */
  setContainerVisible(visible: boolean): void {
    if (visible === this.containerVisible_) return;
    this.containerVisible_ = visible;
    this.updateDisplay_();
  }

  private updateDisplay_(): void {
    this.outerSvg_.setAttribute("display", this.containerVisible_ && this.isVisible_ ? "block" : "none");
  }

  setHandlePosition(offset: number): void {
    this.handlePosition_ = offset;
    this.svgHandle_.setAttribute(this.positionAttribute_, String(offset));
  }

  private setHandleLength_(length: number): void {
    this.handleLength_ = length;
    this.svgHandle_.setAttribute(this.lengthAttribute_, String(length));
  }

  private setScrollViewSize_(length: number): void {
    this.scrollViewSize_ = length;
    this.outerSvg_.setAttribute(this.lengthAttribute_, String(length));
    this.svgBackground_.setAttribute(this.lengthAttribute_, String(length));
  }

  private setPosition_(x: number, y: number): void {
    this.position_ = new Coordinate(x, y);
    setCssTransform(this.outerSvg_, `translate(${x + this.origin_.x}px,${y + this.origin_.y}px)`);
  }

  private constrainHandle_(value: number): number {
    const end = this.scrollViewSize_ - this.handleLength_;
    return value > 0 && end > 0 ? Math.min(value, end) : 0;
  }

  private onScroll_(): void {
    this.workspace_.setMetrics({
      [this.positionAttribute_]: getRatio(this.handlePosition_, this.scrollViewSize_),
    });
  }

  /** A press beside the handle moves the view by a page. */
  private onMouseDownBar_(event: PointerLikeEvent): void {
    this.endOtherDrags_(event);
    // It ends with the press: nothing is dragged that would forget the pointer later.
    clearTouchIdentifier();
    if (isRightButton(event)) {
      event.stopPropagation();
      return;
    }
    const pointer = this.pointerAlongBar(event);
    const { left, top, right, bottom } = windowBox(this.svgHandle_);
    let offset = this.handlePosition_;
    if (pointer <= (this.horizontal_ ? left : top)) offset -= PAGE * this.handleLength_;
    else if (pointer >= (this.horizontal_ ? right : bottom)) offset += PAGE * this.handleLength_;
    closePopups();
    this.setHandlePosition(this.constrainHandle_(offset));
    this.onScroll_();
    noEvent(event);
  }

  private onMouseDownHandle_(event: PointerLikeEvent): void {
    this.endOtherDrags_(event);
    if (isRightButton(event)) {
      clearTouchIdentifier();
      event.stopPropagation();
      return;
    }
    const startHandle = this.handlePosition_;
    const startPointer = this.pointerAlongBar(event);
    this.workspace_.setupDragSurface();
    const move = (moveEvent: PointerLikeEvent) => {
      const way = (this.pointerAlongBar(moveEvent) - startPointer) / this.workspace_.getPageZoom();
      this.setHandlePosition(this.constrainHandle_(startHandle + way));
      this.onScroll_();
    };
    const onEnd = () => {
      hideChaff(true);
      this.workspace_.resetDragSurface();
    };
    startPointerDrag(event, { owner: this, move, onEnd });
    closePopups();
    noEvent(event);
  }

  /** The same pointer is pressed anew: the release of what it dragged before got lost. */
  private endOtherDrags_(event: PointerLikeEvent): void {
    this.workspace_.markFocused();
    // A palette's gestures are held by the workspace that it feeds.
    (this.workspace_.targetWorkspace ?? this.workspace_).cancelCurrentGesture();
    endLostPointerDrag(event);
    hideChaff(true);
  }

  /** Client pixels. */
  private pointerAlongBar(event: PointerLikeEvent): number {
    return this.horizontal_ ? event.clientX : event.clientY;
  }

  dispose(): void {
    endPointerDragOf(this);
    this.bindings_.forEach(unbindEvent_);
    this.outerSvg_.remove();
  }
}
