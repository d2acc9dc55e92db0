/*
 * Builds an SVG column of three image buttons that change the workspace's scale, and keeps it at
 * its place in the drawing. `createDom` makes the group, `init` stores its distance from the
 * bottom edge, and `position` moves the group by that distance. Before `createDom` and after
 * `dispose` there is no group, so `position` moves nothing.
 */
import { bindEventWithChecks_ } from "../../base/bind_events";
import { Size } from "../../base/size";
import { clearTouchIdentifier } from "../../base/touch";
import { createSvgElement, createSvgImage, noEvent } from "../../base/utils";
import { cornerPlace } from "./corner_control";
import type { WorkspaceSvg } from "./workspace_svg";

/** The column of buttons that zoom in, zoom out and set the zoom back. */
export class ZoomControls {
  static readonly ZOOM_IN_PATH_ = "zoom-in.svg";
  static readonly ZOOM_OUT_PATH_ = "zoom-out.svg";
  static readonly ZOOM_RESET_PATH_ = "zoom-reset.svg";
  static readonly WIDTH_ = 36;
  /**
   * Three buttons of 36 and two gaps of 8: 3 * 36 + 2 * 8 = 124. It has to change along with them.
   */
  static readonly HEIGHT_ = 124;
  static readonly MARGIN_BETWEEN_ = 8;
  static readonly MARGIN_BOTTOM_ = 12;
  static readonly MARGIN_SIDE_ = 12;

  private bottom_ = 0;
  private svgGroup_: SVGGElement | null = null;

  constructor(private readonly workspace_: WorkspaceSvg) {}

  createDom(): SVGGElement {
    const group = createSvgElement("g", { class: "tessaryZoom" });
    const workspace = this.workspace_;
    // 36 + 8 = 44, so the buttons start at 0, 44 and 88: zoom in stands on top, although it is
    // added second.
    const step = ZoomControls.WIDTH_ + ZoomControls.MARGIN_BETWEEN_;
    this.addButton(group, ZoomControls.ZOOM_OUT_PATH_, step, () => workspace.zoomCenter(-1));
    this.addButton(group, ZoomControls.ZOOM_IN_PATH_, 0, () => workspace.zoomCenter(1));
    this.addButton(group, ZoomControls.ZOOM_RESET_PATH_, 2 * step, () => {
      // The scale comes first, since `scrollCenter` works from the metrics at the scale then set.
      workspace.setScale(workspace.options.zoomOptions?.startScale ?? 1);
      workspace.scrollCenter();
    });
    this.svgGroup_ = group;
    return group;
  }

  private addButton(group: Element, picture: string, y: number, action: () => void): void {
    const { WIDTH_ } = ZoomControls;
    const url = `${this.workspace_.options.pathToMedia}${picture}`;
    const button = createSvgImage(url, { width: WIDTH_, height: WIDTH_, x: 0, y }, group);
    bindEventWithChecks_(button, "mousedown", null, (event: Event) => {
      this.workspace_.markFocused();
      this.workspace_.cancelCurrentGesture();
      action();
      // A press on a button begins no gesture that would forget the pointer later.
      clearTouchIdentifier();
      noEvent(event);
    });
  }

  /** Takes and gives distances from the workspace's bottom edge: where it may start, and where its top edge is. */
  init(bottom: number): number {
    // With `bottom` 0 this stores 12 and returns 12 + 124 = 136.
    this.bottom_ = ZoomControls.MARGIN_BOTTOM_ + bottom;
    return this.bottom_ + ZoomControls.HEIGHT_;
  }

  position(): void {
    const size = new Size(ZoomControls.WIDTH_, ZoomControls.HEIGHT_);
    const place = cornerPlace(this.workspace_, size, ZoomControls.MARGIN_SIDE_, this.bottom_);
    // Without a place the group keeps its last transform.
    if (place) this.svgGroup_?.setAttribute("transform", `translate(${place.x},${place.y})`);
  }

  dispose(): void {
    this.svgGroup_?.remove();
    this.svgGroup_ = null;
  }
}
