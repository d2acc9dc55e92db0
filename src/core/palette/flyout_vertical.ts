import { bindEvent_ } from "../base/bind_events";
import { TOOLBOX_AT_LEFT, TOOLBOX_AT_RIGHT } from "../base/constants";
import { makers } from "../base/makers";
import { BIG_NUM, type Box, boxAround, cornersOf, Rect } from "../base/rect";
import { createSvgElement, noEvent, windowBox } from "../base/utils";
import * as Events from "../model/events";
import type { BlockSvg } from "../view/block/block_svg";
import type { Options } from "../view/options";
import { randomDigits } from "../view/workspace/drawing";
import type { Metrics } from "../view/workspace/workspace_metrics";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";
import { Flyout, hatHeight } from "./flyout_base";
import type { FlyoutButton } from "./flyout_button";
import type { FlyoutItem } from "./flyout_markup";

/** Pixels. */
export const PALETTE_WIDTH = 250;

const CLIP_PATH_ID = "tessaryBlockMenuClipPath";

/** The box beside a palette block by which the host learns what to watch. */
interface FlyoutCheckbox {
  svgRoot: SVGGElement;
  clicked: boolean;
  block: BlockSvg;
}

/** The palette as one column of a fixed width along the left or the right edge. */
export class VerticalFlyout extends Flyout {
  override readonly DEFAULT_WIDTH: number = PALETTE_WIDTH;
  readonly CHECKBOX_SIZE = 25;
  /** On each side, for fingers. */
  readonly CHECKBOX_TOUCH_PADDING = 12;
  readonly CHECKBOX_CORNER_RADIUS = 5;
  readonly CHECKBOX_MARGIN = this.MARGIN;
  readonly CHECKMARK_PATH = checkmarkPath(this.CHECKBOX_SIZE);

  private readonly checkboxes_ = new Map<string, FlyoutCheckbox>();
  private clipRect_: SVGRectElement | null = null;

  constructor(options: Partial<Options>) {
    super(options);
    this.horizontalLayout_ = false;
  }

  override init(targetWorkspace: WorkspaceSvg): void {
    super.init(targetWorkspace);
    this.workspace_.scale = targetWorkspace.scale;
  }

  override createDom(tagName: "svg" | "g"): SVGElement {
    const group = super.createDom(tagName);
    // What lies beyond the view stays out of sight. A palette inside another drawing must not take the clip path of
    // the one around it.
    const isTaken = tagName === "g" || document.getElementById(CLIP_PATH_ID);
    const ending = isTaken ? randomDigits() : "";
    const defs = createSvgElement("defs", {}, group);
    const clipPath = createSvgElement("clipPath", { id: CLIP_PATH_ID + ending }, defs);
    const noRoom = { height: 0, width: 0, y: 0, x: 0 };
    this.clipRect_ = createSvgElement(
      "rect",
      { id: `tessaryBlockMenuClipRect${ending}`, ...noRoom },
      clipPath,
    );
    this.workspace_.svgGroup_.setAttribute("clip-path", `url(#${clipPath.id})`);
    return group;
  }

  // Place and size

  override getMetrics_(): Metrics | null {
    if (!this.isVisible()) return null;
    const { scale, scrollX, scrollY } = this.workspace_;
    const viewHeight = this.height_ - 2 * this.SCROLLBAR_PADDING;
    const box = this.getContentBox_();
    const contentHeight = box.height * scale;
    return {
      viewHeight,
      viewWidth: this.DEFAULT_WIDTH - this.SCROLLBAR_PADDING,
      contentHeight: contentHeight + this.getBottomSpace_(contentHeight, viewHeight),
      contentWidth: box.width * scale + 2 * this.MARGIN,
      viewTop: -scrollY + box.y,
      viewLeft: -scrollX,
      contentTop: box.y,
      contentLeft: box.x,
      absoluteTop: this.SCROLLBAR_PADDING,
      absoluteLeft: 0,
    };
  }

  /** Enough for the last category to reach the top of the view. */
  private getBottomSpace_(contentHeight: number, viewHeight: number): number {
    this.recordCategoryScrollPositions_();
    const [last] = this.categoryScrollPositions.slice(-1);
    const lastHeight = last ? contentHeight - last.position * this.workspace_.scale : viewHeight;
    return lastHeight < viewHeight ? viewHeight - lastHeight : this.MARGIN;
  }

  /** Around all blocks, buttons and labels. */
  protected override getContentBoundingBox_(): Box {
    const blocks = this.workspace_.getBlocksBoundingBox();
    const buttons = this.buttons_.map((button) => {
      const { x, y } = button.getPosition();
      return cornersOf(x, y, button.width, button.height);
    });
    return boxAround([cornersOf(blocks.x, blocks.y, blocks.width, blocks.height), ...buttons]);
  }

  override position(): void {
    const metrics = this.isVisible() && this.targetWorkspace_.getMetrics();
    if (!metrics) return;
    this.width_ = this.DEFAULT_WIDTH;
    this.height_ = Math.max(0, metrics.viewHeight);
    this.setBackgroundPath_(this.width_, this.height_);
    this.clipRect_?.setAttribute("width", `${this.width_ - this.SCROLLBAR_PADDING}px`);
    this.clipRect_?.setAttribute("height", `${Math.max(0, this.height_ - 2 * this.SCROLLBAR_PADDING)}px`);
    this.placeAt_(this.getLeft_(metrics), 0);
  }

  /** With a toolbox, beside its menu, which the view leaves free. */
  private getLeft_({ viewWidth }: Metrics): number {
    const toolbox = this.parentToolbox_;
    if (this.toolboxPosition_ === TOOLBOX_AT_RIGHT) return toolbox ? viewWidth : viewWidth - this.width_;
    return toolbox ? toolbox.getWidth() - this.width_ : 0;
  }

  protected override setBackgroundPath_(width: number, height: number): void {
    const r = this.CORNER_RADIUS;
    const isAtRight = this.toolboxPosition_ === TOOLBOX_AT_RIGHT;
    const corner = (x: number, y: number) => ["a", r, r, 0, 0, isAtRight ? 0 : 1, x, y];
    const inwards = isAtRight ? -r : r;
    const side = Math.max(0, height - 2 * r);
    const path = [
      "M 0,0 h",
      width,
      ...corner(inwards, r),
      "v",
      side,
      ...corner(-inwards, r),
      "h",
      -width,
      "z",
    ];
    this.svgBackground_?.setAttribute("d", path.join(" "));
  }

  // Contents

  protected override clearOldBlocks_(): void {
    super.clearOldBlocks_();
    for (const { svgRoot } of this.checkboxes_.values()) svgRoot.remove();
    this.checkboxes_.clear();
  }

  protected override layout_(contents: readonly FlyoutItem[], gaps: readonly number[]): void {
    let y = this.MARGIN;
    contents.forEach((item, index) => {
      const height =
        item.type === "block" ? this.placeBlock_(item.block, y) : this.placeButton_(item.button, y);
      y += height + gaps[index];
    });
  }

  /** Where items begin: right to left, their right edge. */
  private getStart_(): number {
    return this.RTL ? this.DEFAULT_WIDTH / this.workspace_.scale - this.MARGIN : this.MARGIN;
  }

  /** Returns the height it took. */
  private placeBlock_(block: BlockSvg, y: number): number {
    const size = block.getHeightWidth();
    let x = this.getStart_();
    if (block.hasCheckboxInFlyout()) {
      this.createCheckbox_(block, x, y, size);
      const room = this.CHECKBOX_SIZE + this.CHECKBOX_MARGIN;
      x += this.RTL ? -room : room;
    }
    block.moveBy(x, y + hatHeight(block));
    const rect = this.createRect_(block, this.RTL ? x - size.width : x, y, size);
    this.addBlockListeners_(block.getSvgRoot(), block, rect);
    return size.height + hatHeight(block);
  }

  private placeButton_(button: FlyoutButton, y: number): number {
    button.createDom();
    this.addButton_(button, this.RTL ? this.getStart_() - button.width : this.getStart_(), y);
    return button.height;
  }

  /** The column keeps its size. */
  protected override reflowInternal_(): void {}

  // Checkboxes

  /** Whether the box of this block starts ticked; for the host page to replace. */
  static getCheckboxState(_blockId: string): boolean {
    return false;
  }

  /** @param start Where the row begins: right to left, its right edge. */
  private createCheckbox_(block: BlockSvg, start: number, y: number, { height }: { height: number }): void {
    const { CHECKBOX_SIZE: size, CHECKBOX_TOUCH_PADDING: padding, CHECKBOX_CORNER_RADIUS: radius } = this;
    const x = this.RTL ? start - size : start;
    const svgRoot = createSvgElement("g", {
      transform: `translate(${x}, ${y + height / 2 - size / 2})`,
    });
    const box = { class: "tessaryFlyoutCheckbox", height: size, width: size, rx: radius, ry: radius };
    createSvgElement("rect", box, svgRoot);
    createSvgElement("path", { class: "tessaryFlyoutCheckboxPath", d: this.CHECKMARK_PATH }, svgRoot);
    const touchSize = `${size + 2 * padding}px`;
    const touchPlace = { x: `${-padding}px`, y: `${-padding}px`, height: touchSize, width: touchSize };
    createSvgElement("rect", { class: "tessaryTouchTargetBackground", ...touchPlace }, svgRoot);

    const clicked = VerticalFlyout.getCheckboxState(block.id);
    svgRoot.classList.toggle("checked", clicked);
    this.workspace_.getCanvas().insertBefore(svgRoot, block.getSvgRoot());
    this.checkboxes_.set(block.id, { svgRoot, clicked, block });
  }

  protected override addBlockListeners_(root: SVGElement, block: BlockSvg, rect: SVGRectElement): void {
    super.addBlockListeners_(root, block, rect);
    const checkbox = this.checkboxes_.get(block.id);
    if (!checkbox) return;
    this.listeners_.push(bindEvent_(checkbox.svgRoot, "mousedown", this, this.checkboxClicked_(checkbox)));
  }

  private checkboxClicked_(checkbox: FlyoutCheckbox): (event: Event) => void {
    return (event) => {
      this.setCheckboxState(checkbox.block.id, !checkbox.clicked);
      // The press would begin to scroll the palette.
      noEvent(event);
    };
  }

  override setCheckboxState(blockId: string, value: boolean): void {
    const checkbox = this.checkboxes_.get(blockId);
    if (!checkbox || checkbox.clicked === value) return;
    const oldValue = checkbox.clicked;
    checkbox.clicked = value;
    checkbox.svgRoot.classList.toggle("checked", value);
    Events.fire(new Events.BlockChange(checkbox.block, "checkbox", null, oldValue, value));
  }

  // Pointer

  protected override getWheelDelta_({ deltaY }: WheelEvent): number {
    return deltaY;
  }

  protected override getAngleToWorkspace_(): number {
    return this.toolboxPosition_ === TOOLBOX_AT_LEFT ? 0 : 180;
  }

  /** The palette and all that lies beyond it, at its own height. */
  override getClientRect(): Rect | null {
    if (!this.svgGroup_) return null;
    const { left, top, width, height } = windowBox(this.svgGroup_);
    const start = this.toolboxPosition_ === TOOLBOX_AT_LEFT ? left - BIG_NUM : left;
    return new Rect(start, top, BIG_NUM + width, height);
  }
}

function checkmarkPath(size: number): string {
  const points = [
    [size / 4, size / 2],
    [(5 * size) / 12, (2 * size) / 3],
    [(3 * size) / 4, size / 3],
  ];
  return `M${points.map(([x, y]) => `${x} ${y}`).join("L")}`;
}

makers.verticalFlyout = (options) => new VerticalFlyout(options);
