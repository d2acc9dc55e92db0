import { assert } from "../../base/assert";
import { Coordinate } from "../../base/coordinate";
import { hasClass, roundHalfAway, setCssTransform } from "../../base/utils";
import { createSvgRoot, moveCheaply, moveCheaplyNoMore } from "./drawing";

/** A layer that carries the blocks and the bubbles of the main workspace while the whole workspace is dragged. */
export class WorkspaceDragSurfaceSvg {
  readonly SVG_: SVGSVGElement;
  /** The element after which the canvases go back. */
  private previousSibling_: Element | null = null;
  private readonly translation_ = new Coordinate();

  constructor(container: HTMLElement) {
    this.SVG_ = createSvgRoot("tessaryWsDragSurface tessaryOverflowVisible", container);
    moveCheaply(this.SVG_);
  }

  setContentsAndShow(
    blockCanvas: SVGGElement,
    bubbleCanvas: SVGGElement,
    previousSibling: Element | null,
    width: number,
    height: number,
    scale: number,
  ): void {
    assert(!this.SVG_.firstElementChild, "Already dragging a block.");
    this.previousSibling_ = previousSibling;
    for (const canvas of [blockCanvas, bubbleCanvas]) {
      canvas.setAttribute("transform", `translate(0, 0) scale(${scale})`);
    }
    this.SVG_.setAttribute("width", String(width));
    this.SVG_.setAttribute("height", String(height));
    this.SVG_.append(blockCanvas, bubbleCanvas);
    this.SVG_.style.display = "block";
  }

  /** Pixels. */
  translateSurface(x: number, y: number): void {
    this.translation_.x = roundHalfAway(x);
    this.translation_.y = roundHalfAway(y);
    this.SVG_.style.display = "block";
    setCssTransform(this.SVG_, `translate3d(${this.translation_.x}px, ${this.translation_.y}px, 0px)`);
  }

  getSurfaceTranslation(): Coordinate {
    return this.translation_.clone();
  }

  /** Puts the canvases back into the workspace's group. */
  clearAndHide(newSurface: Element): void {
    if (!newSurface) throw "Couldn't clear and hide the drag surface: missing new surface.";
    const [blockCanvas, bubbleCanvas] = this.SVG_.children;
    if (!isCanvas(blockCanvas, "tessaryBlockCanvas") || !isCanvas(bubbleCanvas, "tessaryBubbleCanvas")) {
      throw "Couldn't clear and hide the drag surface.  A node was missing.";
    }
    if (this.previousSibling_) this.previousSibling_.after(blockCanvas, bubbleCanvas);
    else newSurface.prepend(blockCanvas, bubbleCanvas);
    this.SVG_.style.display = "none";
    assert(!this.SVG_.firstElementChild, "Drag surface was not cleared.");
    setCssTransform(this.SVG_, "");
    this.previousSibling_ = null;
  }

  dispose(): void {
    moveCheaplyNoMore(this.SVG_);
  }
}

function isCanvas(element: Element | undefined, className: string): boolean {
  return !!element && hasClass(element, className);
}
