import { type BindData, bindEvent_, bindEventWithChecks_, unbindEvent_ } from "../base/bind_events";
import { Themes } from "../base/constants";
import type { Coordinate } from "../base/coordinate";
import { Msg } from "../base/msg";
import type { Box, Rect } from "../base/rect";
import type { Size } from "../base/size";
import { sizes } from "../base/sizes";
import { Tessary } from "../base/tessary";
import type { PointerLikeEvent } from "../base/touch";
import { clamp, createSvgElement, noEvent, setCssTransform, toDegrees } from "../base/utils";
import { blockIsRecyclable } from "../model/blocks_utils";
import { VariableMap } from "../model/variable_map";
import type { ChangeListener } from "../model/workspace";
import type { BlockSvg } from "../view/block/block_svg";
import type { Options } from "../view/options";
import { Scrollbar } from "../view/workspace/scrollbar";
import type { Metrics, ScrollRatio } from "../view/workspace/workspace_metrics";
import { WorkspaceSvg } from "../view/workspace/workspace_svg";
import { closePopups } from "../widgets/chaff";
import type { FlyoutButton } from "./flyout_button";
import { type CategoryScrollPosition, findCategories, selectCategoryAt } from "./flyout_categories";
import type { FlyoutExtensionCategoryHeader } from "./flyout_extension_category_header";
import { type FlyoutContents, type FlyoutItem, type FlyoutMarkup, readMarkup } from "./flyout_markup";
import { createBlock } from "./flyout_taking";
import type { Toolbox } from "./toolbox";

/** Pixels for each line of a mouse wheel that counts in lines. */
const PIXELS_PER_LINE = 10;

/** How far a block's hat rises above its place. */
export function hatHeight(block: BlockSvg): number {
  return block.startHat_ ? sizes.START_HAT_HEIGHT : 0;
}

/**
 * A panel of blocks, labels and buttons, from which blocks are dragged into the target workspace. What it shows lies
 * in a workspace of its own and is measured in that workspace's units; the panel itself is measured in pixels.
 */
export abstract class Flyout {
  /** Closes as soon as a block was taken. */
  autoClose = false;
  readonly DEFAULT_WIDTH?: number;
  readonly CORNER_RADIUS = 0;
  readonly MARGIN = 12;
  /** After an item of a row. */
  readonly GAP_X = 1.5 * this.MARGIN;
  /** Below an item of a column. */
  readonly GAP_Y = this.MARGIN;
  readonly SCROLLBAR_PADDING = 2;
  /** Degrees to either side within which a drag counts as one toward the workspace. */
  readonly dragAngleRange_ = 70;
  /** Of the way that is left, in each frame of an animated scroll. */
  readonly scrollAnimationFraction = 0.3;

  width_ = 0;
  height_ = 0;
  horizontalLayout_: boolean;
  readonly RTL: boolean;
  protected readonly toolboxPosition_: number | undefined;

  workspace_: WorkspaceSvg;
  /** Set by `init`, like the scrollbar. */
  declare targetWorkspace_: WorkspaceSvg;
  scrollbar_: Scrollbar | null = null;
  parentToolbox_: Toolbox | null = null;
  protected svgGroup_: SVGElement | null = null;
  protected svgBackground_: SVGPathElement | null = null;

  buttons_: (FlyoutButton | FlyoutExtensionCategoryHeader)[] = [];
  /** What lies beneath each block. */
  backgroundButtons_ = new Map<BlockSvg, SVGRectElement>();
  /** Blocks of the last showing that this one may use again; empty between showings. */
  recycleBlocks_: BlockSvg[] = [];
  categoryScrollPositions: CategoryScrollPosition[] = [];
  /** Where an animated scroll leads, in pixels. */
  scrollTarget: number | null = null;

  /** Ended by `hide`. */
  protected listeners_: BindData[] = [];
  private eventWrappers_: BindData[] = [];
  private reflowWrapper_: ChangeListener | null = null;
  private isVisible_ = false;
  private containerVisible_ = true;
  private recyclingEnabled_ = true;
  /** In whose language the blocks are. */
  private shownMessages_ = Msg;
  private isPlacing_ = false;
  /** How far a mirrored row is scrolled, in pixels: its start is where its content ends. */
  private wayFromEnd_ = 0;
  private contentBox_: Box | null = null;
  private animationFrame_ = 0;

  constructor(options: Partial<Options>) {
    this.RTL = !!options.RTL;
    this.horizontalLayout_ = !!options.horizontalLayout;
    this.toolboxPosition_ = options.toolboxPosition;
    const workspace = new WorkspaceSvg({
      ...options,
      getMetrics: () => this.getMetrics_(),
      setMetrics: (ratio) => this.setMetrics_(ratio),
    });
    workspace.isFlyout = true;
    // The first block of each type gets the type as its id, by which the next showing finds it again.
    workspace.newBlock = (type, id) =>
      WorkspaceSvg.prototype.newBlock.call(workspace, type, id || (type ?? undefined));
    this.workspace_ = workspace;
  }

  // What a row and a column do each in its own way

  /** Null while the palette is hidden. */
  abstract getMetrics_(): Metrics | null;
  /** Around all that the palette shows. */
  protected abstract getContentBoundingBox_(): Box;
  /** Puts the palette at its edge of the target workspace. */
  abstract position(): void;
  protected abstract setBackgroundPath_(width: number, height: number): void;
  /** Places the items, with the gap of the same index after each. */
  protected abstract layout_(contents: readonly FlyoutItem[], gaps: readonly number[]): void;
  /** Fits the palette to its blocks after one of them changed. */
  protected abstract reflowInternal_(blocks: readonly BlockSvg[]): void;
  /** Where a dropped block is deleted, in client pixels. */
  abstract getClientRect(): Rect | null;
  /** Pixels, or lines, by which a turn of the wheel scrolls. */
  protected abstract getWheelDelta_(event: WheelEvent): number;
  /** Degrees: 0 leads to the right, 90 down. */
  protected abstract getAngleToWorkspace_(): number;

  /** Only a column has check-boxes. */
  setCheckboxState(_blockId: string, _value: boolean): void {}

  // Life

  /** The owner places the element: "svg" beside the workspace's drawing, "g" inside another drawing. */
  createDom(tagName: "svg" | "g"): SVGElement {
    const group: SVGElement = createSvgElement(tagName, { class: "tessaryFlyout" });
    group.style.display = "none";
    this.svgBackground_ = createSvgElement("path", { class: "tessaryFlyoutBackground" }, group);
    group.appendChild(this.workspace_.createDom());
    this.svgGroup_ = group;
    return group;
  }

  /** To be called once the element is in the page. */
  init(targetWorkspace: WorkspaceSvg): void {
    const { workspace_: workspace, svgGroup_: group } = this;
    this.targetWorkspace_ = targetWorkspace;
    workspace.targetWorkspace = targetWorkspace;
    this.scrollbar_ = new Scrollbar(workspace, this.horizontalLayout_, false, "tessaryFlyoutScrollbar");
    this.position();
    if (group) {
      this.eventWrappers_.push(
        bindEventWithChecks_(group, "wheel", this, this.wheel_),
        bindEventWithChecks_(group, "mousedown", this, this.onMouseDown_),
      );
    }
    workspace.getGesture = (event) => targetWorkspace.getGesture(event);
    workspace.variableMap_ = targetWorkspace.getVariableMap();
    workspace.createPotentialVariableMap();
  }

  dispose(): void {
    this.hide();
    this.endScrollAnimation_();
    this.eventWrappers_.forEach(unbindEvent_);
    this.scrollbar_?.dispose();
    // The workspace empties its variables as it goes, and these are the target's.
    this.workspace_.variableMap_ = new VariableMap(this.workspace_);
    this.workspace_.targetWorkspace = null;
    this.workspace_.dispose();
    this.svgGroup_?.remove();
    this.scrollbar_ = this.parentToolbox_ = this.svgGroup_ = this.svgBackground_ = null;
    Object.assign(this, { workspace_: null, targetWorkspace_: null });
  }

  setParentToolbox(toolbox: Toolbox): void {
    this.parentToolbox_ = toolbox;
  }

  /** A row has no width of its own. */
  getWidth(): number | undefined {
    return this.DEFAULT_WIDTH;
  }

  getHeight(): number {
    return this.height_;
  }

  getWorkspace(): WorkspaceSvg {
    return this.workspace_;
  }

  // Visibility: the palette shows while neither itself nor the workspace around it is hidden

  isVisible(): boolean {
    return this.isVisible_;
  }

  setVisible(visible: boolean): void {
    if (visible === this.isVisible_) return;
    this.isVisible_ = visible;
    this.updateDisplay_();
  }

  setContainerVisible(visible: boolean): void {
    if (visible === this.containerVisible_) return;
    this.containerVisible_ = visible;
    this.updateDisplay_();
  }

  addStyle(className: string): void {
    this.svgGroup_?.classList.add(className);
  }

  removeStyle(className: string): void {
    this.svgGroup_?.classList.remove(className);
  }

  private updateDisplay_(): void {
    const isShown = this.isVisible_ && this.containerVisible_;
    if (this.svgGroup_) this.svgGroup_.style.display = isShown ? "block" : "none";
    this.scrollbar_?.setContainerVisible(isShown);
  }

  // Contents

  /** Fills the palette anew. Names of generated categories in the list are replaced by what they hold. */
  show(markup: FlyoutMarkup): void {
    this.workspace_.withoutResizes(() => {
      this.hide();
      this.clearOldBlocks_();
      this.setVisible(true);
      this.fill_(markup);
    });
    this.reflow();
    this.position();
    this.reflowWrapper_ = this.workspace_.addChangeListener(() => this.reflow());
    this.recordCategoryScrollPositions_();
  }

  private fill_(markup: FlyoutMarkup): void {
    const { contents, gaps } = this.build_(markup);
    this.layout_(contents, gaps);
    if (!this.svgBackground_) return;
    const removeHighlight = () => {
      for (const block of this.workspace_.getTopBlocks()) block.removeSelect();
    };
    this.listeners_.push(bindEvent_(this.svgBackground_, "mouseover", null, removeHighlight));
  }

  private build_(markup: FlyoutMarkup): FlyoutContents {
    try {
      return readMarkup(this, markup);
    } finally {
      this.emptyRecycleBlocks_();
    }
  }

  /** What it shows stays until the next `show`. */
  hide(): void {
    if (!this.isVisible_) return;
    this.setVisible(false);
    this.listeners_.forEach(unbindEvent_);
    this.listeners_ = [];
    if (this.reflowWrapper_) this.workspace_.removeChangeListener(this.reflowWrapper_);
    this.reflowWrapper_ = null;
  }

  setRecyclingEnabled(enabled: boolean): void {
    this.recyclingEnabled_ = enabled;
  }

  protected clearOldBlocks_(): void {
    for (const block of this.workspace_.getTopBlocks()) {
      if (this.canRecycle_(block)) this.recycleBlock_(block);
      else block.dispose(false, false);
    }
    for (const rect of this.backgroundButtons_.values()) rect.remove();
    this.backgroundButtons_.clear();
    for (const button of this.buttons_) button.dispose();
    this.buttons_ = [];
    this.workspace_.getPotentialVariableMap()?.clear();
    this.shownMessages_ = Msg;
  }

  private canRecycle_(block: BlockSvg): boolean {
    // A block keeps the looks of the theme under which it was made.
    const hasPresentLooks = !!block.catFace_ === (Tessary.theme === Themes.CAT_BLOCKS);
    const hasPresentLanguage = this.shownMessages_ === Msg;
    return this.recyclingEnabled_ && hasPresentLooks && hasPresentLanguage && blockIsRecyclable(block);
  }

  private recycleBlock_(block: BlockSvg): void {
    const { x, y } = block.getRelativeToSurfaceXY();
    block.moveBy(-x, -y);
    this.recycleBlocks_.push(block);
  }

  private emptyRecycleBlocks_(): void {
    for (const block of this.recycleBlocks_) block.dispose(false, false);
    this.recycleBlocks_ = [];
  }

  reflow(): void {
    const listener = this.reflowWrapper_;
    // Fitting the palette may move blocks, which would call for the next reflow.
    if (listener) this.workspace_.removeChangeListener(listener);
    this.contentBox_ = null;
    try {
      this.reflowInternal_(this.workspace_.getTopBlocks());
    } finally {
      if (listener) this.workspace_.addChangeListener(listener);
    }
  }

  /** An invisible ground beneath a block: presses in the block's gaps take the block too. */
  protected createRect_(block: BlockSvg, x: number, y: number, size: Size): SVGRectElement {
    const { width, height } = size;
    const rect = createSvgElement("rect", { "fill-opacity": 0, x, y, width, height });
    // The canvas watches the pointer and asks what is under it.
    Object.assign(rect, { tooltip: block });
    this.workspace_.getCanvas().insertBefore(rect, block.getSvgRoot());
    this.backgroundButtons_.set(block, rect);
    return rect;
  }

  /** Takes a button or label that has its drawing. */
  protected addButton_(button: FlyoutButton, x: number, y: number): void {
    button.moveTo(x, y);
    button.show();
    if (button.svgGroup_) {
      this.listeners_.push(bindEventWithChecks_(button.svgGroup_, "mousedown", this, this.onMouseDown_));
    }
    this.buttons_.push(button);
  }

  // Taking a block: a press goes to the gesture of the target workspace, which asks for the new block

  protected addBlockListeners_(root: SVGElement, block: BlockSvg, rect: SVGRectElement): void {
    const take = this.blockMouseDown_(block);
    for (const element of [root, rect]) {
      this.listeners_.push(
        bindEventWithChecks_(element, "mousedown", null, take),
        bindEvent_(element, "mouseover", block, block.addSelect),
        bindEvent_(element, "mouseout", block, block.removeSelect),
      );
    }
  }

  blockMouseDown_(block: BlockSvg): (event: PointerLikeEvent) => void {
    return (event) => {
      const gesture = this.targetWorkspace_.getGesture(event);
      gesture?.setStartBlock(block);
      gesture?.handleFlyoutStart(event, this);
    };
  }

  onMouseDown_(event: PointerLikeEvent): void {
    this.targetWorkspace_.getGesture(event)?.handleFlyoutStart(event, this);
  }

  /** Copies a palette block, with the stack below it, to the same place on the screen in the target workspace. */
  createBlock(originalBlock: BlockSvg): BlockSvg {
    return createBlock(this, originalBlock);
  }

  /** By the pixels a pointer has moved since its press. */
  isDragTowardWorkspace(delta: Coordinate): boolean {
    const angle = toDegrees(Math.atan2(delta.y, delta.x));
    const difference = Math.abs(angle - this.getAngleToWorkspace_());
    return Math.min(difference, 360 - difference) < this.dragAngleRange_;
  }

  // Scrolling

  /** False while everything fits into the palette. */
  isScrollable(): boolean {
    return this.scrollbar_?.isVisible() ?? false;
  }

  getScrollPos(): number {
    return this.getScrollOffset_() / this.workspace_.scale;
  }

  setScrollPos(position: number): void {
    this.scrollbar_?.set(position * this.workspace_.scale);
  }

  scrollToStart(): void {
    this.scrollbar_?.set(this.isMirroredRow_() ? Number.POSITIVE_INFINITY : 0);
    // A hidden palette can't be scrolled.
    this.wayFromEnd_ = 0;
  }

  /** Scrolls there in an animation. */
  scrollTo(position: number): void {
    this.scrollTarget = this.keepInRange_(position * this.workspace_.scale - this.getReadingEdge_());
    this.stepScrollAnimation();
  }

  /** Where in the view reading begins, in pixels: at its left or upper edge, but in a mirrored row at the right one. */
  private getReadingEdge_(): number {
    return this.isMirroredRow_() ? (this.getMetrics_()?.viewWidth ?? 0) : 0;
  }

  private isMirroredRow_(): boolean {
    return this.horizontalLayout_ && this.RTL;
  }

  /** How far the view is scrolled past a position, in the direction of reading. */
  getWayPast(position: number, offset = this.getScrollOffset_()): number {
    const way = (offset + this.getReadingEdge_()) / this.workspace_.scale - position;
    return this.isMirroredRow_() ? -way : way;
  }

  /** Pixels. */
  private getScrollOffset_(): number {
    return -(this.horizontalLayout_ ? this.workspace_.scrollX : this.workspace_.scrollY);
  }

  /** Kept until the contents change: measuring at each step of a scroll would lay out the page each time. */
  protected getContentBox_(): Box {
    if (this.contentBox_) return this.contentBox_;
    const box = this.getContentBoundingBox_();
    // What isn't displayed has no size yet.
    if (box.width) this.contentBox_ = box;
    return box;
  }

  private keepInRange_(offset: number): number {
    return clamp(offset, 0, this.getFarthestOffset_());
  }

  private getFarthestOffset_(): number {
    const metrics = this.getMetrics_();
    if (!metrics) return 0;
    const { contentWidth, viewWidth, contentHeight, viewHeight } = metrics;
    return this.horizontalLayout_ ? contentWidth - viewWidth : contentHeight - viewHeight;
  }

  stepScrollAnimation(): void {
    cancelAnimationFrame(this.animationFrame_);
    if (this.scrollTarget === null) return;
    const start = this.getScrollOffset_();
    const way = this.scrollTarget - start;
    if (Math.abs(way) < 1) {
      this.scrollbar_?.set(this.scrollTarget);
      this.scrollTarget = null;
      return;
    }
    this.scrollbar_?.set(start + way * this.scrollAnimationFraction);
    // The content may have become shorter on the way.
    if (this.getScrollOffset_() === start) this.scrollTarget = null;
    else this.animationFrame_ = requestAnimationFrame(() => this.stepScrollAnimation());
  }

  private endScrollAnimation_(): void {
    this.scrollTarget = null;
    cancelAnimationFrame(this.animationFrame_);
  }

  wheel_(event: WheelEvent): void {
    this.endScrollAnimation_();
    const delta = this.getWheelDelta_(event);
    if (delta) {
      const pixels = event.deltaMode === WheelEvent.DOM_DELTA_LINE ? delta * PIXELS_PER_LINE : delta;
      this.scrollbar_?.set(this.keepInRange_(this.getScrollOffset_() + pixels));
      closePopups();
    }
    noEvent(event);
  }

  setMetrics_(ratio: ScrollRatio): void {
    const metrics = this.getMetrics_();
    if (!metrics) return;
    const { workspace_: workspace } = this;
    // A mirrored row that doesn't fill the view stands at its right edge.
    const indent = this.isMirroredRow_() ? Math.max(0, metrics.viewWidth - metrics.contentWidth) : 0;
    if (typeof ratio.x === "number") workspace.scrollX = indent - metrics.contentWidth * ratio.x;
    if (typeof ratio.y === "number") workspace.scrollY = -metrics.contentHeight * ratio.y;
    workspace.translate(workspace.scrollX + metrics.absoluteLeft, workspace.scrollY + metrics.absoluteTop);
    if (this.isPlacing_) return;
    this.wayFromEnd_ = this.getFarthestOffset_() - this.getScrollOffset_();
    this.selectCategoryByScrollPosition(this.getScrollOffset_());
  }

  /** Puts the element and its scrollbar there, in pixels, and leaves what is in view. */
  protected placeAt_(x: number, y: number): void {
    const { svgGroup_: group, scrollbar_: scrollbar } = this;
    if (group) {
      group.setAttribute("width", String(this.width_));
      group.setAttribute("height", String(this.height_));
      setCssTransform(group, `translate(${x}px,${y}px)`);
      // A host page may keep it unseen until it has its place.
      group.style.opacity = "1";
    }
    if (!scrollbar) return;
    const offset = this.getScrollOffset_();
    this.isPlacing_ = true;
    try {
      scrollbar.setOrigin(x, y);
      scrollbar.resize();
      // The bar has counted from the first item, not from the content's edge.
      scrollbar.set(this.isMirroredRow_() ? this.getFarthestOffset_() - this.wayFromEnd_ : offset);
    } finally {
      this.isPlacing_ = false;
    }
  }

  // Categories, for a toolbox that shows them all in this palette

  recordCategoryScrollPositions_(): void {
    this.categoryScrollPositions = findCategories(this);
  }

  /** Selects the category at this offset, in pixels, in the toolbox. */
  selectCategoryByScrollPosition(offset: number): void {
    selectCategoryAt(this, offset);
  }
}
