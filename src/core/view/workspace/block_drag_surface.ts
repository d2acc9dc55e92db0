import { assert } from "../../base/assert";
import { Colours } from "../../base/colours";
import { Coordinate } from "../../base/coordinate";
import { createSvgElement, roundHalfAway, setCssTransform } from "../../base/utils";
import { createSvgRoot, moveCheaply, moveCheaplyNoMore, randomDigits } from "./drawing";

/**
 * A layer above the editor that carries the dragged stack, bubble or comment. Each step of a drag moves this layer
 * by whole pixels, so nothing is drawn anew and what moves stays sharp.
 */
export class BlockDragSurfaceSvg {
  /** Blur of the shadow under the dragged stack, in pixels. */
  static readonly SHADOW_STD_DEVIATION = 6;

  readonly SVG_: SVGSVGElement;
  private readonly dragGroup_: SVGGElement;
  private scale_ = 1;
  /** Where the layer was last moved to, in whole pixels. */
  private readonly translation_ = new Coordinate();

  constructor(private readonly container_: HTMLElement) {
    this.SVG_ = createSvgRoot("tessaryBlockDragSurface", container_);
    moveCheaply(this.SVG_);
    this.dragGroup_ = createSvgElement("g", {}, this.SVG_);
    const filterId = addDropShadow(createSvgElement("defs", {}, this.SVG_));
    this.dragGroup_.setAttribute("filter", `url(#${filterId})`);
  }

  /** Takes an element out of the workspace onto the surface. */
  setBlocksAndShow(element: Element): void {
    assert(!this.dragGroup_.firstElementChild, "Already dragging a block.");
    this.dragGroup_.appendChild(element);
    this.SVG_.style.display = "block";
    // What is dragged shows also beyond the editor's edges.
    this.container_.style.overflow = "visible";
  }

  /** Follows the workspace's canvas: its place in pixels, and its scale. */
  translateAndScaleGroup(x: number, y: number, scale: number): void {
    this.scale_ = scale;
    const transform = `translate(${roundHalfAway(x)},${roundHalfAway(y)}) scale(${scale})`;
    this.dragGroup_.setAttribute("transform", transform);
  }

  /** Moves the surface, in workspace units. */
  translateSurface(x: number, y: number): void {
    this.translation_.x = roundHalfAway(x * this.scale_);
    this.translation_.y = roundHalfAway(y * this.scale_);
    this.SVG_.style.display = "block";
    setCssTransform(this.SVG_, `translate3d(${this.translation_.x}px, ${this.translation_.y}px, 0px)`);
  }

  /** In workspace units; off by up to half a pixel from what `translateSurface` was told. */
  getSurfaceTranslation(): Coordinate {
    return this.translation_.clone().scale(1 / this.scale_);
  }

  getGroup(): SVGGElement {
    return this.dragGroup_;
  }

  getCurrentBlock(): Element | null {
    return this.dragGroup_.firstElementChild;
  }

  /** Puts the dragged element into its new container, or, without one, drops it. */
  clearAndHide(newSurface?: Element | null): void {
    const element = this.getCurrentBlock();
    if (element && newSurface) newSurface.appendChild(element);
    else element?.remove();
    this.SVG_.style.display = "none";
    assert(!this.dragGroup_.firstElementChild, "Drag group was not cleared.");
    this.container_.style.overflow = "hidden";
  }

  dispose(): void {
    moveCheaplyNoMore(this.SVG_);
  }
}

/** Gives the id of the new filter. */
function addDropShadow(defs: Element): string {
  const id = `tessaryDragShadowFilter${randomDigits()}`;
  const region = { height: "140%", width: "140%", y: "-20%", x: "-20%" };
  const filter = createSvgElement("filter", { id, ...region }, defs);
  const stdDeviation = BlockDragSurfaceSvg.SHADOW_STD_DEVIATION;
  createSvgElement("feGaussianBlur", { in: "SourceAlpha", stdDeviation }, filter);
  const transfer = createSvgElement("feComponentTransfer", { result: "offsetBlur" }, filter);
  createSvgElement("feFuncA", { type: "linear", slope: Colours.dragShadowOpacity }, transfer);
  createSvgElement("feComposite", { in: "SourceGraphic", in2: "offsetBlur", operator: "over" }, filter);
  return id;
}
