import { bindEventWithChecks_ } from "../../base/bind_events";
import { DRAG_RADIUS, SPRITE } from "../../base/constants";
import { Rect } from "../../base/rect";
import { Size } from "../../base/size";
import { clamp, createSvgElement, createSvgImage, getScreenMatrix } from "../../base/utils";
import { cornerPlace } from "./corner_control";
import { randomDigits } from "./drawing";
import type { WorkspaceSvg } from "./workspace_svg";

const LID_STEPS = 5;
const LID_STEP_MS = 20;
const OPEN_ANGLE = 45;
const CLOSED_OPACITY = 0.4;
const OPEN_OPACITY = 0.8;

/** The can in a corner of the workspace; what is dropped there is deleted. Its lid opens below what would be. */
export class Trashcan {
  static readonly WIDTH_ = 47;
  static readonly BODY_HEIGHT_ = 44;
  static readonly LID_HEIGHT_ = 16;
  static readonly MARGIN_BOTTOM_ = 20;
  static readonly MARGIN_SIDE_ = 20;
  /** How far its delete area reaches beyond the can on each side. */
  static readonly MARGIN_HOTSPOT_ = 10;
  static readonly SPRITE_LEFT_ = 0;
  static readonly SPRITE_TOP_ = 32;

  /** The state asked for; the lid takes a moment to follow. */
  isOpen = false;
  /** Steps that the lid is open now. */
  private lidStep_ = 0;
  private lidTask_: ReturnType<typeof setTimeout> | 0 = 0;
  private bottom_ = 0;
  private svgGroup_: SVGGElement | null = null;
  private svgLid_: SVGImageElement | null = null;

  constructor(private readonly workspace_: WorkspaceSvg) {}

  createDom(): SVGGElement {
    const { WIDTH_, LID_HEIGHT_, BODY_HEIGHT_ } = Trashcan;
    const group = createSvgElement("g", { class: "tessaryTrash" });
    const rnd = randomDigits();
    this.addSpritePart(group, `tessaryTrashBodyClipPath${rnd}`, {
      width: WIDTH_,
      height: BODY_HEIGHT_,
      y: LID_HEIGHT_,
    });
    this.svgLid_ = this.addSpritePart(group, `tessaryTrashLidClipPath${rnd}`, {
      width: WIDTH_,
      height: LID_HEIGHT_,
    });
    bindEventWithChecks_(group, "mouseup", this, this.click);
    this.svgGroup_ = group;
    this.animateLid_();
    return group;
  }

  private addSpritePart(group: Element, clipId: string, part: Record<string, number>): SVGImageElement {
    const clip = createSvgElement("clipPath", { id: clipId }, group);
    createSvgElement("rect", part, clip);
    const attributes = {
      width: SPRITE.width,
      x: -Trashcan.SPRITE_LEFT_,
      height: SPRITE.height,
      y: -Trashcan.SPRITE_TOP_,
      "clip-path": `url(#${clipId})`,
    };
    return createSvgImage(`${this.workspace_.options.pathToMedia}${SPRITE.url}`, attributes, group);
  }

  /** Takes and gives distances from the workspace's bottom edge: where it may start, and where its top edge is. */
  init(bottom: number): number {
    this.bottom_ = Trashcan.MARGIN_BOTTOM_ + bottom;
    this.setOpen_(false);
    return this.bottom_ + Trashcan.BODY_HEIGHT_ + Trashcan.LID_HEIGHT_;
  }

  position(): void {
    const size = new Size(Trashcan.WIDTH_, Trashcan.BODY_HEIGHT_ + Trashcan.LID_HEIGHT_);
    const place = cornerPlace(this.workspace_, size, Trashcan.MARGIN_SIDE_, this.bottom_);
    if (place) this.svgGroup_?.setAttribute("transform", `translate(${place.x},${place.y})`);
  }

  /** The delete area, in client pixels. */
  getClientRect(): Rect | null {
    const svg = this.workspace_.getParentSvg();
    if (!this.svgGroup_ || !svg) return null;
    // The group's own origin: its box may count parts of the pictures that are cut off.
    const { x, y } = this.workspace_.getSvgXY(this.svgGroup_);
    const { a: zoom, e: left, f: top } = getScreenMatrix(svg).translate(x, y);
    const margin = Trashcan.MARGIN_HOTSPOT_ * zoom;
    const width = Trashcan.WIDTH_ * zoom + 2 * margin;
    const height = (Trashcan.BODY_HEIGHT_ + Trashcan.LID_HEIGHT_) * zoom + 2 * margin;
    return new Rect(left - margin, top - margin, width, height);
  }

  setOpen_(state: boolean): void {
    // A drop may ask for the lid after the can is gone.
    if (this.isOpen === state || !this.svgGroup_) return;
    clearTimeout(this.lidTask_);
    this.isOpen = state;
    this.animateLid_();
  }

  close(): void {
    this.setOpen_(false);
  }

  private animateLid_(): void {
    this.lidStep_ = clamp(this.lidStep_ + (this.isOpen ? 1 : -1), 0, LID_STEPS);
    const openness = this.lidStep_ / LID_STEPS;
    const { RTL } = this.workspace_;
    const angle = openness * (RTL ? -OPEN_ANGLE : OPEN_ANGLE);
    const hinge = `${RTL ? 4 : Trashcan.WIDTH_ - 4},${Trashcan.LID_HEIGHT_ - 2}`;
    this.svgLid_?.setAttribute("transform", `rotate(${angle},${hinge})`);
    const opacity = CLOSED_OPACITY + openness * (OPEN_OPACITY - CLOSED_OPACITY);
    if (this.svgGroup_) this.svgGroup_.style.opacity = String(opacity);
    const isMoving = this.lidStep_ > 0 && this.lidStep_ < LID_STEPS;
    this.lidTask_ = isMoving ? setTimeout(() => this.animateLid_(), LID_STEP_MS) : 0;
  }

  click(): void {
    const { scrollX, scrollY, startScrollX, startScrollY } = this.workspace_;
    if (Math.hypot(scrollX - startScrollX, scrollY - startScrollY) > DRAG_RADIUS) return;
    console.log("TODO: Inspect trash.");
  }

  dispose(): void {
    clearTimeout(this.lidTask_);
    this.svgGroup_?.remove();
    this.svgGroup_ = null;
    this.svgLid_ = null;
  }
}
