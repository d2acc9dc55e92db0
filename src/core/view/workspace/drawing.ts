import { HTML_NS, SVG_NS, XLINK_NS } from "../../base/constants";
import { createSvgElement } from "../../base/utils";

/** Appends a drawing of its own to a page element. */
export function createSvgRoot(className: string, parent: Element): SVGSVGElement {
  const attributes = {
    xmlns: SVG_NS,
    "xmlns:html": HTML_NS,
    "xmlns:xlink": XLINK_NS,
    version: "1.1",
    class: className,
  };
  return createSvgElement("svg", attributes, parent);
}

/** An ending that keeps the element ids of two editors on one page apart. */
export function randomDigits(): string {
  return String(Math.random()).slice(2);
}

/**
 * Lets the browser move a surface without going through the whole page again, which costs more the more blocks there
 * are. Chromium does so only for an element under an animation, `will-change` is not enough: here a paused one that
 * adds nothing. `moveCheaplyNoMore` has to end it: a paused animation keeps its element in memory, and the editor with it.
 */
export function moveCheaply(surface: SVGSVGElement): void {
  const still = { transform: "translateX(0)" };
  const animation = surface.animate([still, still], { duration: 1, composite: "add" });
  animation.pause();
  // A browser that can't add would hold the surface in its place.
  if ((animation.effect as KeyframeEffect).composite !== "add") animation.cancel();
}

export function moveCheaplyNoMore(surface: SVGSVGElement): void {
  for (const animation of surface.getAnimations()) animation.cancel();
}
