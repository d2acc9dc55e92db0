import { now } from "../../base/clock";
import { Coordinate } from "../../base/coordinate";
import { createSvgElement } from "../../base/utils";
import type { BlockSvg } from "../block/block_svg";

declare global {
  interface Window {
    /** Set by the host page: the page is busy, faces rest. */
    vmLoadHigh?: boolean;
    /** Set by the host page: faces turn towards the pointer. */
    CAT_CHASE_MOUSE?: boolean;
  }
}

/** Pieces of a hat's outline, which the renderer draws with the ears up. */
export const LEFT_EAR_UP = "c-1,-12.5 5.3,-23.3 8.4,-24.8c3.7,-1.8 16.5,13.1 18.4,15.4";
const LEFT_EAR_DOWN = "c-5.8,-4.8 -8,-18 -4.9,-19.5c3.7,-1.8 24.5,11.1 31.7,10.1";
export const RIGHT_EAR_UP = "c1.9,-2.3 14.7,-17.2 18.4,-15.4c3.1,1.5 9.4,12.3 8.4,24.8";
const RIGHT_EAR_DOWN = "c7.2,1 28,-11.9 31.7,-10.1c3.1,1.5 0.9,14.7 -4.9,19.5";
export const DEFINE_HAT_LEFT_EAR_UP =
  "c0,-7.1 3.7,-13.3 9.3,-16.9c1.7,-7.5 5.4,-13.2 7.6,-14.2c2.6,-1.3 10,6 14.6,11.1";
const DEFINE_HAT_LEFT_EAR_DOWN =
  "c0,-4.6 1.6,-8.9 4.3,-12.3c-2.4,-5.6 -2.9,-12.4 -0.7,-13.4c2.1,-1 9.6,2.6 17,5.8c2.6,0 6.2,0 10.9,0";
export const DEFINE_HAT_RIGHT_EAR_UP =
  "h33c4.6,-5.1 11.9,-12.4 14.6,-11.1c1.9,0.9 4.9,5.2 6.8,11.1c2.6,0,5.2,0,7.8,0";
const DEFINE_HAT_RIGHT_EAR_DOWN = "c0,0 25.6,0 44,0c7.4,-3.2 14.8,-6.8 16.9,-5.8c1.2,0.6 1.6,2.9 1.3,5.8";

interface EarShape {
  up: string;
  down: string;
}

const LEFT_EAR: EarShape[] = [
  { up: LEFT_EAR_UP, down: LEFT_EAR_DOWN },
  { up: DEFINE_HAT_LEFT_EAR_UP, down: DEFINE_HAT_LEFT_EAR_DOWN },
];
const RIGHT_EAR: EarShape[] = [
  { up: RIGHT_EAR_UP, down: RIGHT_EAR_DOWN },
  { up: DEFINE_HAT_RIGHT_EAR_UP, down: DEFINE_HAT_RIGHT_EAR_DOWN },
];

/** Milliseconds. */
const BLINK_TIME = 100;
const EAR_FLICK_TIME = 50;
const FOLLOW_INTERVAL = 60;

export const EYE_OPACITY = "0.6";
/** Where the face of a mirrored block rests, in workspace units. */
const RTL_FACE_X = -87;
/** How far the face turns towards the pointer. */
const FACE_REACH = { x: 5, y: 2 };
/** The usual place of a workspace in its host page, in pixels: beside a category menu, below a header. */
const WORKSPACE_OFFSET = { x: 120, y: 92 };
/** From the block's corner to the middle of its face, in workspace units. */
const FACE_OFFSET = { x: -43.5, y: -4 };

/** What the cat theme adds to a block. Only a renderer that draws hats with ears and faces fills it with life. */
export class CatFace {
  /** Holds body, face and ears; stands where other blocks have their outline. */
  readonly outline: SVGGElement;
  readonly body: SVGPathElement;
  readonly face: SVGGElement;

  /** The inner parts of the right and the left ear, made by `init`, shaped by the renderer. */
  ear: SVGPathElement | null = null;
  ear2: SVGPathElement | null = null;
  /** The eyes, drawn by the renderer into the face. */
  eye: SVGElement | null = null;
  eye2: SVGElement | null = null;
  closedEye: SVGElement | null = null;
  closedEye2: SVGElement | null = null;

  private blinkTimer: ReturnType<typeof setTimeout> | undefined;
  private earTimer: ReturnType<typeof setTimeout> | undefined;
  private lastFollowed = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly block: BlockSvg,
    parent: Element,
  ) {
    this.outline = createSvgElement("g", {}, parent);
    this.body = createSvgElement("path", { class: "tessaryPath tessaryBlockBackground" }, this.outline);
    this.face = createSvgElement("g", {}, this.outline);
  }

  /** Gives a hat block its ears and listeners, once. */
  init(): void {
    if (this.ear) return;
    const mirror: Record<string, string> = this.block.RTL ? { transform: "scale(-1 1)" } : {};
    const ear = createSvgElement("path", mirror, this.outline);
    const ear2 = createSvgElement("path", mirror, this.outline);
    this.ear = ear;
    this.ear2 = ear2;
    this.outline.addEventListener("mouseenter", () => this.blink());
    ear.addEventListener("mouseenter", () => this.flick(ear, RIGHT_EAR, ear2, LEFT_EAR));
    ear2.addEventListener("mouseenter", () => this.flick(ear2, LEFT_EAR, ear, RIGHT_EAR));
    this.rest();
    if (this.block.shouldWatchMouse()) this.startFollowing();
  }

  /** A running stack has no time to look at the pointer. */
  setGlowing(isGlowing: boolean): void {
    if (!isGlowing) this.startFollowing();
    else {
      this.stopFollowing();
      this.rest();
    }
  }

  dispose(): void {
    clearTimeout(this.blinkTimer);
    clearTimeout(this.earTimer);
    this.stopFollowing();
  }

  private rest(): void {
    this.face.style.transform = this.block.RTL ? `translate(${RTL_FACE_X}px, 0px)` : "";
  }

  private blink(): void {
    clearTimeout(this.blinkTimer);
    this.setEyesOpen(false);
    this.blinkTimer = setTimeout(() => this.setEyesOpen(true), BLINK_TIME);
  }

  private setEyesOpen(open: boolean): void {
    for (const eye of [this.eye, this.eye2]) eye?.setAttribute("fill-opacity", open ? EYE_OPACITY : "0");
    for (const eye of [this.closedEye, this.closedEye2])
      eye?.setAttribute("fill-opacity", open ? "0" : EYE_OPACITY);
  }

  /** Folds an ear for a moment, and raises the other one. */
  private flick(
    ear: SVGPathElement,
    shape: EarShape[],
    otherEar: SVGPathElement,
    otherShape: EarShape[],
  ): void {
    clearTimeout(this.earTimer);
    ear.setAttribute("fill-opacity", "0");
    otherEar.setAttribute("fill-opacity", "");
    for (const { up, down } of shape) this.replaceInBody(up, down);
    for (const { up, down } of otherShape) this.replaceInBody(down, up);
    this.earTimer = setTimeout(() => {
      ear.setAttribute("fill-opacity", "");
      for (const { up, down } of shape) this.replaceInBody(down, up);
    }, EAR_FLICK_TIME);
  }

  private replaceInBody(piece: string, by: string): void {
    const path = this.body.getAttribute("d") ?? "";
    if (path.includes(piece)) this.body.setAttribute("d", path.replace(piece, by));
  }

  private startFollowing(): void {
    if (this.ear) document.addEventListener("mousemove", this.follow);
  }

  private stopFollowing(): void {
    document.removeEventListener("mousemove", this.follow);
  }

  /** Turns the face towards the pointer. */
  private readonly follow = (event: MouseEvent): void => {
    const time = now();
    if (time < this.lastFollowed + FOLLOW_INTERVAL) return;
    this.lastFollowed = time;
    const { workspace } = this.block;
    if (!workspace || !this.block.shouldWatchMouse()) return;

    const face = this.block.getCatFacePosition();
    const dx = event.clientX / workspace.scale - face.x;
    const dy = event.clientY / workspace.scale - face.y;
    const angle = Math.atan2(dx, dy);
    const distance = Math.hypot(dx, dy);
    const { x: a, y: b } = FACE_REACH;
    // To the edge of an ellipse in that direction, and less far the closer the pointer is.
    const radius = (a * b) / Math.hypot(a * Math.cos(angle), b * Math.sin(angle));
    const turn = (radius * distance) / (distance + 1);
    const x = turn * Math.sin(angle) + (this.block.RTL ? RTL_FACE_X : 0);
    const y = turn * Math.cos(angle);
    this.face.style.transform = `translate(${x}px, ${y}px)`;
  };
}

/** Where the face looks from, in the units in which it sees the pointer. Computed: measuring would cost a layout. */
export function getCatFacePosition(block: BlockSvg): Coordinate {
  const { workspace } = block;
  if (!workspace) return new Coordinate(Number.NaN, Number.NaN);
  const { scale } = workspace;
  const flyout = block.isInFlyout ? null : workspace.getFlyout();
  // A horizontal palette has no width: the face counts as out of sight.
  const paletteWidth = flyout ? Number(flyout.getWidth()) : 0;
  const place = block.getRelativeToSurfaceXY();
  if (block.RTL) place.x = workspace.getWidth() - place.x - block.width;
  place.translate(
    (WORKSPACE_OFFSET.x + paletteWidth + workspace.scrollX) / scale + FACE_OFFSET.x,
    (WORKSPACE_OFFSET.y + workspace.scrollY) / scale + FACE_OFFSET.y,
  );
  if (block.RTL) place.x = window.screen.width - place.x;
  return place;
}

export function shouldWatchMouse(block: BlockSvg): boolean {
  if (window.vmLoadHigh || !window.CAT_CHASE_MOUSE || !block.workspace) return false;
  const { x, y } = block.getCatFacePosition();
  const { scale } = block.workspace;
  const isOnScreen = x > 0 && x < window.screen.width / scale && y > 0 && y < window.screen.height / scale;
  return block.startHat_ && !block.isGlowingStack_ && isOnScreen;
}
