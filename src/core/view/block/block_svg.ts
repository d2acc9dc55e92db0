import { assert } from "../../base/assert";
import { type BindData, bindEventWithChecks_ } from "../../base/bind_events";
import { Colours } from "../../base/colours";
import { COLLAPSE_CHARS, NEXT_STATEMENT, Themes } from "../../base/constants";
import { Coordinate } from "../../base/coordinate";
import { type Corners, cornersOf } from "../../base/rect";
import type { Size } from "../../base/size";
import { Tessary } from "../../base/tessary";
import type { PointerLikeEvent } from "../../base/touch";
import { createSvgElement, is3dSupported } from "../../base/utils";
import type { Icon } from "../../bubbles/icon";
import type { Mutator } from "../../bubbles/mutator";
import type { Warning } from "../../bubbles/warning";
import type { ZorbicBlockComment } from "../../bubbles/zorbic_block_comment";
import { Field } from "../../fields/field";
import { Block } from "../../model/block";
import type { Connection } from "../../model/connection";
import * as Events from "../../model/events";
import * as ContextMenu from "../../widgets/context_menu";
import * as Tooltip from "../../widgets/tooltip";
import { showBlockContextMenu } from "../menus/block_menu";
import {
  arrangeBlocks,
  createDrawing,
  drawTree,
  followParent,
  getMarkerAbove,
  insertDrawing,
  moveConnections,
  placeConnections,
  setConnectionsHidden,
  showTranslation,
} from "../renderers/block_drawing";
import { renderer } from "../renderers/block_renderer";
import { CatFace, getCatFacePosition, shouldWatchMouse } from "../renderers/cat_face";
import type { WorkspaceSvg } from "../workspace/workspace_svg";
import * as BlockAnimations from "./block_animations";
import { bumpNeighbours, scheduleSnapAndBump, snapToGrid } from "./block_bump";
import { moveDuringDrag, moveOffDragSurface, moveToDragSurface, setDragging } from "./block_drag";
import {
  forgetWarningRetries,
  getCommentText,
  setCommentText,
  setWarningText,
  type WarningRetries,
} from "./block_icons";
import { createTabList, type TabStop, tab } from "./block_tab";
import { RenderedConnection } from "./rendered_connection";
import { RenderedInput } from "./rendered_input";
import { selectItem, unselectItem } from "./selection";

/**
 * A block on the screen: a group that holds the outline, the fields, the icons and the groups of the attached
 * blocks. How it looks is the matter of the installed renderer.
 */
export class BlockSvg extends Block {
  /** The type of a row that is laid out inline; differs from every input type. */
  static readonly INLINE = -1;

  // Null once the block is disposed: whoever may hold such a block looks at `workspace` first.
  declare workspace: WorkspaceSvg;
  declare svgGroup_: SVGGElement;
  /** The outline, or under the cat theme the group that holds it. */
  declare svgPath_: SVGPathElement | SVGGElement;

  // All blocks around a drawn one are drawn.
  declare parentBlock_: BlockSvg | null;
  declare childBlocks_: BlockSvg[];
  declare inputList: RenderedInput[];
  declare outputConnection: RenderedConnection | null;
  declare previousConnection: RenderedConnection | null;
  declare nextConnection: RenderedConnection | null;

  declare getParent: () => BlockSvg | null;
  declare getRootBlock: () => BlockSvg;
  declare getSurroundParent: () => BlockSvg | null;
  declare getNextBlock: () => BlockSvg | null;
  declare getPreviousBlock: () => BlockSvg | null;
  declare getChildren: (ordered: boolean) => BlockSvg[];
  declare getDescendants: (ordered: boolean, ignoreShadows?: boolean) => BlockSvg[];
  declare lastConnectionInStack: () => RenderedConnection | null;
  declare getFirstStatementConnection: () => RenderedConnection | null;
  declare getMatchingConnection: (other: Block, connection: Connection) => RenderedConnection | null;

  /** Null unless the block was built under the cat theme. */
  declare catFace_: CatFace | null;
  /** Where the group stands in its container, in workspace units. */
  declare translation_: Coordinate;
  /**
   * Whether the connections stand at their places on the surface. A tree that is built from its leaves up gets
   * there at once when its top block is drawn; until then its connections have only their offsets.
   */
  declare connectionsPlaced_: boolean;
  declare rendered: boolean;
  /** The block's own drawn size, in workspace units. */
  declare height: number;
  declare width: number;
  /** What the renderer remembers of its last drawing of this block. */
  declare renderingMetrics_: unknown;
  /** Set by a renderer that gives blocks without anything above them a hat. */
  declare startHat_: boolean;
  declare insertionMarkerMinWidth_: number;
  declare opacity_: number;
  declare isGlowingBlock_: boolean;
  declare isGlowingStack_: boolean;
  declare mutator: Mutator | null;
  declare comment: ZorbicBlockComment | null;
  declare warning: Warning | null;

  /** The press handler; bound once, in editable workspaces. */
  declare eventsInit_: BindData | null;
  declare warningRetries_: WarningRetries;

  constructor(workspace: WorkspaceSvg, prototypeName: string | null, id?: string) {
    super(workspace, prototypeName, id);
    this.svgGroup_?.setAttribute("data-id", this.id);
  }

  /** A definition may give the block icons while it is built, so the drawing has to be there before. */
  override prepare_(): void {
    if (Tessary.theme === Themes.CAT_BLOCKS) {
      this.svgGroup_ = createSvgElement("g", {});
      this.catFace_ = new CatFace(this, this.svgGroup_);
      this.svgPath_ = this.catFace_.outline;
    } else {
      this.svgGroup_ = createDrawing();
      this.catFace_ = null;
      this.svgPath_ = this.svgGroup_.firstElementChild as SVGPathElement;
    }
    // The canvas watches the pointer and asks what is under it.
    Object.assign(this.blockFrameElement_, { tooltip: this });

    this.translation_ = new Coordinate();
    this.connectionsPlaced_ = false;
    this.rendered = false;
    this.height = 0;
    this.width = 0;
    this.renderingMetrics_ = null;
    this.startHat_ = false;
    this.insertionMarkerMinWidth_ = 0;
    this.opacity_ = 1;
    this.isGlowingBlock_ = false;
    this.isGlowingStack_ = false;
    this.mutator = null;
    this.warning = null;
    this.eventsInit_ = null;
    this.warningRetries_ = new Map();
  }

  // Drawing

  /** Draws the block's parts. A second call only refreshes colours and the cursor. */
  override initSvg(): void {
    const { workspace, svgGroup_: group } = this;
    assert(workspace?.rendered && group, "Workspace is headless.");
    if (this.isInsertionMarker()) this.catFace_?.body.setAttribute("stroke-opacity", "0");
    else {
      for (const input of this.inputList) input.init();
      for (const icon of this.getIcons()) icon.createIcon();
    }
    this.updateColour();
    this.updateMovable();
    if (!workspace.options.readOnly && !this.eventsInit_) {
      this.eventsInit_ = bindEventWithChecks_(group, "mousedown", this, this.onMouseDown_);
    }
    if (!group.parentNode) insertDrawing(this);
  }

  override finishTree_(): void {
    drawTree(this);
  }

  getSvgRoot(): SVGGElement {
    return this.svgGroup_;
  }

  /** The element that carries the outline. */
  get blockFrameElement_(): SVGPathElement {
    return this.catFace_?.body ?? (this.svgPath_ as SVGPathElement);
  }

  /**
   * Lays the block out and draws what changed.
   * @param bubble Render the blocks around it too, whose size depends on this one.
   */
  render(bubble = true): void {
    Field.startCache();
    try {
      this.rendered = true;
      renderer.draw(this);
      arrangeBlocks(this);
      if (!bubble) return;
      if (this.parentBlock_) this.parentBlock_.render();
      else this.workspace?.resizeContents();
    } finally {
      Field.stopCache();
    }
  }

  updateColour(): void {
    renderer.updateColour(this);
  }

  override colourChanged_(): void {
    if (this.rendered) this.updateColour();
  }

  /** A disabled block looks like any other. */
  updateDisabled(): void {}

  /**
   * The size of the block with the blocks that follow it, in workspace units.
   * @param ignoreFields Leave out the value blocks that stick out.
   */
  getHeightWidth(ignoreFields = false): Size {
    return renderer.getHeightWidth(this, ignoreFields);
  }

  /** Moves a new block to where it meets an existing one that will follow it or lie inside it. */
  positionNewBlock(
    newBlock: BlockSvg,
    newConnection: RenderedConnection,
    existingConnection: RenderedConnection,
  ): void {
    // A block that goes after the existing one is put in place by that one.
    if (newConnection.type !== NEXT_STATEMENT) return;
    const wraps = newConnection === newBlock.getFirstStatementConnection();
    const rise = wraps ? renderer.getBayRise(existingConnection.sourceBlock_) : 0;
    // Where it is drawn: a block that has just lost what was inside it keeps its former places for a moment.
    const { x, y } = Coordinate.difference(existingConnection.getDrawnPlace(), newConnection.offsetInBlock_);
    newBlock.translate(x, y - rise);
  }

  /** Lets the block glow as the one that the dragged block would replace. */
  highlightForReplacement(add: boolean): void {
    if (this.svgGroup_) this.toggleReplacementGlow_(this.blockFrameElement_, add);
  }

  /** Lets the empty slot glow that the dragged block would fill, in a grammar that draws one. */
  highlightShapeForInput(connection: Connection, add: boolean): void {
    const input = this.getInputWithConnection(connection) as RenderedInput | null;
    if (!input) throw new Error("No input found for the connection");
    if (input.outlinePath) this.toggleReplacementGlow_(input.outlinePath, add);
  }

  private toggleReplacementGlow_(outline: SVGElement, add: boolean): void {
    const filterId = this.workspace?.options.replacementGlowFilterId || "tessaryReplacementGlowFilter";
    if (add) outline.setAttribute("filter", `url(#${filterId})`);
    else outline.removeAttribute("filter");
    this.toggleClass_("tessaryReplaceable", add);
  }

  connectionUiEffect(): void {
    BlockAnimations.connectionUiEffect(this);
  }

  setGlowBlock(isGlowingBlock: boolean): void {
    this.isGlowingBlock_ = isGlowingBlock;
    this.updateColour();
  }

  /** Lets the whole stack that begins here glow as running. */
  setGlowStack(isGlowingStack: boolean): void {
    this.catFace_?.setGlowing(isGlowingStack);
    this.isGlowingStack_ = isGlowingStack;
    const group = this.svgGroup_;
    if (!group || group.hasAttribute("filter") === isGlowingStack) return;
    const filterId = this.workspace?.options.stackGlowFilterId || "tessaryStackGlowFilter";
    if (isGlowingStack) group.setAttribute("filter", `url(#${filterId})`);
    else group.removeAttribute("filter");
  }

  /** Marks the block, by a thick outline, for a program that runs step by step. */
  setHighlighted(highlighted: boolean): void {
    this.toggleClass_("tessaryHighlighted", highlighted);
  }

  setOpacity(opacity: number): void {
    this.opacity_ = opacity;
    this.colourChanged_();
  }

  getOpacity(): number {
    return this.opacity_;
  }

  setMouseThroughStyle(letMouseThrough: boolean): void {
    this.toggleClass_("tessaryDraggingMouseThrough", letMouseThrough);
  }

  setDeleteStyle(enable: boolean): void {
    this.toggleClass_("tessaryDraggingDelete", enable);
  }

  updateMovable(): void {
    this.toggleClass_("tessaryDraggable", this.isMovable());
  }

  private toggleClass_(className: string, add: boolean): void {
    // Most drawings have no class, and the browser's list of them costs more than a look.
    if (add || this.svgGroup_?.hasAttribute("class")) this.svgGroup_?.classList.toggle(className, add);
  }

  /** Draws the block's whole stack above all others. */
  bringToFront(): void {
    for (let block: BlockSvg | null = this; block; block = block.parentBlock_) {
      const group = block.svgGroup_;
      if (group?.nextSibling) group.parentNode?.appendChild(group);
    }
  }

  // Selection and presses

  /** A default value stands for the block that it belongs to. */
  select(): void {
    if (this.isShadow() && this.parentBlock_) this.parentBlock_.select();
    else selectItem(this);
  }

  unselect(): void {
    unselectItem(this);
  }

  addSelect(): void {
    this.toggleClass_("tessarySelected", true);
  }

  removeSelect(): void {
    this.toggleClass_("tessarySelected", false);
  }

  onMouseDown_(event: PointerLikeEvent): void {
    this.workspace?.getGesture(event)?.handleBlockStart(event, this);
  }

  showContextMenu_(event: PointerLikeEvent): void {
    showBlockContextMenu(this, event);
  }

  showHelp_(): void {
    const url = typeof this.helpUrl === "function" ? this.helpUrl() : this.helpUrl;
    if (url) window.alert(url);
  }

  createTabList_(): TabStop[] {
    return createTabList(this);
  }

  /** Opens the text field after, or before, the given field or attached block. */
  tab(start: TabStop | null, forward: boolean): void {
    tab(this, start, forward);
  }

  // Place and drag

  /** The block's top corner at its start edge, in workspace units. */
  override getRelativeToSurfaceXY(): Coordinate {
    const place = new Coordinate();
    let top: BlockSvg = this;
    for (let block: BlockSvg | null = this; block; block = block.parentBlock_) {
      place.translate(block.translation_.x, block.translation_.y);
      top = block;
    }
    const surface = this.workspace?.blockDragSurface_;
    if (top.svgGroup_ && surface?.getCurrentBlock() === top.svgGroup_) {
      const { x, y } = surface.getSurfaceTranslation();
      place.translate(x, y);
    }
    return place;
  }

  /** Moves the drawing alone, within its container. */
  translate(x: number, y: number): void {
    this.translation_ = new Coordinate(x, y);
    if (this.svgGroup_) showTranslation(this);
  }

  clearTransformAttributes_(): void {
    this.translation_ = new Coordinate();
    this.svgGroup_?.removeAttribute("transform");
  }

  override moveBy(dx: number, dy: number): void {
    assert(!this.parentBlock_, "Block has parent.");
    const event = Events.isEnabled() ? new Events.BlockMove(this) : null;
    const { x, y } = this.getRelativeToSurfaceXY();
    this.translate(x + dx, y + dy);
    this.moveConnections_(dx, dy);
    if (event) {
      event.recordNew();
      Events.fire(event);
    }
    this.workspace?.resizeContents();
  }

  /** The drawing follows the block into its new parent, or stays where it is when the block leaves its old one. */
  override setParent(newParent: BlockSvg | null): void {
    const oldParent = this.parentBlock_;
    if (newParent === oldParent) return;
    // Most blocks join their parent before they are drawn: they have no place yet.
    const oldXY = newParent && !this.rendered ? null : this.getRelativeToSurfaceXY();
    super.setParent(newParent);
    const { workspace, svgGroup_: group } = this;
    // A block that is being disposed has left its workspace.
    if (!workspace || workspace.isClearing) return;
    // Before it is drawn the group is nowhere, and `initSvg` finds its place.
    if (group.parentNode) followParent(this);
    if (oldXY && newParent) {
      const { x, y } = Coordinate.difference(this.getRelativeToSurfaceXY(), oldXY);
      this.moveConnections_(x, y);
    } else if (oldXY) this.translate(oldXY.x, oldXY.y);
    if (newParent && this.isShadow()) this.takeOutlineColour_(newParent);
  }

  private takeOutlineColour_(parent: BlockSvg): void {
    this.colourTertiary_ = parent.getColourTertiary();
    this.colourChanged_();
  }

  /** Whether a dragged stack rides on the drag surface. */
  get useDragSurface_(): boolean {
    return is3dSupported() && !!this.workspace?.blockDragSurface_;
  }

  moveToDragSurface_(): void {
    moveToDragSurface(this);
  }

  moveDuringDrag(newLoc: Coordinate): void {
    moveDuringDrag(this, newLoc);
  }

  moveOffDragSurface_(newXY: Coordinate): void {
    moveOffDragSurface(this, newXY);
  }

  setDragging(adding: boolean): void {
    setDragging(this, adding);
  }

  moveConnections_(dx: number, dy: number): void {
    moveConnections(this, dx, dy);
  }

  getBoundingRectangle(): Corners {
    const { x, y } = this.getRelativeToSurfaceXY();
    const { width, height } = this.getHeightWidth();
    return cornersOf(this.RTL ? x - width : x, y, width, height);
  }

  snapToGrid(): void {
    snapToGrid(this);
  }

  override bumpNeighbours_(): void {
    bumpNeighbours(this);
  }

  scheduleSnapAndBump(): void {
    scheduleSnapAndBump(this);
  }

  // Connections and rows

  override makeConnection_(type: number): RenderedConnection {
    const connection = new RenderedConnection(this, type);
    // From there the renderer only moves it on.
    if (this.connectionsPlaced_) connection.moveToOffset(this.getRelativeToSurfaceXY());
    return connection;
  }

  /** Those of the block itself, without its inputs. */
  getOwnConnections_(): RenderedConnection[] {
    const connections: RenderedConnection[] = [];
    if (this.outputConnection) connections.push(this.outputConnection);
    if (this.previousConnection) connections.push(this.previousConnection);
    if (this.nextConnection) connections.push(this.nextConnection);
    return connections;
  }

  /** @param all Also those that can't be seen: of an undrawn block, and of a collapsed block's inputs. */
  override getConnections_(all: boolean): RenderedConnection[] {
    if (!all && !this.rendered) return [];
    const connections = this.getOwnConnections_();
    if (!all && this.isCollapsed()) return connections;
    for (const { connection } of this.inputList) {
      if (connection) connections.push(connection);
    }
    return connections;
  }

  /** Takes the connections of the whole tree out of the search for neighbours, or back into it. */
  setConnectionsHidden(hidden: boolean): void {
    setConnectionsHidden(this, hidden);
  }

  override makeInput_(type: number, name: string, connection: RenderedConnection | null): RenderedInput {
    return new RenderedInput(type, name, this, connection);
  }

  /** After a change of the block's connections or rows. */
  private reshape_(): void {
    // Another shape may measure the same.
    this.renderingMetrics_ = null;
    if (!this.rendered) return;
    this.render();
    this.bumpNeighbours_();
  }

  override setPreviousStatement(newBoolean: boolean, check?: string | string[] | null): void {
    super.setPreviousStatement(newBoolean, check);
    this.reshape_();
  }

  override setNextStatement(newBoolean: boolean, check?: string | string[] | null): void {
    super.setNextStatement(newBoolean, check);
    this.reshape_();
  }

  override setOutput(newBoolean: boolean, check?: string | string[] | null): void {
    super.setOutput(newBoolean, check);
    this.reshape_();
  }

  override setInputsInline(newBoolean: boolean): void {
    super.setInputsInline(newBoolean);
    this.reshape_();
  }

  override removeInput(name: string, quiet?: boolean): void {
    super.removeInput(name, quiet);
    this.reshape_();
  }

  override moveNumberedInputBefore(inputIndex: number, refIndex: number): void {
    super.moveNumberedInputBefore(inputIndex, refIndex);
    this.reshape_();
  }

  override appendInput_(type: number, name: string): RenderedInput {
    const input = super.appendInput_(type, name) as RenderedInput;
    this.reshape_();
    return input;
  }

  // Flags and colours

  override setMovable(movable: boolean): void {
    super.setMovable(movable);
    this.updateMovable();
  }

  override setEditable(editable: boolean): void {
    super.setEditable(editable);
    for (const icon of this.getIcons()) icon.updateEditable();
  }

  override setShadow(shadow: boolean): void {
    super.setShadow(shadow);
    this.colourChanged_();
  }

  override setInsertionMarker(insertionMarker: boolean, minWidth = 0): void {
    super.setInsertionMarker(insertionMarker);
    if (insertionMarker) {
      this.setOpacity(Colours.insertionMarkerOpacity);
      this.toggleClass_("tessaryInsertionMarker", true);
    }
    this.insertionMarkerMinWidth_ = minWidth;
    this.updateColour();
  }

  /** Hides the block's rows and what they hold behind one line of text, or shows them again. */
  override setCollapsed(collapsed: boolean): void {
    if (this.isCollapsed() === collapsed) return;
    const toRender = this.inputList.flatMap((input) => input.setVisible(!collapsed));
    if (collapsed) {
      for (const icon of this.getIcons()) icon.hideWithBlock();
      // Before the block counts as collapsed: from then on its text is this one.
      const text = this.toString(COLLAPSE_CHARS);
      this.appendDummyInput(Block.COLLAPSED_INPUT_NAME).appendField(text).init();
    } else {
      this.removeInput(Block.COLLAPSED_INPUT_NAME);
      // They may come from blocks that were hidden inside.
      this.setWarningText(null);
    }
    super.setCollapsed(collapsed);
    if (!this.rendered) return;
    for (const block of toRender.length ? toRender : [this]) block.render();
    if (collapsed) return;
    // What was hidden didn't follow the moves since.
    placeConnections(this);
    const icons = this.getDescendants(false).flatMap((block) => block.getIcons());
    for (const icon of icons) icon.showWithBlock();
  }

  // Icons

  getIcons(): Icon[] {
    if (!this.mutator && !this.comment && !this.warning) return [];
    return [this.mutator, this.comment, this.warning].filter((icon) => !!icon) as Icon[];
  }

  override getCommentText(): string {
    return getCommentText(this);
  }

  override setCommentText(
    text: string | null,
    id?: string | null,
    x?: number,
    y?: number,
    minimized?: boolean,
  ): void {
    setCommentText(this, text, id, x, y, minimized);
  }

  override setWarningText(text: string | null, id = ""): void {
    setWarningText(this, text, id);
  }

  override setMutator(mutator: Mutator | null): void {
    if (this.mutator !== mutator) this.mutator?.dispose();
    if (!mutator) return;
    mutator.block_ = this;
    this.mutator = mutator;
    mutator.createIcon();
  }

  override closeMutator_(): void {
    this.mutator?.setVisible(false);
  }

  // The cat theme

  initCatStuff(): void {
    this.catFace_?.init();
  }

  getCatFacePosition(): Coordinate {
    return getCatFacePosition(this);
  }

  shouldWatchMouse(): boolean {
    return shouldWatchMouse(this);
  }

  // End of life

  /**
   * @param healStack Join the blocks after this one to the block before it.
   * @param animate Let a copy shrink away.
   */
  override dispose(healStack = false, animate = false): void {
    const { workspace } = this;
    if (!workspace) return;
    Tooltip.hide();
    this.endSelection_();
    // A drag that ended over a delete area has disposed the block.
    if (!this.workspace) return;
    Field.startCache();
    try {
      if (animate && this.rendered) {
        this.unplug(healStack);
        BlockAnimations.disposeUiEffect(this);
      }
      this.rendered = false;
      super.dispose(healStack);
      workspace.resizeContents();
    } finally {
      Field.stopCache();
    }
  }

  private endSelection_(): void {
    if (Tessary.selected !== this) return;
    this.unselect();
    this.workspace.cancelCurrentGesture();
  }

  override leaveWorkspace_(): void {
    this.rendered = false;
    this.endSelection_();
    if (ContextMenu.currentBlock === this) ContextMenu.hide();
    this.catFace_?.dispose();
    forgetWarningRetries(this);
    for (const icon of this.getIcons()) icon.dispose();
    // The other drawings are inside this one.
    if (!this.parentBlock_ || getMarkerAbove(this)) this.svgGroup_.remove();
    super.leaveWorkspace_();
  }

  override takeApart_(): void {
    super.takeApart_();
    Object.assign(this, { svgGroup_: null, svgPath_: null });
  }
}
