import { assert } from "../../base/assert";
import { type BindData, bindEventWithChecks_, unbindEvent_ } from "../../base/bind_events";
import {
  BROADCAST_MESSAGE_VARIABLE_TYPE,
  type DeleteArea,
  PROCEDURE_CATEGORY_NAME,
  VARIABLE_CATEGORY_NAME,
} from "../../base/constants";
import { Coordinate } from "../../base/coordinate";
import { makers } from "../../base/makers";
import type { Box, Rect } from "../../base/rect";
import { Tessary } from "../../base/tessary";
import * as Touch from "../../base/touch";
import {
  createSvgElement,
  getInjectionDivXY_,
  getRelativeXY,
  getScreenMatrix,
  is3dSupported,
} from "../../base/utils";
import type { WorkspaceCommentSvg } from "../../bubbles/workspace_comment_svg";
import type { ZorbicBlockComment } from "../../bubbles/zorbic_block_comment";
import type { Gesture } from "../../gestures/gesture";
import { ConnectionDB } from "../../model/connection_db";
import * as Procedures from "../../model/procedures";
import type { VariableModel } from "../../model/variable_model";
import { Workspace } from "../../model/workspace";
import { workspaces } from "../../model/workspace_db";
import type { Flyout } from "../../palette/flyout_base";
import type { FlyoutButton } from "../../palette/flyout_button";
import type { Toolbox } from "../../palette/toolbox";
import { hideChaff } from "../../widgets/chaff";
import * as Tooltip from "../../widgets/tooltip";
import { BlockSvg } from "../block/block_svg";
import * as menu from "../menus/workspace_menu";
import * as paste from "../menus/workspace_paste";
import type { Options } from "../options";
import type { ViewKeeper } from "../places/keep_in_view";
import type { BlockDragSurfaceSvg } from "./block_drag_surface";
import { Grid } from "./grid";
import { Scrollbar, type ScrollbarPair } from "./scrollbar";
import { svgSize } from "./svg_resize";
import { Trashcan } from "./trashcan";
import { WorkspaceAudio } from "./workspace_audio";
import * as deleteAreas from "./workspace_delete_areas";
import type { WorkspaceDragSurfaceSvg } from "./workspace_drag_surface_svg";
import * as view from "./workspace_metrics";
import * as pointer from "./workspace_pointer";
import * as running from "./workspace_running";
import * as scrolling from "./workspace_scrolling";
import * as toolboxes from "./workspace_toolbox";
import { ZoomControls } from "./zoom_controls";

export type ButtonCallback = (button: FlyoutButton) => void;
type CategoryCallback = (workspace: WorkspaceSvg) => Element[];

// One table of each kind for all workspaces: a palette finds what was registered on the workspace it feeds.
const buttonCallbacks = new Map<string, ButtonCallback>();
const categoryCallbacks = new Map<string, CategoryCallback>([
  [VARIABLE_CATEGORY_NAME, (workspace) => makers.dataCategory(workspace)],
  [PROCEDURE_CATEGORY_NAME, Procedures.flyoutCategory],
]);

/** The workspace on the screen: of the editor itself, of a palette, or of a mutator's bubble. */
export class WorkspaceSvg extends Workspace {
  declare connectionDBList: ConnectionDB[];
  override rendered = true;

  getMetrics: () => view.Metrics | null;
  /** Scrolls to fractions of the content. */
  setMetrics: (ratio: view.ScrollRatio) => void;

  declare targetWorkspace: WorkspaceSvg | null;

  /** Pixels for each workspace unit. */
  scale = 1;
  /** Where the canvases lie, in pixels. */
  scrollX = 0;
  scrollY = 0;
  startScrollX = 0;
  startScrollY = 0;
  startDragMetrics: view.Metrics | null = null;
  dragDeltaXY_: Coordinate | null = null;

  // The layers: made by `createDom`, and used by nobody before it.
  declare svgGroup_: SVGGElement;
  declare svgBackground_: SVGRectElement | undefined;
  declare svgBlockCanvas_: SVGGElement;
  declare svgBubbleCanvas_: SVGGElement;

  toolbox_: Toolbox | null = null;
  flyout_: Flyout | null = null;
  trashcan: Trashcan | null = null;
  zoomControls_: ZoomControls | null = null;
  scrollbar: ScrollbarPair | null = null;
  /** Without scrollbars: whether all of a row is kept in view, and not only its first block. */
  keepsRowsWhole = false;
  /** Without scrollbars: what the page lays over the canvas. Nothing stays under it. */
  covers: readonly Element[] = [];
  viewKeeper_: ViewKeeper | null = null;
  grid_: Grid | null = null;
  audioManager_: WorkspaceAudio;
  readonly blockDragSurface_: BlockDragSurfaceSvg | null;

  currentGesture_: Gesture | null = null;
  highlightedBlocks_: BlockSvg[] = [];
  /** Client pixels, recorded so that a drag needs no layout. */
  blocksArea_: Rect | null = null;
  /** Where a dropped block stays in the workspace, unless it is deleted. */
  dropArea_: Rect | null = null;
  deleteAreaTrash_: Rect | null = null;
  deleteAreaToolbox_: Rect | null = null;

  private readonly workspaceDragSurface_: WorkspaceDragSurfaceSvg | null;
  private isDragSurfaceActive_ = false;
  private isVisible_ = true;
  private resizesEnabled_ = true;
  private toolboxRefreshEnabled_ = true;
  private missesToolboxRefresh_ = false;
  private resizeHandlerWrapper_: BindData | null = null;
  private injectionDiv_: HTMLElement | null = null;
  private cachedParentSvg_: SVGSVGElement | null = null;
  private inverseScreenCTM_: DOMMatrix | null = null;
  private inverseScreenCTMDirty_ = true;
  private flyoutButtonCallbacks_ = buttonCallbacks;
  private toolboxCategoryCallbacks_ = categoryCallbacks;

  constructor(
    options: Partial<Options>,
    blockDragSurface?: BlockDragSurfaceSvg | null,
    workspaceDragSurface?: WorkspaceDragSurfaceSvg | null,
  ) {
    super(options);
    this.getMetrics = options.getMetrics ?? (() => this.getTopLevelWorkspaceMetrics_());
    this.setMetrics = options.setMetrics ?? ((ratio) => this.setTopLevelWorkspaceMetrics_(ratio));
    ConnectionDB.init(this);
    this.blockDragSurface_ = blockDragSurface ?? null;
    this.workspaceDragSurface_ = (is3dSupported() && workspaceDragSurface) || null;
    this.audioManager_ = new WorkspaceAudio(options.parentWorkspace);
    if (options.gridPattern && options.gridOptions)
      this.grid_ = new Grid(options.gridPattern, options.gridOptions);
  }

  // --- Layers and chrome

  /** Builds the layers; the caller puts the group where it belongs. */
  createDom(backgroundClass?: string): SVGGElement {
    this.svgGroup_ = createSvgElement("g", { class: "tessaryWorkspace" });
    if (backgroundClass) this.addBackground(backgroundClass);
    this.svgBlockCanvas_ = createSvgElement("g", { class: "tessaryBlockCanvas" }, this.svgGroup_);
    Tooltip.bindMouseEvents(this.svgBlockCanvas_);
    this.svgBubbleCanvas_ = createSvgElement("g", { class: "tessaryBubbleCanvas" }, this.svgGroup_);

    const { hasTrashcan, hasCategories, zoomOptions } = this.options;
    let bottom = Scrollbar.scrollbarThickness;
    if (hasTrashcan) bottom = this.addTrashcan_(bottom);
    if (zoomOptions?.controls) this.addZoomControls_(bottom);
    if (!this.isFlyout) {
      bindEventWithChecks_(this.svgGroup_, "mousedown", this, this.onMouseDown_);
      for (const surface of [this.blockDragSurface_, this.workspaceDragSurface_]) {
        // The pointer is not followed from here on: without a gesture nobody would forget it again.
        if (surface)
          bindEventWithChecks_(surface.SVG_, "mousedown", this, this.onDragSurfaceMouseDown_, true);
      }
      if (zoomOptions?.wheel) bindEventWithChecks_(this.svgGroup_, "wheel", this, this.onMouseWheel_);
    }
    if (hasCategories) this.toolbox_ = makers.toolbox(this);
    this.grid_?.update(this.scale);
    this.updateStackGlowScale_();
    this.recordCachedAreas();
    return this.svgGroup_;
  }

  private addBackground(className: string): void {
    const attributes = { height: "100%", width: "100%", class: className };
    this.svgBackground_ = createSvgElement("rect", attributes, this.svgGroup_);
    if (className === "tessaryMainBackground" && this.grid_) {
      this.svgBackground_.style.fill = `url(#${this.grid_.getPatternId()})`;
    }
  }

  /** Gives the distance from the bottom edge at which the next control may start. */
  addTrashcan_(bottom: number): number {
    this.trashcan = new Trashcan(this);
    this.svgGroup_.insertBefore(this.trashcan.createDom(), this.svgBlockCanvas_);
    return this.trashcan.init(bottom);
  }

  addZoomControls_(bottom: number): number {
    this.zoomControls_ = new ZoomControls(this);
    this.svgGroup_.appendChild(this.zoomControls_.createDom());
    return this.zoomControls_.init(bottom);
  }

  /** A palette that runs along this workspace's layout. */
  createFlyout_(): Flyout {
    const { disabledPatternId, oneBasedIndex, toolboxPosition, stackGlowFilterId } = this.options;
    const options: Partial<Options> = {
      disabledPatternId,
      parentWorkspace: this,
      RTL: this.RTL,
      oneBasedIndex,
      horizontalLayout: this.horizontalLayout,
      toolboxPosition,
      stackGlowFilterId,
    };
    return this.horizontalLayout ? makers.horizontalFlyout(options) : makers.verticalFlyout(options);
  }

  /** Gives this workspace a palette of its own; the caller puts its element where it belongs. */
  addFlyout_(tagName: "svg" | "g"): SVGElement {
    this.flyout_ = this.createFlyout_();
    this.flyout_.autoClose = false;
    return this.flyout_.createDom(tagName);
  }

  override dispose(): void {
    // While it can still draw: a preview that goes brings back the default value that it covered.
    this.cancelCurrentGesture();
    this.rendered = false;
    // A scrollbar that is being dragged holds the canvases.
    this.resetDragSurface();
    super.dispose();
    this.svgGroup_?.remove();
    this.toolbox_?.dispose();
    this.flyout_?.dispose();
    this.trashcan?.dispose();
    this.scrollbar?.dispose();
    this.zoomControls_?.dispose();
    this.audioManager_.dispose();
    this.blockDragSurface_?.dispose();
    this.workspaceDragSurface_?.dispose();
    this.toolbox_ = this.flyout_ = this.trashcan = this.scrollbar = this.zoomControls_ = this.grid_ = null;
    this.flyoutButtonCallbacks_ = new Map();
    this.toolboxCategoryCallbacks_ = new Map();
    if (!this.options.parentWorkspace) this.cachedParentSvg_?.parentElement?.remove();
    if (this.resizeHandlerWrapper_) unbindEvent_(this.resizeHandlerWrapper_);
    this.resizeHandlerWrapper_ = null;
    this.viewKeeper_?.observer.disconnect();
    if (Tessary.mainWorkspace === this) Tessary.mainWorkspace = findLatestEditor();
  }

  /** Hands over the window's resize listener, which ends with this workspace. */
  setResizeHandlerWrapper(bindData: BindData): void {
    this.resizeHandlerWrapper_ = bindData;
  }

  getCanvas(): SVGGElement {
    return this.svgBlockCanvas_;
  }

  getBubbleCanvas(): SVGGElement {
    return this.svgBubbleCanvas_;
  }

  getBlockDragSurface(): BlockDragSurfaceSvg | null {
    return this.blockDragSurface_;
  }

  getToolbox(): Toolbox | null {
    return this.toolbox_;
  }

  override getFlyout(): Flyout | null {
    return this.flyout_ ?? this.toolbox_?.flyout_ ?? null;
  }

  getAudioManager(): WorkspaceAudio {
    return this.audioManager_;
  }

  getGrid(): Grid | null {
    return this.grid_;
  }

  /** The drawing that this workspace lies in. There is none only while its group is not yet in the page. */
  getParentSvg(): SVGSVGElement {
    this.cachedParentSvg_ ??= this.svgGroup_?.closest("svg") ?? null;
    return this.cachedParentSvg_ as SVGSVGElement;
  }

  /** The editor's container in the host page; the same holds for it. */
  getInjectionDiv(): HTMLElement {
    this.injectionDiv_ ??= this.svgGroup_?.closest<HTMLElement>(".injectionDiv") ?? null;
    return this.injectionDiv_ as HTMLElement;
  }

  // --- Place and size

  /** Places the canvases, in pixels. */
  translate(x: number, y: number): void {
    if (this.isDragSurfaceActive_) this.workspaceDragSurface_?.translateSurface(x, y);
    else this.placeCanvases(x, y);
    this.blockDragSurface_?.translateAndScaleGroup(x, y, this.scale);
  }

  private placeCanvases(x: number, y: number): void {
    const transform = `translate(${x},${y}) scale(${this.scale})`;
    this.svgBlockCanvas_.setAttribute("transform", transform);
    this.svgBubbleCanvas_.setAttribute("transform", transform);
  }

  /** Puts the canvases on the surface that a drag of the whole workspace moves. */
  setupDragSurface(): void {
    // Still active when the end of the last drag got lost outside the page.
    if (!this.workspaceDragSurface_ || this.isDragSurfaceActive_) return;
    const svg = this.getParentSvg();
    if (!svg) return;
    this.isDragSurfaceActive_ = true;
    const { x, y } = getRelativeXY(this.svgBlockCanvas_);
    const { width, height } = svgSize(svg);
    this.workspaceDragSurface_.setContentsAndShow(
      this.svgBlockCanvas_,
      this.svgBubbleCanvas_,
      this.svgBlockCanvas_.previousElementSibling,
      width,
      height,
      this.scale,
    );
    this.workspaceDragSurface_.translateSurface(x, y);
  }

  resetDragSurface(): void {
    if (!this.workspaceDragSurface_ || !this.isDragSurfaceActive_) return;
    this.isDragSurfaceActive_ = false;
    const { x, y } = this.workspaceDragSurface_.getSurfaceTranslation();
    this.workspaceDragSurface_.clearAndHide(this.svgGroup_);
    this.placeCanvases(x, y);
  }

  /** After the editor changed its size. */
  resize(): void {
    this.toolbox_?.position();
    this.flyout_?.position();
    this.trashcan?.position();
    this.zoomControls_?.position();
    this.scrollbar?.resize();
    this.updateScreenCalculations_();
  }

  /** After the content changed its size. */
  resizeContents(): void {
    if (!this.resizesEnabled_ || !this.rendered) return;
    this.scrollbar?.resize();
    this.updateInverseScreenCTM();
  }

  isVisible(): boolean {
    return this.isVisible_;
  }

  setVisible(visible: boolean): void {
    this.scrollbar?.setContainerVisible(visible);
    this.getFlyout()?.setContainerVisible(visible);
    const display = visible ? "block" : "none";
    const svg = this.getParentSvg();
    if (svg) svg.style.display = display;
    if (this.toolbox_?.HtmlDiv) this.toolbox_.HtmlDiv.style.display = display;
    if (visible) {
      this.render();
      this.resize();
    } else {
      hideChaff(true);
    }
    this.isVisible_ = visible;
  }

  render(): void {
    // From the last to the first, so that each block is drawn after the blocks inside it.
    for (const block of this.getAllBlocks().reverse()) block.render(false);
  }

  /** The view's width in workspace units, by which saved positions are mirrored from right to left. */
  override getWidth(): number {
    const metrics = this.getMetrics();
    return metrics ? metrics.viewWidth / this.scale : 0;
  }

  getInverseScreenCTM(): DOMMatrix | null {
    // Worked out only when a pointer's place is needed: the browser may have to lay out the page for it.
    const svg = this.inverseScreenCTMDirty_ && this.getParentSvg();
    if (svg) {
      this.inverseScreenCTM_ = getScreenMatrix(svg).inverse();
      this.inverseScreenCTMDirty_ = false;
    }
    return this.inverseScreenCTM_;
  }

  /** Pixels of the window for each pixel of the editor: a host page may show it smaller or larger, as slides are. */
  getPageZoom(): number {
    const { parentWorkspace } = this.options;
    return parentWorkspace ? parentWorkspace.getPageZoom() : 1 / (this.getInverseScreenCTM()?.a || 1);
  }

  /** Pixels of the window for each unit of the workspace. */
  getScreenScale(): number {
    return this.scale * this.getPageZoom();
  }

  updateInverseScreenCTM(): void {
    this.inverseScreenCTMDirty_ = true;
  }

  updateScreenCalculations_(): void {
    this.updateInverseScreenCTM();
    this.recordCachedAreas();
  }

  /** For each press: whatever scrolls or grows around the editor moves it on the page. */
  updateScreenCalculationsIfScrolled(): void {
    if (!deleteAreas.isWhereRecorded(this)) this.updateScreenCalculations_();
  }

  /** An element's place in the drawing, in pixels. */
  getSvgXY(element: Element): Coordinate {
    const canvases: Element[] = [this.svgBlockCanvas_, this.svgBubbleCanvas_];
    let scale = canvases.some((canvas) => canvas.contains(element)) ? this.scale : 1;
    const place = new Coordinate();
    const svg = this.getParentSvg();
    for (let current: Element | null = element; current && current !== svg; current = current.parentElement) {
      if (canvases.includes(current)) scale = 1;
      const offset = getRelativeXY(current);
      place.translate(offset.x * scale, offset.y * scale);
    }
    return place;
  }

  /** The workspace's origin in the editor's container, in pixels. */
  getOriginOffsetInPixels(): Coordinate {
    return getInjectionDivXY_(this.svgBlockCanvas_);
  }

  // --- Metrics, scrolling and zoom

  getTopLevelWorkspaceMetrics_(): view.Metrics {
    return view.getTopLevelWorkspaceMetrics(this);
  }

  setTopLevelWorkspaceMetrics_(ratio: view.ScrollRatio): void {
    view.setTopLevelWorkspaceMetrics(this, ratio);
  }

  override getBlocksBoundingBox(): Box {
    return view.getBlocksBoundingBox(this);
  }

  /** Only a workspace with scrollbars can be dragged. */
  isDraggable(): boolean {
    return !!this.scrollbar;
  }

  /** A block that another finger holds meanwhile is dropped first: that is the last thing that was done. */
  override undo(redo: boolean): void {
    this.cancelCurrentGesture();
    // Or an open text editor would write its text back when it closes.
    hideChaff(true);
    // In between, something may lie far outside: the canvas would scroll there.
    this.withoutResizes(() => this.withOneToolboxRefresh(() => super.undo(redo)));
  }

  override isDragging(): boolean {
    return this.currentGesture_?.isDragging() ?? false;
  }

  scroll(x: number, y: number): void {
    scrolling.scroll(this, x, y);
  }

  onMouseWheel_(event: WheelEvent): void {
    scrolling.onMouseWheel(this, event);
  }

  zoom(x: number, y: number, amount: number): void {
    scrolling.zoom(this, x, y, amount);
  }

  /** One step: 1 zooms in, -1 zooms out. */
  zoomCenter(type: number): void {
    scrolling.zoomCenter(this, type);
  }

  zoomToFit(): void {
    scrolling.zoomToFit(this);
  }

  scrollCenter(): void {
    scrolling.scrollCenter(this);
  }

  centerOnBlock(blockId: string): void {
    scrolling.centerOnBlock(this, blockId);
  }

  setScale(newScale: number): void {
    scrolling.setScale(this, newScale);
  }

  updateStackGlowScale_(): void {
    scrolling.updateStackGlowScale(this);
  }

  startDrag(event: Touch.ClientPosition, point: Coordinate): void {
    pointer.startDrag(this, event, point);
  }

  moveDrag(event: Touch.ClientPosition): Coordinate {
    return pointer.moveDrag(this, event);
  }

  // --- Model: an on-screen workspace holds on-screen blocks and comments

  override newBlock(type: string | null, id?: string): BlockSvg {
    return new BlockSvg(this, type, id);
  }

  override getTopBlocks(ordered = false): BlockSvg[] {
    return super.getTopBlocks(ordered) as BlockSvg[];
  }

  override getAllBlocks(ordered = false): BlockSvg[] {
    return super.getAllBlocks(ordered) as BlockSvg[];
  }

  override getBlockById(id: string): BlockSvg | null {
    return super.getBlockById(id) as BlockSvg | null;
  }

  override getTopComments(ordered = false): (WorkspaceCommentSvg | ZorbicBlockComment)[] {
    return super.getTopComments(ordered) as (WorkspaceCommentSvg | ZorbicBlockComment)[];
  }

  override readComment_(element: Element, width: number): void {
    makers.workspaceCommentFromXml(element, this, width);
  }

  override clear(): void {
    // While the blocks are still there: a drag ends by joining what it holds to them.
    this.cancelCurrentGesture();
    this.withoutResizes(() => super.clear());
  }

  override renameVariableById(id: string, newName: string): void {
    super.renameVariableById(id, newName);
    this.refreshToolboxSelection_();
  }

  override createVariable(
    name: string,
    type?: string | null,
    id?: string | null,
    isLocal?: boolean,
    isCloud?: boolean,
  ): VariableModel {
    const existed = !!this.getVariable(name, type);
    const variable = super.createVariable(name, type, id, isLocal, isCloud);
    if (!existed && type !== BROADCAST_MESSAGE_VARIABLE_TYPE) this.refreshToolboxSelection_();
    return variable;
  }

  // --- Batches. Both switches are flags: the first one who switches on ends the batch.

  setResizesEnabled(enabled: boolean): void {
    const endsBatch = enabled && !this.resizesEnabled_;
    this.resizesEnabled_ = enabled;
    if (endsBatch) this.resizeContents();
  }

  override withoutResizes<T>(action: () => T): T {
    const before = this.resizesEnabled_;
    this.setResizesEnabled(false);
    try {
      return action();
    } finally {
      this.setResizesEnabled(before);
    }
  }

  override setToolboxRefreshEnabled(enabled: boolean): void {
    const endsBatch = enabled && !this.toolboxRefreshEnabled_;
    this.toolboxRefreshEnabled_ = enabled;
    if (endsBatch) this.refreshToolboxSelection_();
  }

  /** At the end, and only if something asked for one: a project may bring a hundred variables, or none. */
  override withOneToolboxRefresh<T>(action: () => T): T {
    const before = this.toolboxRefreshEnabled_;
    this.toolboxRefreshEnabled_ = false;
    try {
      return action();
    } finally {
      this.toolboxRefreshEnabled_ = before;
      if (before && this.missesToolboxRefresh_) this.refreshToolboxSelection_();
    }
  }

  /** Whether its toolbox may draw its palette anew now. */
  canRefreshToolbox_(): boolean {
    return !this.currentGesture_ && this.toolboxRefreshEnabled_;
  }

  override refreshToolboxSelection_(): void {
    this.missesToolboxRefresh_ = !this.toolboxRefreshEnabled_;
    toolboxes.refreshToolboxSelection(this);
  }

  updateToolbox(tree: Element | string | null): void {
    toolboxes.updateToolbox(this, tree);
  }

  // --- Pointer

  /** The gesture that an event belongs to. Only a press begins a new one. */
  getGesture(event: Touch.PointerLikeEvent): Gesture | null {
    const isStart = event.type === "mousedown" || event.type === "touchstart";
    const gesture = this.currentGesture_;
    if (gesture) {
      if (!isStart || !gesture.hasStarted()) return gesture;
      // The end of the earlier gesture got lost.
      gesture.cancel();
      return null;
    }
    if (isStart) this.currentGesture_ = makers.gesture(event, this);
    return this.currentGesture_;
  }

  clearGesture(): void {
    this.currentGesture_ = null;
  }

  override cancelCurrentGesture(): void {
    this.currentGesture_?.cancel();
  }

  /** Attaches a block to the pointer, as if it had been pressed and dragged from there. */
  startDragWithFakeEvent(fakeEvent: Touch.PointerLikeEvent, block: BlockSvg): void {
    Touch.clearTouchIdentifier();
    Touch.checkTouchIdentifier(fakeEvent);
    const gesture = block.workspace?.getGesture(fakeEvent);
    if (gesture) gesture.forceStartBlockDrag(fakeEvent, block);
    // Who made the block with resizes off leaves it to the end of the drag to switch them on.
    else this.setResizesEnabled(true);
  }

  onMouseDown_(event: Touch.PointerLikeEvent): void {
    this.getGesture(event)?.handleWsStart(event, this);
  }

  /**
   * What is dragged stays on its surface when the release gets lost. The next press there puts it back, but doesn't come
   * by the workspace: a gesture that recorded the press would wait, and the press after it would move the wrong block.
   */
  onDragSurfaceMouseDown_(event: Touch.PointerLikeEvent): void {
    if (this.currentGesture_?.hasStarted() === false) this.currentGesture_.handleWsStart(event, this);
  }

  /** Makes the editor that this workspace belongs to the main one, and gives it the keyboard. */
  markFocused(): void {
    const { parentWorkspace } = this.options;
    if (parentWorkspace) {
      parentWorkspace.markFocused();
      return;
    }
    Tessary.mainWorkspace = this;
    this.setBrowserFocus();
  }

  /** A press keeps the browser from moving the focus, so it is moved here. */
  setBrowserFocus(): void {
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    const svg = this.getParentSvg();
    const div = svg?.parentElement;
    try {
      svg?.focus();
    } catch {
      try {
        div?.focus({ preventScroll: true });
      } catch {
        div?.focus();
      }
    }
  }

  // --- Callbacks of palette buttons and of categories that are filled while the editor runs

  registerButtonCallback(key: string, callback: ButtonCallback): void {
    assert(typeof callback === "function", "Button callbacks must be functions.");
    this.flyoutButtonCallbacks_.set(key, callback);
  }

  getButtonCallback(key: string): ButtonCallback | null {
    return this.flyoutButtonCallbacks_.get(key) ?? null;
  }

  removeButtonCallback(key: string): void {
    this.flyoutButtonCallbacks_.delete(key);
  }

  registerToolboxCategoryCallback(key: string, callback: CategoryCallback): void {
    assert(typeof callback === "function", "Toolbox category callbacks must be functions.");
    this.toolboxCategoryCallbacks_.set(key, callback);
    // The page gets hold of this workspace only once its palette is filled.
    if (this.toolbox_?.hasGeneratedCategory(key)) this.refreshToolboxSelection_();
  }

  getToolboxCategoryCallback(key: string): CategoryCallback | null {
    return this.toolboxCategoryCallbacks_.get(key) ?? null;
  }

  removeToolboxCategoryCallback(key: string): void {
    this.toolboxCategoryCallbacks_.delete(key);
  }

  // --- Editing

  /** Pastes a block or a comment of a project. */
  paste(element: Element): void {
    paste.paste(this, element);
  }

  override placeInCorner_(block: BlockSvg): void {
    paste.placeInCorner(this, block);
  }

  showContextMenu_(event: Touch.PointerLikeEvent): void {
    menu.showContextMenu(this, event);
  }

  cleanUp(): void {
    menu.cleanUp(this);
  }

  recordCachedAreas(): void {
    deleteAreas.recordBlocksArea(this);
    deleteAreas.recordDeleteAreas(this);
  }

  isDeleteArea(event: Touch.ClientPosition): DeleteArea {
    return deleteAreas.isDeleteArea(this, event);
  }

  isInsideBlocksArea(event: Touch.ClientPosition): boolean {
    return deleteAreas.isInsideBlocksArea(this, event);
  }

  // --- What a host shows of a running program

  highlightBlock(id: string | null, state?: boolean): void {
    running.highlightBlock(this, id, state);
  }

  glowBlock(id: string | null, isGlowing: boolean): void {
    running.glowBlock(this, id, isGlowing);
  }

  glowStack(id: string | null, isGlowing: boolean): void {
    running.glowStack(this, id, isGlowing);
  }

  reportValue(id: string, value: string): void {
    running.reportValue(this, id, value);
  }

  traceOn(): void {
    console.warn("Deprecated call to traceOn, delete this.");
  }
}

/** The keys go there once the editor used last is gone. */
function findLatestEditor(): WorkspaceSvg | null {
  const drawn = [...workspaces.values()].filter((workspace) => workspace instanceof WorkspaceSvg);
  const editors = drawn.filter(
    (workspace) => !workspace.options.parentWorkspace && workspace.getParentSvg()?.isConnected,
  );
  return editors.pop() ?? null;
}
