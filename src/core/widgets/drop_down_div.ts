import type { Size } from "../base/size";
import {
  bodyFrame,
  clamp,
  createHtmlElement,
  movePlaced,
  putIntoBody,
  visibleBox,
  windowBox,
} from "../base/utils";
import type { BlockSvg } from "../view/block/block_svg";

/** Side of the arrow square, in pixels; the style sheet draws it. */
export const ARROW_SIZE = 16;
export const BORDER_SIZE = 1;
/** Least distance between the arrow and each side of the container. */
export const ARROW_HORIZONTAL_PADDING = 12;
/** Between the origin point and the container, once it has slid into place. */
export const PADDING_Y = 20;
/** Seconds. */
export const ANIMATION_TIME = 0.25;

/** Where the container is placed, where it slides to, and its arrow's offset in it; all in pixels. */
interface PositionMetrics {
  initialX: number;
  initialY: number;
  finalX: number;
  finalY: number;
  arrowX: number;
  arrowY: number;
  /** The container lies below its origin. */
  arrowAtTop: boolean;
}

// Made when an editor is put into the page, before anything can open the container.
let DIV_: HTMLDivElement;
let content_: HTMLDivElement;
let arrow_: HTMLDivElement;
/** The container stays inside this element; every owner sets it before it shows the container. */
let boundsElement_: HTMLElement;

/** Recorded until the container has faded out: it counts as shown as long. */
let owner_: object | null = null;
let onHide_: (() => void) | null = null;
let animateOutTimer_: ReturnType<typeof setTimeout> | undefined;

export function createDom(): void {
  if (!DIV_) {
    content_ = createHtmlElement("div", "tessaryDropDownContent");
    arrow_ = createHtmlElement("div", "tessaryDropDownArrow");
    DIV_ = createHtmlElement("div", "tessaryDropDownDiv", content_, arrow_);
    DIV_.style.transition = `transform ${ANIMATION_TIME}s, opacity ${ANIMATION_TIME}s`;
  }
  putIntoBody(DIV_);
}

export function setBoundsElement(boundsElement: HTMLElement): void {
  boundsElement_ = boundsElement;
}

export function getContentDiv(): HTMLDivElement {
  return content_;
}

export function clearContent(): void {
  content_.replaceChildren();
  Object.assign(content_.style, { width: "", maxHeight: "" });
}

export function setColour(backgroundColour: string, borderColour: string): void {
  DIV_.style.backgroundColor = backgroundColour;
  DIV_.style.borderColor = borderColour;
}

export function setCategory(category: string | null): void {
  DIV_.setAttribute("data-category", category ?? "");
}

/**
 * Shows the container below a block, or above it where the room below doesn't suffice.
 * @param secondaryYOffset Pixels between the block's top and the origin point for a container above it.
 * @returns Whether the container lies below the block.
 */
export function showPositionedByBlock(
  owner: object,
  block: BlockSvg,
  onHide?: (() => void) | null,
  secondaryYOffset = 0,
): boolean {
  const scale = block.workspace.getScreenScale();
  // The rectangle also covers attached blocks, so only its corner counts.
  const { left, right, top } = windowBox(block.getSvgRoot());
  const middle = (block.width * scale) / 2;
  const x = block.RTL ? right - middle : left + middle;
  setBoundsElement(block.workspace.getInjectionDiv());
  return show(owner, x, top + block.height * scale, x, top + secondaryYOffset, onHide);
}

/**
 * Shows the container below the primary point or above the secondary one, both in pixels of the window.
 * A previous owner is forgotten without a call: close it first.
 * @returns Whether the container lies below the primary point.
 */
export function show(
  owner: object,
  primaryX: number,
  primaryY: number,
  secondaryX: number,
  secondaryY: number,
  onHide?: (() => void) | null,
): boolean {
  clearTimeout(animateOutTimer_);
  owner_ = owner;
  onHide_ = onHide ?? null;
  // Before it is measured: the slide below starts only from a style that the browser has seen.
  DIV_.style.display = "block";
  cutToRoom(primaryY, secondaryY);
  const metrics = getPositionMetrics(primaryX, primaryY, secondaryX, secondaryY);
  const { left, top, zoom } = bodyFrame("fixed");
  arrow_.style.transform = `translate(${metrics.arrowX / zoom}px, ${metrics.arrowY / zoom}px) rotate(45deg)`;
  arrow_.className = `tessaryDropDownArrow ${metrics.arrowAtTop ? "arrowTop" : "arrowBottom"}`;
  Object.assign(DIV_.style, {
    direction: isRightToLeft(owner) ? "rtl" : "ltr",
    left: `${(metrics.initialX - left) / zoom}px`,
    top: `${(metrics.initialY - top) / zoom}px`,
    opacity: "1",
    transform: `translate(${(metrics.finalX - metrics.initialX) / zoom}px, ${(metrics.finalY - metrics.initialY) / zoom}px)`,
  });
  return metrics.arrowAtTop;
}

/** Where there is room for the whole content on neither side, it scrolls. */
function cutToRoom(primaryY: number, secondaryY: number): void {
  const { top, bottom } = visibleBox(boundsElement_);
  const room = Math.max(bottom - primaryY, secondaryY - top);
  const excess = DIV_.offsetHeight - room / bodyFrame().zoom;
  if (excess <= 0) return;
  content_.style.maxHeight = `${content_.offsetHeight - excess - PADDING_Y}px`;
  // Beside the content: it would push pictures out of their row.
  const scrollbarWidth = content_.offsetWidth - content_.clientWidth;
  if (scrollbarWidth) content_.style.width = `${content_.offsetWidth + scrollbarWidth}px`;
}

function isRightToLeft(owner: object): boolean {
  return (owner as { sourceBlock_?: { RTL: boolean } | null }).sourceBlock_?.RTL === true;
}

export function getPositionMetrics(
  primaryX: number,
  primaryY: number,
  secondaryX: number,
  secondaryY: number,
): PositionMetrics {
  const bounds = visibleBox(boundsElement_);
  const { width, height } = measureContainer();

  const restBelow = bounds.bottom - primaryY - height;
  const restAbove = secondaryY - height - bounds.top;
  const isBelow = restBelow >= 0 || restAbove < 0;
  const originX = isBelow ? primaryX : secondaryX;
  const gap = clamp(isBelow ? restBelow : restAbove, 0, PADDING_Y);

  const x = clamp(originX - width / 2, bounds.left, bounds.right - width);
  const arrowX = clamp(originX - ARROW_SIZE / 2, bounds.left, bounds.right) - x;
  const edgeY = isBelow ? 0 : height - BORDER_SIZE;
  return {
    initialX: x,
    initialY: isBelow ? primaryY : secondaryY - height,
    finalX: x,
    finalY: isBelow ? primaryY + gap : secondaryY - height - gap,
    arrowX: clamp(arrowX, ARROW_HORIZONTAL_PADDING, width - ARROW_HORIZONTAL_PADDING - ARROW_SIZE),
    // Half of the turned square stands out of the container and covers its border.
    arrowY: edgeY - (ARROW_SIZE / 2 + BORDER_SIZE),
    arrowAtTop: isBelow,
  };
}

export function moveBy(dx: number, dy: number): void {
  movePlaced(DIV_, dx, dy);
}

/** In pixels of the window. A hidden element has no size, so a hidden container is laid out for a moment. */
function measureContainer(): Size {
  const { display } = DIV_.style;
  DIV_.style.display = "block";
  const { zoom } = bodyFrame();
  const size = { width: DIV_.offsetWidth * zoom, height: DIV_.offsetHeight * zoom };
  DIV_.style.display = display;
  return size;
}

export function isVisible(): boolean {
  return owner_ !== null;
}

/** Closes the container if this is its owner, and tells whether it was. */
export function hideIfOwner(owner: object): boolean {
  if (owner_ !== owner) return false;
  hide();
  return true;
}

/** Lets the container slide back and fade out. */
export function hide(): void {
  DIV_.style.transform = "translate(0px, 0px)";
  DIV_.style.opacity = "0";
  // An earlier fade-out that went on would close what is opened after this one.
  clearTimeout(animateOutTimer_);
  animateOutTimer_ = setTimeout(hideWithoutAnimation, ANIMATION_TIME * 1000);
  runOnHide();
}

export function hideWithoutAnimation(): void {
  if (!owner_) return;
  clearTimeout(animateOutTimer_);
  Object.assign(DIV_.style, { transform: "", top: "", left: "", display: "none" });
  clearContent();
  owner_ = null;
  runOnHide();
}

/** Forgets the callback first: it may itself close the container. */
function runOnHide(): void {
  const onHide = onHide_;
  onHide_ = null;
  onHide?.();
}
