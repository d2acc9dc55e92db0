import type { Edges } from "./rect";
import type { ClientPosition } from "./touch";

const TEXT_INPUT_TYPES = new Set(
  "textarea text number email password search tel url date time datetime-local month week".split(" "),
);
const IS_MAC = /Macintosh|Mac OS X/.test(navigator.userAgent) && !/iPhone|iPad/.test(navigator.userAgent);

/** While the browser scrolls, a touch can't be kept from it, and the attempt is reported as an error. */
export function preventDefault(event: Event): void {
  if (event.cancelable) event.preventDefault();
}

/** Ends what the browser and other listeners would do with an event. */
export function noEvent(event: Pick<Event, "preventDefault" | "stopPropagation">): void {
  event.preventDefault();
  event.stopPropagation();
}

/** Takes a sideways swipe that finds nothing to scroll: the browser would go back to the page before. */
export function keepSidewaysSwipes(scroller: HTMLElement): void {
  let startX = 0;
  scroller.addEventListener("touchstart", ({ touches }) => {
    startX = touches[0].clientX;
  });
  scroller.addEventListener(
    "touchmove",
    (event) => {
      if (!canScrollBy(scroller, startX - event.touches[0].clientX)) preventDefault(event);
    },
    { passive: false },
  );
}

function canScrollBy(scroller: HTMLElement, dx: number): boolean {
  const { scrollLeft, scrollWidth, clientWidth } = scroller;
  const room = scrollWidth - clientWidth;
  // Right to left, the way is counted backwards from its right end.
  const scrolled = getComputedStyle(scroller).direction === "rtl" ? room + scrollLeft : scrollLeft;
  return dx < 0 ? scrolled >= 1 : room - scrolled >= 1;
}

export function isTargetInput(event: Pick<Event, "target"> & Partial<Event>): boolean {
  // A web component of the host page stands for the field inside it.
  const target = (event.composedPath?.()[0] ?? event.target) as (HTMLElement & { type?: string }) | null;
  return !!target && (TEXT_INPUT_TYPES.has(target.type ?? "") || target.isContentEditable === true);
}

export function isRightButton(event: { button?: number; ctrlKey?: boolean }): boolean {
  return (IS_MAC && event.ctrlKey === true) || event.button === 2;
}

/**
 * An element's box in pixels of the window, as the places of pointers are. Browsers without `currentCSSZoom` give it in
 * the element's own pixels, which a `zoom` in the page's style makes larger or smaller.
 */
export function windowBox(element: Element): DOMRect {
  const box = element.getBoundingClientRect();
  if ("currentCSSZoom" in Element.prototype) return box;
  let zoom = 1;
  for (let current: Element | null = element; current; current = current.parentElement) {
    zoom *= Number(getComputedStyle(current).zoom) || 1;
  }
  return new DOMRect(box.x * zoom, box.y * zoom, box.width * zoom, box.height * zoom);
}

/**
 * From a drawing's pixels to those of the window. `getScreenCTM` leaves out how large the page shows the drawing: in
 * Firefox the `zoom` of the page's style, in Safari its `transform`.
 */
export function getScreenMatrix(svg: SVGSVGElement): DOMMatrix {
  const { left, top, width } = windowBox(svg);
  const zoom = width / svg.clientWidth || 1;
  return new DOMMatrix([zoom, 0, 0, zoom, left, top]);
}

/** A pointer event's place in the units of a drawing. */
export function mouseToSvg(
  event: ClientPosition,
  svg: SVGSVGElement,
  inverseScreenMatrix?: DOMMatrix | null,
): DOMPoint {
  const matrix = inverseScreenMatrix ?? getScreenMatrix(svg).inverse();
  return new DOMPoint(event.clientX, event.clientY).matrixTransform(matrix);
}

/** The visible part of the page, in page pixels. */
export function getViewportBBox(): Edges {
  const { clientWidth, clientHeight } = document.documentElement;
  return {
    left: window.scrollX,
    top: window.scrollY,
    right: window.scrollX + clientWidth,
    bottom: window.scrollY + clientHeight,
  };
}

/** Also after a host page has replaced its whole body, and what the editors before shared with it. */
export function putIntoBody(element: HTMLElement): void {
  if (!element.isConnected) document.body.append(element);
}

/** The part of an element that is in the window, in pixels of the window. */
export function visibleBox(element: Element): Edges {
  const { left, top, right, bottom } = windowBox(element);
  const { clientWidth, clientHeight } = document.documentElement;
  return {
    left: Math.max(left, 0),
    top: Math.max(top, 0),
    right: Math.min(right, clientWidth),
    bottom: Math.min(bottom, clientHeight),
  };
}

/** Puts what lies absolutely in the body at a point of the page. */
export function placeOnPage(element: HTMLElement, x: number, y: number): void {
  const { left, top, zoom } = bodyFrame();
  element.style.left = `${(x - window.scrollX - left) / zoom}px`;
  element.style.top = `${(y - window.scrollY - top) / zoom}px`;
}

/** Moves what has its place in the body, by pixels of the window. */
export function movePlaced({ style }: HTMLElement, dx: number, dy: number): void {
  const { zoom } = bodyFrame();
  style.left = `${Number.parseFloat(style.left) + dx / zoom}px`;
  style.top = `${Number.parseFloat(style.top) + dy / zoom}px`;
}

/**
 * Where places in the body count from, in pixels of the window, and how many of these each of its own pixels takes: a
 * host page may have given it a margin, a position and a zoom.
 */
export function bodyFrame(position = "absolute"): { left: number; top: number; zoom: number } {
  const corner = document.createElement("div");
  corner.style.cssText = `position: ${position}; left: 0; top: 0; width: 100px`;
  document.body.append(corner);
  const { left, top, width } = windowBox(corner);
  corner.remove();
  return { left, top, zoom: width / 100 || 1 };
}

/** Whether drag surfaces can move by a 3D transform. The first answer is kept. */
export function is3dSupported(): boolean {
  is3dSupported.cached_ ??= CSS.supports("transform", "translate3d(1px, 1px, 1px)");
  return is3dSupported.cached_;
}
is3dSupported.cached_ = undefined as boolean | undefined;

export function runAfterPageLoad(action: () => void): void {
  if (typeof document !== "object") {
    throw new Error("Tessary.utils.runAfterPageLoad() requires browser document.");
  }
  if (document.readyState === "complete") {
    action();
    return;
  }
  const timer = setInterval(() => {
    if (document.readyState !== "complete") return;
    clearInterval(timer);
    action();
  }, 10);
}
