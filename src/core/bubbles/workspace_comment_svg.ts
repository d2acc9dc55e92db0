import { assert } from "../base/assert";
import { bindEventWithChecks_ } from "../base/bind_events";
import { Coordinate } from "../base/coordinate";
import { makers } from "../base/makers";
import { type Corners, cornersOf } from "../base/rect";
import type { Size } from "../base/size";
import type { PointerLikeEvent } from "../base/touch";
import { bringForward, createSvgElement, roundPlace } from "../base/utils";
import * as Events from "../model/events";
import { finiteSize, WorkspaceComment } from "../model/workspace_comment";
import { selectItem, unselectItem } from "../view/block/selection";
import * as ContextMenu from "../view/menus/context_menu_options";
import type { BlockDragSurfaceSvg } from "../view/workspace/block_drag_surface";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";
import {
  BORDER_WIDTH,
  bindButton,
  CORNER_RADIUS,
  CommentBox,
  createCommentEditor,
  gripOfBar,
  MIN_WIDTH,
  MINIMIZE_WIDTH,
  resizeCommentEditor,
  TOP_BAR_HEIGHT,
} from "./comment_box";
import { endPointerWork, startCommentResize } from "./pointer_resize";
import type { TextArea } from "./text_area";

/** Least height of an open comment. */
const MIN_HEIGHT = 2 * BORDER_WIDTH + 20 + TOP_BAR_HEIGHT;

/** A note on the canvas of a drawn workspace. */
export class WorkspaceCommentSvg extends WorkspaceComment {
  /** Width and height of a comment that is made from the workspace's menu. */
  static readonly DEFAULT_SIZE = 200;

  /** Null once the comment is disposed of. */
  declare workspace: WorkspaceSvg | null;
  /** Its origin is the comment's top corner at its start edge. */
  declare svgGroup_: SVGGElement;
  declare private box_: CommentBox;
  declare private editor_: TextArea;
  /** Lies over the text until that has the keyboard: a press there drags or selects the comment. */
  declare private cover_: SVGRectElement;
  private eventsInit_ = false;

  /** Draws the comment: the create event, which the base fires, already asks the drawing. */
  override prepare_(): void {
    this.editor_ = createCommentEditor(this.RTL);
    const { foreignObject, textarea } = this.editor_;
    textarea.value = this.content_;
    const box = new CommentBox("zorbicCommentRect zorbicWorkspaceCommentBorder", foreignObject, this.RTL);
    this.box_ = box;
    this.cover_ = createSvgElement("rect", {
      class: "tessaryDraggable zorbicCommentTarget",
      y: TOP_BAR_HEIGHT,
      rx: CORNER_RADIUS,
      ry: CORNER_RADIUS,
    });
    this.svgGroup_ = createSvgElement("g", {});
    this.svgGroup_.append(box.back, foreignObject, box.topBar, box.minimizeArrow, box.deleteIcon, box.label);
    this.svgGroup_.append(this.cover_, box.resizeHandle);

    box.setMinimized(this.isMinimized_, this.getLabelText());
    this.keepSize_(this.width_, this.height_);
    this.layOut_();

    if (this.workspace?.options.readOnly) this.prepareForReading_();
    bindEventWithChecks_(textarea, "change", null, () => this.setText(textarea.value));
    bindButton(box.minimizeArrow, () => this.toggleMinimize_());
    bindButton(box.deleteIcon, () => this.dispose());
    bindEventWithChecks_(box.resizeHandle, "mousedown", this, this.resizeMouseDown_);
  }

  /** It can still be opened, scrolled, and brought out from under another one. */
  private prepareForReading_(): void {
    const { textarea } = this.editor_;
    textarea.readOnly = true;
    for (const part of [this.cover_, this.box_.deleteIcon, this.box_.resizeHandle]) part.remove();
    for (const part of [textarea, this.box_.topBar]) {
      bindEventWithChecks_(part, "mousedown", null, () => bringForward(this.svgGroup_), true, true);
    }
  }

  /** Puts the comment on the canvas. */
  initSvg(): void {
    const { workspace } = this;
    assert(workspace?.rendered, "Workspace is headless.");
    if (!workspace.options.readOnly && !this.eventsInit_) {
      bindEventWithChecks_(this.cover_, "mousedown", this, this.pathMouseDown_);
      bindEventWithChecks_(this.box_.topBar, "mousedown", this, this.pathMouseDown_);
    }
    this.eventsInit_ = true;
    this.updateMovable();
    if (!this.svgGroup_.parentNode) workspace.getBubbleCanvas().append(this.svgGroup_);
  }

  override dispose(): void {
    const { workspace } = this;
    if (!workspace) return;
    endPointerWork(this, this.svgGroup_, workspace);
    // What was typed last goes with the comment. As a change of its own, undo would take it back together with the rest.
    this.content_ = this.getText();
    this.unselect();
    super.dispose();
    this.svgGroup_.remove();
  }

  getSvgRoot(): SVGGElement {
    return this.svgGroup_;
  }

  private toggleClass_(className: string, add: boolean): void {
    this.svgGroup_.classList.toggle(className, add);
  }

  // Selection and the keyboard

  select(): void {
    selectItem(this);
  }

  unselect(): void {
    unselectItem(this);
  }

  addSelect(): void {
    this.toggleClass_("tessarySelected", true);
    this.setFocus();
  }

  removeSelect(): void {
    this.toggleClass_("tessarySelected", false);
    this.blurFocus();
  }

  setFocus(): void {
    // Without a scroll to the cursor, which is at the end: the text would jump under the finger.
    this.editor_.textarea.focus({ preventScroll: true });
    this.showFocus_(true);
  }

  blurFocus(): void {
    this.editor_.textarea.blur();
    this.showFocus_(false);
  }

  /** One turn later, when the press that brought the focus is over. */
  private showFocus_(isFocused: boolean): void {
    setTimeout(() => {
      this.toggleClass_("tessaryFocused", isFocused);
      this.cover_.classList.toggle("zorbicCommentTargetFocused", isFocused);
      this.box_.topBar.classList.toggle("zorbicCommentHandleTargetFocused", isFocused);
    }, 0);
  }

  // Pointer

  pathMouseDown_(event: PointerLikeEvent): void {
    this.workspace?.getGesture(event)?.handleBubbleStart(event, this);
  }

  resizeMouseDown_(event: PointerLikeEvent): void {
    startCommentResize(event, this, (width, height) =>
      Events.withoutEvents(() => this.setSize(width, height)),
    );
  }

  showContextMenu_(event: PointerLikeEvent): void {
    if (!this.workspace || this.workspace.options.readOnly) return;
    const isFree = this.isDeletable() && this.isMovable();
    const options = [ContextMenu.commentDuplicateOption(this), ContextMenu.commentDeleteOption(this)];
    ContextMenu.show(event, isFree ? options : [], this.RTL);
  }

  // Text

  override getText(): string {
    return this.editor_.textarea.value;
  }

  override setText(text: string): void {
    super.setText(text);
    const { textarea } = this.editor_;
    // Only a new text: setting one moves the cursor to its end.
    if (textarea.value !== text) textarea.value = text;
  }

  // Size

  override setMinimized(minimized: boolean): void {
    if (minimized === this.isMinimized_) return;
    // By touch, the text area still has the keyboard and has told of nothing yet.
    this.setText(this.getText());
    super.setMinimized(minimized);
    this.box_.setMinimized(minimized, this.getLabelText());
    this.setSize(this.width_, this.height_);
  }

  /** Of the open comment; a minimised one has one size and leaves this as it is. */
  override setSize(width: number, height: number): void {
    if (!this.isMinimized_) {
      const before = this.getHeightWidth();
      this.keepSize_(width, height);
      const event = new Events.CommentChange(this, before, this.getHeightWidth());
      // The size is also told when a comment opens again. That is nothing to undo.
      if (before.width === this.width_ && before.height === this.height_) event.recordUndo = false;
      Events.fire(event);
    }
    this.layOut_();
  }

  private keepSize_(width: number, height: number): void {
    if (this.isMinimized_) return;
    this.width_ = Math.max(finiteSize(width), MIN_WIDTH);
    this.height_ = Math.max(finiteSize(height), MIN_HEIGHT);
  }

  /** What is drawn now. */
  getBubbleSize(): Size {
    if (this.isMinimized_) return { width: MINIMIZE_WIDTH, height: TOP_BAR_HEIGHT };
    return { width: this.width_, height: this.height_ };
  }

  private layOut_(): void {
    const { width, height } = this.getBubbleSize();
    const left = this.RTL ? -width : 0;
    this.box_.setSize(width, height, left);
    this.cover_.setAttribute("x", String(left));
    this.cover_.setAttribute("width", String(width));
    this.cover_.setAttribute("height", String(height - TOP_BAR_HEIGHT));
    if (!this.isMinimized_) resizeCommentEditor(this.editor_, width, height, left);
  }

  // Place, in workspace units

  override getXY(): Coordinate {
    const surface = this.workspace?.getBlockDragSurface();
    const isDragged = surface?.getCurrentBlock() === this.svgGroup_;
    return surface && isDragged ? surface.getSurfaceTranslation() : super.getXY();
  }

  override moveBy(dx: number, dy: number): void {
    super.moveBy(dx, dy);
    this.moveTo(this.xy_.x, this.xy_.y);
    this.workspace?.resizeContents();
  }

  /** Without an event. */
  moveTo(x: number, y: number): void {
    this.xy_ = new Coordinate(x, y);
    this.svgGroup_.setAttribute("transform", `translate(${x},${y})`);
  }

  getGrip(): Corners {
    const { x, y } = this.getXY();
    const { width } = this.getBubbleSize();
    return gripOfBar(this.RTL ? x - width : x, y, width);
  }

  /** Of the open comment, also while it is minimised. */
  getBoundingRectangle(): Corners {
    const { x, y } = this.getXY();
    return cornersOf(this.RTL ? x - this.width_ : x, y, this.width_, this.height_);
  }

  moveDuringDrag(dragSurface: BlockDragSurfaceSvg | null, newLoc: Coordinate): void {
    if (dragSurface) dragSurface.translateSurface(newLoc.x, newLoc.y);
    else this.moveTo(newLoc.x, newLoc.y);
  }

  setDragging(adding: boolean): void {
    this.toggleClass_("tessaryDragging", adding);
  }

  setDeleteStyle(enable: boolean): void {
    this.toggleClass_("tessaryDraggingDelete", enable);
  }

  /** It never moves by itself. */
  setAutoLayout(): void {}

  override setMovable(movable: boolean): void {
    super.setMovable(movable);
    this.updateMovable();
  }

  updateMovable(): void {
    this.toggleClass_("tessaryDraggable", this.isMovable());
  }

  // Project files

  override toXmlWithXY(noId?: boolean): Element {
    const element = super.toXmlWithXY(noId);
    if (this.workspace?.RTL) {
      element.setAttribute("x", String(roundPlace(this.workspace.mirrored(this.getXY().x))));
    }
    return element;
  }

  /** @param workspaceWidth By which a place is mirrored right to left, where the caller has measured it already. */
  static override fromXml(
    element: Element,
    workspace: WorkspaceSvg,
    workspaceWidth?: number,
  ): WorkspaceCommentSvg {
    const { content, h, w, x, y, minimized, id } = WorkspaceComment.parseAttributes(element);
    const comment = Events.withoutEvents(() => {
      const made = new WorkspaceCommentSvg(workspace, content, h, w, minimized, id);
      if (workspace.rendered) made.initSvg();
      if (Number.isNaN(x) || Number.isNaN(y)) return made;
      made.moveBy(workspace.RTL ? (workspaceWidth ?? workspace.getWidth()) - x : x, y);
      return made;
    });
    WorkspaceComment.fireCreateEvent(comment);
    return comment;
  }
}

makers.emptyWorkspaceComment = (workspace) => {
  const size = WorkspaceCommentSvg.DEFAULT_SIZE;
  return new WorkspaceCommentSvg(workspace, "", size, size, false);
};
makers.workspaceCommentFromXml = WorkspaceCommentSvg.fromXml;
