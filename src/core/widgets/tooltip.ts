import { bindEvent_ } from "../base/bind_events";
import { createHtmlElement, placeOnPage, putIntoBody, wrap } from "../base/utils";
import * as WidgetDiv from "./widget_div";

/** A text, a function that returns one when it is needed, or an object whose own tooltip counts. */
export type TooltipValue = string | (() => TooltipValue) | TooltipSource | null | undefined;

interface TooltipSource {
  tooltip?: TooltipValue;
  RTL?: boolean;
}

/** Characters in a line. */
export const LIMIT = 50;
/** Pixels between the pointer and the tooltip. */
export const OFFSET_X = 0;
export const OFFSET_Y = 10;
/** Pixels the pointer may move before a shown tooltip hides. */
export const RADIUS_OK = 10;
/** Milliseconds the pointer rests before the tooltip shows. */
export const HOVER_MS = 750;
/** Pixels kept from the edge of the window. */
export const MARGINS = 5;

export let visible = false;
export let DIV: HTMLDivElement | null = null;

let blocked_ = false;
/** The object under the pointer that holds the tooltip's text. */
let element_: TooltipSource | null = null;
/** Its tooltip was shown last, and doesn't show again before the pointer has been elsewhere. */
let poisonedElement_: TooltipSource | null = null;
/** Where the pointer rests, in page pixels. */
let lastX_ = 0;
let lastY_ = 0;
let showPid_: ReturnType<typeof setTimeout> | undefined;
let mouseOutPid_: ReturnType<typeof setTimeout> | undefined;

export function createDom(): void {
  DIV ??= createHtmlElement("div", "tessaryTooltipDiv");
  putIntoBody(DIV);
}

/** Shows the tooltip of whatever the pointer rests on inside the element, if that carries a `tooltip`. */
export function bindMouseEvents(element: Element): void {
  bindEvent_(element, "mouseover", null, onMouseOver_);
  bindEvent_(element, "mouseout", null, onMouseOut_);
  // Not through a binding: that would add a touch listener, and a finger doesn't hover.
  element.addEventListener("mousemove", (event) => onMouseMove_(event as MouseEvent));
}

export function onMouseOver_(event: Event): void {
  if (blocked_) return;
  const owner = findOwner(event.target as TooltipSource | null);
  if (element_ !== owner) {
    hide();
    poisonedElement_ = null;
    element_ = owner;
  }
  clearTimeout(mouseOutPid_);
}

function findOwner(source: TooltipSource | null): TooltipSource | null {
  let owner = source;
  while (owner && typeof owner.tooltip !== "string" && typeof owner.tooltip !== "function") {
    owner = owner.tooltip ?? null;
  }
  return owner;
}

export function onMouseOut_(_event: Event): void {
  if (blocked_) return;
  // The pointer may only be on its way to another element of the same owner.
  clearTimeout(mouseOutPid_);
  mouseOutPid_ = setTimeout(() => {
    element_ = null;
    poisonedElement_ = null;
    hide();
  }, 1);
  clearTimeout(showPid_);
}

export function onMouseMove_(event: { pageX: number; pageY: number }): void {
  if (!element_?.tooltip || blocked_ || WidgetDiv.isVisible()) return;
  if (visible) {
    if (Math.hypot(lastX_ - event.pageX, lastY_ - event.pageY) > RADIUS_OK) hide();
  } else if (poisonedElement_ !== element_) {
    clearTimeout(showPid_);
    lastX_ = event.pageX;
    lastY_ = event.pageY;
    showPid_ = setTimeout(show_, HOVER_MS);
  }
}

export function hide(): void {
  if (visible) {
    visible = false;
    if (DIV) DIV.style.display = "none";
  }
  clearTimeout(showPid_);
}

/** Hides the tooltip and keeps others from showing, as long as a pointer is at work. */
export function block(): void {
  hide();
  blocked_ = true;
}

export function unblock(): void {
  blocked_ = false;
}

export function show_(): void {
  if (blocked_) return;
  poisonedElement_ = element_;
  if (!DIV || !element_) return;
  const text = textOf(element_);
  if (!text) return;
  const lines = wrap(text, LIMIT).split("\n");
  DIV.replaceChildren(...lines.map((line) => createHtmlElement("div", "", line)));
  const rtl = element_.RTL === true;
  DIV.style.direction = rtl ? "rtl" : "ltr";
  DIV.style.display = "block";
  visible = true;
  place(DIV, rtl);
}

function textOf(owner: TooltipSource): string {
  let value = owner.tooltip;
  while (typeof value === "function") value = value();
  return String(value ?? "");
}

function place(div: HTMLDivElement, rtl: boolean): void {
  const { offsetWidth: width, offsetHeight: height } = div;
  const { clientWidth, clientHeight } = document.documentElement;
  let top = lastY_ + OFFSET_Y;
  if (top + height > clientHeight + window.scrollY) top -= height + 2 * OFFSET_Y;
  const left = rtl
    ? Math.max(lastX_ - OFFSET_X - width, window.scrollX + MARGINS)
    : Math.min(lastX_ + OFFSET_X, window.scrollX + clientWidth - 2 * MARGINS - width);
  placeOnPage(div, left, top);
}
