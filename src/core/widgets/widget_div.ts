import type { Edges } from "../base/rect";
import type { Size } from "../base/size";
import { createHtmlElement, movePlaced, placeOnPage, putIntoBody } from "../base/utils";

/** The one floating container for in-place editors and context menus. It has one owner at a time. */
export let DIV: HTMLDivElement; // Made when an editor is put into the page, before anything can open it.

/** Recorded until the closing animation has ended: the container counts as open as long. */
let owner_: object | null = null;
let dispose_: (() => void) | null = null;
let disposeAnimationFinished_: (() => void) | null = null;
let disposeAnimationTimer_: ReturnType<typeof setTimeout> | null = null;
/** Seconds. */
let disposeAnimationTimerLength_ = 0;

export function createDom(): void {
  DIV ??= createHtmlElement("div", "tessaryWidgetDiv");
  putIntoBody(DIV);
}

/**
 * Opens the container for a new owner, which then fills and places it.
 * @param dispose Runs once, when the container begins to close.
 * @param disposeAnimationFinished Runs once, before the content is removed. Without it the container closes at once.
 * @param disposeAnimationTimerLength Seconds between the two.
 */
export function show(
  newOwner: object,
  rtl: boolean,
  dispose?: (() => void) | null,
  disposeAnimationFinished?: (() => void) | null,
  disposeAnimationTimerLength = 0,
): void {
  // At once: the end of an earlier owner's animation would close the new owner.
  hide(true);
  owner_ = newOwner;
  dispose_ = dispose ?? null;
  disposeAnimationFinished_ = disposeAnimationFinished ?? null;
  disposeAnimationTimerLength_ = disposeAnimationTimerLength;
  // In the visible part of the page, or focusing the content would scroll there.
  DIV.style.top = `${window.scrollY}px`;
  DIV.style.direction = rtl ? "rtl" : "ltr";
  DIV.style.display = "block";
}

export function hide(noAnimate = false): void {
  if (disposeAnimationTimer_ !== null) {
    finishClosing();
    return;
  }
  if (!owner_) return;
  const owner = owner_;
  const dispose = dispose_;
  dispose_ = null;
  // It may itself close the container, or open it for another owner.
  dispose?.();
  if (owner_ !== owner) return;
  if (disposeAnimationFinished_ && !noAnimate) {
    disposeAnimationTimer_ ??= setTimeout(finishClosing, disposeAnimationTimerLength_ * 1000);
  } else {
    finishClosing();
  }
}

function finishClosing(): void {
  if (disposeAnimationTimer_ !== null) clearTimeout(disposeAnimationTimer_);
  disposeAnimationTimer_ = null;
  const animationFinished = disposeAnimationFinished_;
  disposeAnimationFinished_ = null;
  animationFinished?.();
  owner_ = null;
  hideAndClearDom_();
}

function hideAndClearDom_(): void {
  Object.assign(DIV.style, { display: "none", left: "", top: "", height: "" });
  DIV.replaceChildren();
}

export function isVisible(): boolean {
  return owner_ !== null;
}

export function hideIfOwner(oldOwner: object, noAnimate = false): void {
  if (owner_ === oldOwner) hide(noAnimate);
}

interface PlaceableOwner {
  getScaledBBox_(): Edges;
  getSize(): Size;
  /** Of a text editor, which is larger than its field. */
  resizeEditor_?(): void;
}

function isPlaceable(owner: object | null): owner is PlaceableOwner {
  return !!owner && "getScaledBBox_" in owner && "getSize" in owner;
}

/** A field's editor moves along: the keyboard of a phone resizes the window just when it opens. */
export function repositionForWindowResize(): void {
  if (!isPlaceable(owner_)) {
    hide();
    return;
  }
  const { left, top } = owner_.getScaledBBox_();
  positionInternal_(left, top, owner_.getSize().height);
  owner_.resizeEditor_?.();
}

export function moveBy(dx: number, dy: number): void {
  movePlaced(DIV, dx, dy);
}

/** Places the container at a point, but not above the visible page or before its start. */
export function position(
  anchorX: number,
  anchorY: number,
  windowSize: Size,
  scrollOffset: { x: number; y: number },
  rtl: boolean,
): void {
  const x = rtl ? Math.min(anchorX, windowSize.width + scrollOffset.x) : Math.max(anchorX, scrollOffset.x);
  positionInternal_(x, Math.max(anchorY, scrollOffset.y), windowSize.height);
}

/** Places the container below its anchor, or above it where the room below doesn't suffice. */
export function positionWithAnchor(
  viewportBBox: Edges,
  anchorBBox: Edges,
  widgetSize: Size,
  rtl: boolean,
): void {
  const x = calculateX_(viewportBBox, anchorBBox, widgetSize, rtl);
  const y = calculateY_(viewportBBox, anchorBBox, widgetSize);
  // What would stand out above the visible page is cut off: the content scrolls instead.
  const hidden = Math.max(viewportBBox.top - y, 0);
  positionInternal_(x, y + hidden, widgetSize.height - hidden);
}

function calculateX_(viewport: Edges, anchor: Edges, widget: { width: number }, rtl: boolean): number {
  const leftmost = viewport.left;
  const rightmost = viewport.right - widget.width;
  return rtl
    ? Math.min(Math.max(anchor.right - widget.width, leftmost), rightmost)
    : Math.max(Math.min(anchor.left, rightmost), leftmost);
}

function calculateY_(viewport: Edges, anchor: Edges, widget: { height: number }): number {
  const hasRoomBelow = anchor.bottom + widget.height < viewport.bottom;
  return hasRoomBelow ? anchor.bottom : anchor.top - widget.height;
}

function positionInternal_(x: number, y: number, height: number): void {
  placeOnPage(DIV, x, y);
  DIV.style.height = `${height}px`;
}
