import { bindEventWithChecks_ } from "../base/bind_events";
import type { Coordinate } from "../base/coordinate";
import type { PointerLikeEvent } from "../base/touch";
import { createSvgElement, setAttributes } from "../base/utils";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";
import { AnchoredBubble } from "./anchored_bubble";
import { BORDER_WIDTH, bindButton, CommentBox, MIN_WIDTH, TOP_BAR_HEIGHT } from "./comment_box";
import { startCommentResize } from "./pointer_resize";
import type { ZorbicBlockComment } from "./zorbic_block_comment";

const LINE_THICKNESS = 1;

/** The box of a block's comment, with a line to the block. It reports to the comment what a person does with it. */
export class ZorbicBubble extends AnchoredBubble {
  /** It runs across blocks, and a press there is meant for them. */
  private readonly line_ = createSvgElement("line", { "stroke-linecap": "round", "pointer-events": "none" });
  private readonly box_: CommentBox;
  private minimizeToggleCallback_: (() => void) | null = null;
  private deleteCallback_: (() => void) | null = null;
  private contextMenuCallback_: ((event: PointerLikeEvent) => void) | null = null;

  /** @param bubbleWidth With both sizes it can be resized; else it is as large as its editor. */
  constructor(
    readonly comment: ZorbicBlockComment,
    workspace: WorkspaceSvg,
    content: { commentEditor: SVGGraphicsElement; labelText: string },
    anchorXY: Coordinate,
    bubbleWidth: number | undefined,
    bubbleHeight: number | undefined,
    bubbleX: number,
    bubbleY: number,
    minimized = false,
  ) {
    super(workspace, anchorXY);
    const { commentEditor, labelText } = content;
    const box = new CommentBox("tessaryDraggable zorbicCommentRect", commentEditor, workspace.RTL);
    this.box_ = box;
    const { back, topBar, minimizeArrow, deleteIcon, label, resizeHandle } = box;
    this.bubbleGroup_.append(this.line_, back, topBar, minimizeArrow, deleteIcon, label, commentEditor);
    workspace.getBubbleCanvas().append(this.bubbleGroup_);
    if (bubbleWidth && bubbleHeight) {
      this.bubbleGroup_.append(resizeHandle);
      this.setBubbleSize(bubbleWidth, bubbleHeight);
    } else {
      const { width, height } = commentEditor.getBBox();
      this.setBubbleSize(width + 2 * BORDER_WIDTH, height + 2 * BORDER_WIDTH);
    }
    box.setMinimized(minimized, labelText);
    this.rendered_ = true;
    // Where it is put it stays.
    this.setAutoLayout(false);
    this.moveTo(bubbleX, bubbleY);
    if (!workspace.options.readOnly) this.bindPointer_();
  }

  private bindPointer_(): void {
    const { back, topBar, minimizeArrow, deleteIcon, resizeHandle } = this.box_;
    bindButton(minimizeArrow, () => this.minimizeToggleCallback_?.());
    bindButton(deleteIcon, () => this.deleteCallback_?.());
    bindEventWithChecks_(topBar, "mousedown", this, this.bubbleMouseDown_);
    bindEventWithChecks_(back, "mousedown", this, this.bubbleMouseDown_);
    bindEventWithChecks_(resizeHandle, "mousedown", this, this.resizeMouseDown_);
  }

  registerMinimizeToggleEvent(callback: () => void): void {
    this.minimizeToggleCallback_ = callback;
  }

  registerDeleteEvent(callback: () => void): void {
    this.deleteCallback_ = callback;
  }

  registerContextMenuCallback(callback: (event: PointerLikeEvent) => void): void {
    this.contextMenuCallback_ = callback;
  }

  override showContextMenu_(event: PointerLikeEvent): void {
    if (!this.workspace_.options.readOnly) this.contextMenuCallback_?.(event);
  }

  resizeMouseDown_(event: PointerLikeEvent): void {
    this.promote_();
    startCommentResize(event, this.comment, (width, height) => this.comment.setBubbleSize(width, height));
  }

  /** Changes what shows; the comment sets the size afterwards. */
  setMinimized(minimized: boolean, labelText?: string): void {
    this.box_.setMinimized(minimized, labelText);
  }

  override setBubbleSize(width: number, height: number): void {
    this.keepSize_(Math.max(width, MIN_WIDTH), Math.max(height, TOP_BAR_HEIGHT));
    this.box_.setSize(this.width_, this.height_);
    this.afterResize_();
  }

  override moveTo(x: number, y: number): void {
    super.moveTo(x, y);
    this.keepPlace_(x, y);
    this.renderArrow_();
  }

  /** From the middle of the top bar, which covers the line's start. */
  override renderArrow_(): void {
    const corner = this.getRelativeToSurfaceXY();
    setAttributes(this.line_, {
      x1: this.width_ / 2,
      y1: TOP_BAR_HEIGHT / 2,
      x2: this.anchorXY_.x - corner.x,
      y2: this.anchorXY_.y - corner.y,
      "stroke-width": LINE_THICKNESS,
    });
  }

  override setColour(hexColour: string): void {
    this.box_.back.setAttribute("stroke", hexColour);
    this.line_.setAttribute("stroke", hexColour);
  }
}
