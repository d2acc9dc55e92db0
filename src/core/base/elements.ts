import { SVG_NS, XLINK_NS } from "./constants";
import { Coordinate } from "./coordinate";

export type Attributes = Record<string, string | number | boolean>;

export function createSvgElement<K extends keyof SVGElementTagNameMap>(
  name: K,
  attrs: Attributes,
  parent?: Element | null,
): SVGElementTagNameMap[K] {
  const element = document.createElementNS(SVG_NS, name);
  setAttributes(element, attrs);
  parent?.appendChild(element);
  return element;
}

/** Hands out copies of a drawing that is made once: they cost half as much as new elements. */
export function copiesOf<T extends SVGElement>(draw: () => T): () => T {
  let original: T | undefined;
  return () => {
    original ??= draw();
    return original.cloneNode(true) as T;
  };
}

export function setAttributes(element: Element, attributes: Attributes): void {
  for (const name in attributes) element.setAttribute(name, String(attributes[name]));
}

/** For what is mostly as before: the browser would lay out anew even for the same value. */
export function updateAttribute(element: Element, name: string, value: string | number): void {
  if (element.getAttribute(name) !== String(value)) element.setAttribute(name, String(value));
}

export function createSvgImage(
  url: string,
  attributes: Attributes,
  parent?: Element | null,
): SVGImageElement {
  const image = createSvgElement("image", attributes, parent);
  setImageUrl(image, url);
  return image;
}

export function setImageUrl(image: SVGImageElement, url: string): void {
  image.setAttributeNS(XLINK_NS, "xlink:href", url);
}

/** An element of the page. Texts go in as they are, whatever characters they hold. */
export function createHtmlElement<K extends keyof HTMLElementTagNameMap>(
  name: K,
  className: string,
  ...content: (Node | string)[]
): HTMLElementTagNameMap[K] {
  const element = document.createElement(name);
  element.className = className;
  element.append(...content);
  // Or a press would send the form that a host page may have around the editor.
  if (element instanceof HTMLButtonElement) element.type = "button";
  return element;
}

function classNames(element: Element): string[] {
  return (element.getAttribute("class") ?? "").split(/\s+/).filter(Boolean);
}

export function hasClass(element: Element, className: string): boolean {
  return classNames(element).includes(className);
}

/** False when the element already has the class. */
export function addClass(element: Element, className: string): boolean {
  if (hasClass(element, className)) return false;
  element.setAttribute("class", [...classNames(element), className].join(" "));
  return true;
}

/** False when the element doesn't have the class. */
export function removeClass(element: Element, className: string): boolean {
  if (!hasClass(element, className)) return false;
  const rest = classNames(element).filter((name) => name !== className);
  if (rest.length) element.setAttribute("class", rest.join(" "));
  else element.removeAttribute("class");
  return true;
}

export function removeAttribute(element: Element, name: string): void {
  element.removeAttribute(name);
}

export function insertAfter(newNode: Element, refNode: Element): void {
  if (!refNode.parentNode) throw new Error("Reference node has no parent.");
  refNode.parentNode.insertBefore(newNode, refNode.nextSibling);
}

/** Draws an element above its siblings. False when it is there already. */
export function bringForward(element: Element): boolean {
  if (!element.nextSibling) return false;
  // The others move: a text that is moved while it is pressed doesn't get the keyboard.
  while (element.nextSibling) element.before(element.nextSibling);
  return true;
}

export function setCssTransform(element: HTMLElement | SVGElement, transform: string): void {
  element.style.transform = transform;
}

// A number as the renderer writes it, and what may stand between two of them.
const NUMBER = "([-+\\d.e]+)";
const TRANSLATE = new RegExp(`translate\\(\\s*${NUMBER}(?:[ ,]\\s*${NUMBER}\\s*)?`);
const TRANSLATE_STYLE = new RegExp(
  `transform:\\s*translate(?:3d)?\\(\\s*${NUMBER}\\s*px(?:[ ,]\\s*${NUMBER}\\s*px)?`,
);
const SCALE = new RegExp(`scale\\(\\s*${NUMBER}\\s*\\)`);

/** An element's offset from its parent, read from the attributes that the renderer writes. */
export function getRelativeXY(element: Element): Coordinate {
  const offset = new Coordinate(wholeNumberOf(element, "x") || 0, wholeNumberOf(element, "y") || 0);
  const moves = [
    TRANSLATE.exec(element.getAttribute("transform") ?? ""),
    TRANSLATE_STYLE.exec(element.getAttribute("style") ?? ""),
  ];
  for (const move of moves) {
    if (move) offset.translate(Number.parseFloat(move[1]), Number.parseFloat(move[2] ?? "0"));
  }
  return offset;
}

/** Not-a-number where the element has none. */
export function wholeNumberOf(element: Element, attribute: string): number {
  return Number.parseInt(element.getAttribute(attribute) ?? "", 10);
}

/** Workspace units; beyond, a drawing has no single pixels any more. */
const FARTHEST = 1e6;

/** A place from a file. What no canvas reaches counts as its origin. */
export function positionOf(element: Element, attribute: "x" | "y"): number {
  const position = wholeNumberOf(element, attribute);
  return Math.abs(position) > FARTHEST ? 0 : position;
}

export function getScale_(element: Element): number {
  const scale = SCALE.exec(element.getAttribute("transform") ?? "");
  return scale ? Number.parseFloat(scale[1]) : 1;
}

/** An element's place in the editor's container, in pixels. Reads attributes only, so it costs no layout. */
export function getInjectionDivXY_(element: Element): Coordinate {
  const place = new Coordinate();
  for (let current: Element | null = element; current; current = current.parentElement) {
    const offset = getRelativeXY(current);
    place.scale(getScale_(current)).translate(offset.x, offset.y);
    if (hasClass(current, "injectionDiv")) break;
  }
  return place;
}
