import { bindEventWithChecks_ } from "../base/bind_events";
import { Coordinate } from "../base/coordinate";
import { makers } from "../base/makers";
import { type Corners, cornersOf } from "../base/rect";
import type { Size } from "../base/size";
import { sizes } from "../base/sizes";
import type { PointerLikeEvent } from "../base/touch";
import { genUid, roundPlace } from "../base/utils";
import { createXmlElement } from "../base/xml_text";
import * as Events from "../model/events";
import { finiteSize, shortLabel } from "../model/workspace_comment";
import type { BlockSvg } from "../view/block/block_svg";
import * as ContextMenu from "../view/menus/context_menu_options";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";
import { Comment } from "./comment";
import {
  createCommentEditor,
  gripOfBar,
  MINIMIZE_WIDTH,
  resizeCommentEditor,
  TOP_BAR_HEIGHT,
} from "./comment_box";
import { endPointerWork } from "./pointer_resize";
import { ZorbicBubble } from "./zorbic_bubble";

/** A note beside a block, joined to it by a line. It has no icon: only the program opens and closes it. */
export class ZorbicBlockComment extends Comment {
  override SIZE = 0;
  /** The size of the open comment, kept while it is minimised. */
  override width_ = 200;
  override height_ = 200;

  readonly id: string;
  readonly blockId: string;
  /** Null once the comment is disposed of. */
  workspace: WorkspaceSvg | null;
  /** Where it opens. While it is open, only its bubble moves. */
  private x_: number;
  private y_: number;
  /** It was given no place, so it finds one beside its block when it opens. */
  private needsAutoPositioning_: boolean;
  private isMinimized_: boolean;
  /** Whether it shows whenever its block does. */
  private isPinned_ = false;
  /** What takes the closed comment along, and where that was. None while its block is built from a file. */
  private carrier_: { block: BlockSvg; xy: Coordinate } | null = null;
  /** Whether undo knows of it. One that was made while events were off came with its block. */
  private isRecorded_ = !Events.isEnabled();

  constructor(
    block: BlockSvg,
    text: string,
    id?: string | null,
    x = Number.NaN,
    y = Number.NaN,
    minimized = false,
  ) {
    super(block);
    this.text_ = text;
    this.needsAutoPositioning_ = Number.isNaN(x) && Number.isNaN(y);
    this.x_ = x || 0;
    this.y_ = y || 0;
    this.isMinimized_ = minimized;
    this.workspace = block.workspace;
    this.blockId = block.id;
    this.id = id && !this.workspace.getCommentById(id) ? id : genUid();
    this.workspace.addTopComment(this);
    if (!block.rendered) this.announce_();
  }

  /** One step of undo, however often the comment opens; the other times only the listeners hear of it. */
  private announce_(): void {
    if (this.isRecorded_) Events.withoutUndo(() => ZorbicBlockComment.fireCreateEvent(this));
    else ZorbicBlockComment.fireCreateEvent(this);
    this.isRecorded_ = true;
  }

  static fireCreateEvent(comment: ZorbicBlockComment): void {
    if (Events.isEnabled()) Events.inGroup(() => Events.fire(new Events.CommentCreate(comment)));
  }

  protected override recordRemoval_(): void {
    const { workspace } = this;
    if (!workspace) return;
    if (this.bubble_) endPointerWork(this, this.bubble_.getSvgRoot(), workspace);
    // What was typed last goes with the comment: once that is gone, nobody could take the change back.
    this.text_ = this.getText();
    if (Events.isEnabled()) Events.fire(new Events.CommentDelete(this));
    workspace.removeTopComment(this);
    this.workspace = null;
  }

  protected override drawIcon_(): void {}

  protected override getBubbleColour_(): string {
    return this.block_.getColourTertiary();
  }

  // Open and closed

  /** Whether it is open, or will be as soon as its block stands there and is not collapsed. */
  isPinned(): boolean {
    return this.isPinned_;
  }

  override setVisible(visible: boolean): void {
    this.isPinned_ = visible;
    this.show_(visible);
  }

  /** For a comment from a file: first its block has to be drawn and placed. */
  openLater(): void {
    this.isPinned_ = true;
    Events.laterInGroup(1, () => {
      if (this.workspace) this.showWithBlock();
    });
  }

  override hideWithBlock(): void {
    if (!this.isVisible()) return;
    const { x, y } = this.getXY();
    this.show_(false);
    this.x_ = x;
    this.y_ = y;
    this.followBlock();
  }

  override showWithBlock(): void {
    if (this.isPinned_ && !collapsedAround(this.block_)) this.show_(true);
  }

  private show_(visible: boolean): void {
    if (visible) this.followBlock();
    if (visible === this.isVisible()) return;
    this.switchBubble_(visible);
    if (this.textarea_) this.announce_();
    // Where it was put: there it covers nothing.
    else if (visible && !this.needsAutoPositioning_) this.bubble_?.moveDuringDrag(null, this.getXY());
  }

  protected override createBubble_(): ZorbicBubble {
    const anchor = this.getIconLocation();
    if (this.needsAutoPositioning_) this.autoPosition_();
    this.needsAutoPositioning_ = false;
    const content = { commentEditor: this.createEditor_(), labelText: this.getLabelText() };
    const { block_: block, width_: width, height_: height, x_: x, y_: y, isMinimized_: minimized } = this;
    const bubble = new ZorbicBubble(this, block.workspace, content, anchor, width, height, x, y, minimized);
    bubble.registerResizeEvent(() => this.resizeBubble_());
    bubble.registerMinimizeToggleEvent(() => this.toggleMinimize_());
    bubble.registerDeleteEvent(() => this.dispose());
    bubble.registerContextMenuCallback((event) => this.showContextMenu_(event));
    return bubble;
  }

  override createEditor_(): SVGForeignObjectElement {
    const { foreignObject, textarea } = createCommentEditor(this.block_.RTL);
    this.foreignObject_ = foreignObject;
    this.textarea_ = textarea;
    bindEventWithChecks_(textarea, "mousedown", this, this.textareaFocus_, true, true);
    bindEventWithChecks_(textarea, "change", this, this.commitText_);
    return foreignObject;
  }

  focus(): void {
    this.textarea_?.focus();
  }

  showContextMenu_(event: PointerLikeEvent): void {
    ContextMenu.show(event, [ContextMenu.commentDeleteOption(this)], this.block_.RTL);
  }

  // Text

  protected override fireTextChange_(text: string): void {
    Events.fire(new Events.CommentChange(this, { text: this.text_ }, { text }));
  }

  getLabelText(): string {
    return shortLabel(this.text_, this.block_.RTL);
  }

  // Size

  isMinimized(): boolean {
    return this.isMinimized_;
  }

  toggleMinimize_(): void {
    this.setMinimized(!this.isMinimized_);
  }

  setMinimized(minimized: boolean): void {
    if (minimized === this.isMinimized_) return;
    // By touch, the text area still has the keyboard and has told of nothing yet.
    this.commitText_();
    Events.fire(new Events.CommentChange(this, { minimized: this.isMinimized_ }, { minimized }));
    this.isMinimized_ = minimized;
    // A bubble that is only read has no such state.
    if (!(this.bubble_ instanceof ZorbicBubble)) return;
    this.bubble_.setMinimized(minimized, this.getLabelText());
    this.setBubbleSize(this.width_, this.height_);
  }

  /** Of the open comment, also while it is minimised. */
  getHeightWidth(): Size {
    return { height: this.height_, width: this.width_ };
  }

  setSize(width: number, height: number): void {
    const before = this.getHeightWidth();
    const after = { width: finiteSize(width), height: finiteSize(height) };
    this.setBubbleSize(after.width, after.height);
    this.width_ = after.width;
    this.height_ = after.height;
    if (before.width === after.width && before.height === after.height) return;
    Events.fire(new Events.CommentChange(this, before, after));
  }

  /** Sizes what shows, if anything does. A minimised comment has one size. */
  override setBubbleSize(width: number, height: number): void {
    if (!this.textarea_) return;
    if (this.isMinimized_) this.bubble_?.setBubbleSize(MINIMIZE_WIDTH, TOP_BAR_HEIGHT);
    else this.bubble_?.setBubbleSize(width, height);
  }

  override resizeBubble_(): void {
    const { foreignObject_: foreignObject, textarea_: textarea } = this;
    if (!this.bubble_ || !foreignObject || !textarea || this.isMinimized_) return;
    const { width, height } = this.bubble_.getBubbleSize();
    resizeCommentEditor({ foreignObject, textarea }, width, height);
    this.width_ = width;
    this.height_ = height;
  }

  // Place, in workspace units: the top left corner

  getXY(): Coordinate {
    if (this.bubble_ instanceof ZorbicBubble) return this.bubble_.getRelativeToSurfaceXY();
    // Again and again: the block may still move before the comment opens.
    if (this.needsAutoPositioning_) this.autoPosition_();
    return new Coordinate(this.x_, this.y_);
  }

  moveTo(x: number, y: number): void {
    const event = new Events.CommentMove(this);
    this.bubble_?.moveTo(x, y);
    this.x_ = x;
    this.y_ = y;
    event.recordNew();
    Events.fire(event);
  }

  moveBy(dx: number, dy: number): void {
    const { x, y } = this.getXY();
    this.moveTo(x + dx, y + dy);
  }

  getGrip(): Corners {
    const { x, y } = this.getXY();
    return gripOfBar(x, y, this.getBubbleSize().width);
  }

  /** Beside the block and clear of those after it; the top bar is level with the anchor. */
  private autoPosition_(): void {
    const { block_: block, isMinimized_: isMinimized } = this;
    const anchor = this.getIconLocation();
    const stackWidth = Math.floor(block.getHeightWidth().width);
    // At the start of the stack, unless the renderer gives icons a place: then at the block's end.
    const anchorWidth = Math.floor(Math.abs(anchor.x - block.getRelativeToSurfaceXY().x));
    const overhang = isMinimized && anchorWidth ? 0 : stackWidth - anchorWidth;
    const distance = overhang + (isMinimized ? 4 : 8) * sizes.GRID_UNIT;
    this.x_ = block.RTL ? anchor.x - this.getBubbleSize().width - distance : anchor.x + distance;
    this.y_ = anchor.y - TOP_BAR_HEIGHT / 2;
  }

  /** From now on the block's moves take the place of the closed comment along. */
  followBlock(): void {
    // A block that is hidden has no place of its own until it shows.
    const block = collapsedAround(this.block_) ?? this.block_;
    this.carrier_ = { block, xy: block.getRelativeToSurfaceXY() };
  }

  override setIconLocation(xy: Coordinate): void {
    if (this.carrier_ && this.isPinned_ && !this.bubble_) {
      const way = Coordinate.difference(this.carrier_.block.getRelativeToSurfaceXY(), this.carrier_.xy);
      this.x_ += way.x;
      this.y_ += way.y;
      this.followBlock();
    }
    super.setIconLocation(xy);
  }

  getBoundingRectangle(): Corners {
    const { x, y } = this.getXY();
    const { width, height } = this.getBubbleSize();
    return cornersOf(x, y, width, height);
  }

  /** As its events keep it. A project's file has it inside its block. */
  toXmlWithXY(): Element {
    const x = this.workspace?.mirrored(this.x_) ?? this.x_;
    const { id, width_: w, height_: h } = this;
    const attributes = { id, x: roundPlace(x), y: roundPlace(this.y_), h, w };
    return createXmlElement("comment", attributes, this.text_);
  }
}

/** The outermost collapsed block that hides this one, or is it. */
function collapsedAround(block: BlockSvg): BlockSvg | null {
  let outermost: BlockSvg | null = null;
  for (let around: BlockSvg | null = block; around; around = around.getSurroundParent()) {
    if (around.isCollapsed()) outermost = around;
  }
  return outermost;
}

makers.blockComment = (block, text, id, x, y, minimized) =>
  new ZorbicBlockComment(block as BlockSvg, text, id, x, y, minimized);
