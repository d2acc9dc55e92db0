import { TOOLBOX_AT_BOTTOM, TOOLBOX_AT_TOP } from "../base/constants";
import { makers } from "../base/makers";
import { BIG_NUM, type Box, Rect } from "../base/rect";
import { setAttributes, windowBox } from "../base/utils";
import type { BlockSvg } from "../view/block/block_svg";
import type { Options } from "../view/options";
import { Scrollbar } from "../view/workspace/scrollbar";
import type { Metrics } from "../view/workspace/workspace_metrics";
import { Flyout, hatHeight } from "./flyout_base";
import type { FlyoutItem } from "./flyout_markup";

/** From the top of the palette to blocks, buttons and ordinary labels. */
const ROW_Y = 24;
const GROUP_LABEL_Y = 5;
/** Height of the band above the blocks in which the group labels stand. */
const LABEL_BAND = 24;

interface Place {
  left: number;
  width: number;
}

/** The palette as one row along the top or the bottom edge. It follows the zoom of its target workspace. */
export class HorizontalFlyout extends Flyout {
  constructor(options: Partial<Options>) {
    super(options);
    this.horizontalLayout_ = true;
  }

  override getMetrics_(): Metrics | null {
    if (!this.isVisible()) return null;
    const { scale, scrollX, scrollY } = this.workspace_;
    const { MARGIN, SCROLLBAR_PADDING } = this;
    const isAtTop = this.toolboxPosition_ === TOOLBOX_AT_TOP;
    const box = this.getContentBox_();
    return {
      viewHeight: this.height_ + (isAtTop ? MARGIN : 0),
      viewWidth: this.width_ - 2 * SCROLLBAR_PADDING,
      contentHeight: box.height * scale + 2 * MARGIN,
      contentWidth: box.width * scale + 2 * MARGIN,
      viewTop: -scrollY,
      viewLeft: -scrollX,
      contentTop: box.y,
      contentLeft: box.x,
      absoluteTop: isAtTop ? SCROLLBAR_PADDING : 0,
      absoluteLeft: SCROLLBAR_PADDING,
    };
  }

  protected override getContentBoundingBox_(): Box {
    try {
      return this.workspace_.getCanvas().getBBox();
    } catch {
      // Some browsers refuse for an element that isn't displayed.
      return new DOMRect();
    }
  }

  override position(): void {
    const metrics = this.isVisible() && this.targetWorkspace_.getMetrics();
    if (!metrics) return;
    this.width_ = metrics.viewWidth;
    this.setBackgroundPath_(this.width_ - 2 * this.CORNER_RADIUS, this.height_ - this.CORNER_RADIUS);
    const isAtBottom = this.toolboxPosition_ === TOOLBOX_AT_BOTTOM;
    const offset = isAtBottom ? metrics.viewHeight - this.height_ : 0;
    this.placeAt_(metrics.absoluteLeft, metrics.absoluteTop + offset);
  }

  protected override setBackgroundPath_(width: number, height: number): void {
    const r = this.CORNER_RADIUS;
    const corner = (x: number, y: number) => ["a", r, r, 0, 0, 1, x, y];
    // The corners toward the workspace are round.
    const path =
      this.toolboxPosition_ === TOOLBOX_AT_TOP
        ? ["M 0,0 h", width + 2 * r, "v", height, ...corner(-r, r), "h", -width, ...corner(-r, -r), "z"]
        : [`M 0,${r}`, ...corner(r, -r), "h", width, ...corner(r, r), "v", height, "h", -width - 2 * r, "z"];
    this.svgBackground_?.setAttribute("d", path.join(" "));
  }

  protected override layout_(contents: readonly FlyoutItem[], gaps: readonly number[]): void {
    this.workspace_.scale = this.targetWorkspace_.scale;
    // All of them first: the room of a group depends on the widths of the labels in it.
    for (const item of contents) if (item.type === "button") item.button.createDom();
    const places = arrangeRow(contents, gaps, this.MARGIN);
    if (this.RTL) mirror(places, this.MARGIN);
    contents.forEach((item, index) => {
      const { left } = places[index];
      if (item.type === "block") this.placeBlock_(item.block, left);
      else this.addButton_(item.button, left, isGroupLabel(item) ? GROUP_LABEL_Y : ROW_Y);
    });
  }

  private placeBlock_(block: BlockSvg, left: number): void {
    const size = block.getHeightWidth();
    const y = ROW_Y + hatHeight(block);
    block.moveBy(this.RTL ? left + size.width : left, y);
    const rect = this.createRect_(block, left, y, size);
    this.addBlockListeners_(block.getSvgRoot(), block, rect);
  }

  /** Items stay where they are, also when a block in the row becomes wider. */
  protected override reflowInternal_(blocks: readonly BlockSvg[]): void {
    const { workspace_: workspace, targetWorkspace_: target } = this;
    workspace.scale = target.scale;
    const tallest = Math.max(0, ...blocks.map((block) => block.getHeightWidth().height + hatHeight(block)));
    const rowHeight = tallest + this.MARGIN / 2 + LABEL_BAND;
    const height = rowHeight * workspace.scale + Scrollbar.scrollbarThickness;
    if (height === this.height_) return;
    for (const [block, rect] of this.backgroundButtons_) this.fitRect_(block, rect);
    this.height_ = height;
    target.resize();
  }

  private fitRect_(block: BlockSvg, rect: SVGRectElement): void {
    const { width, height } = block.getHeightWidth();
    const { x, y } = block.getRelativeToSurfaceXY();
    setAttributes(rect, { x: this.RTL ? x - width : x, y, width, height });
  }

  /** A plain mouse wheel scrolls the row too. */
  protected override getWheelDelta_({ deltaX, deltaY }: WheelEvent): number {
    return Math.abs(deltaY) > Math.abs(deltaX) ? deltaY : deltaX;
  }

  protected override getAngleToWorkspace_(): number {
    return this.toolboxPosition_ === TOOLBOX_AT_TOP ? 90 : -90;
  }

  /** The palette and all that lies beyond it, on the whole width of the screen. */
  override getClientRect(): Rect | null {
    if (!this.svgGroup_) return null;
    const { top, height } = windowBox(this.svgGroup_);
    switch (this.toolboxPosition_) {
      case TOOLBOX_AT_TOP:
        return new Rect(-BIG_NUM, top - BIG_NUM, 2 * BIG_NUM, BIG_NUM + height);
      case TOOLBOX_AT_BOTTOM:
        return new Rect(-BIG_NUM, top, 2 * BIG_NUM, BIG_NUM + height);
      default:
        return null;
    }
  }
}

function widthOf(item: FlyoutItem): number {
  return item.type === "block" ? item.block.getHeightWidth().width : item.button.width;
}

function hasWebClass(item: FlyoutItem, name: string): boolean {
  return item.type === "button" && !!item.button.cssClass_?.includes(name);
}

function isGroupLabel(item: FlyoutItem): boolean {
  return hasWebClass(item, "group-label");
}

/** From left to right. Group labels take no room: they stand above the middle of what follows them. */
function arrangeRow(contents: readonly FlyoutItem[], gaps: readonly number[], start: number): Place[] {
  let cursor = start;
  return contents.map((item, index) => {
    const width = widthOf(item);
    const left = cursor;
    if (isGroupLabel(item)) {
      return { left: left + Math.max(0, (groupWidth(contents, gaps, index) - width) / 2), width };
    }
    cursor += width + gaps[index];
    return { left, width };
  });
}

/** From the first item after a group label to the last one before the next label or separator of groups. */
function groupWidth(contents: readonly FlyoutItem[], gaps: readonly number[], labelIndex: number): number {
  let width = 0;
  let gap = 0;
  for (let index = labelIndex + 1; index < contents.length; index++) {
    const item = contents[index];
    if (isGroupLabel(item) || hasWebClass(item, "group-separator")) break;
    width += gap + widthOf(item);
    gap = gaps[index];
  }
  return width;
}

/** Lets the row run from right to left. */
function mirror(places: readonly Place[], margin: number): void {
  const end = Math.max(0, ...places.map(({ left, width }) => left + width)) + margin;
  for (const place of places) place.left = end - place.left - place.width;
}

makers.horizontalFlyout = (options) => new HorizontalFlyout(options);
