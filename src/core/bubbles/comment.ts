import { bindEventWithChecks_ } from "../base/bind_events";
import { isLight } from "../base/colour_math";
import type { Size } from "../base/size";
import { createSvgElement } from "../base/utils";
import * as Events from "../model/events";
import type { BlockSvg } from "../view/block/block_svg";
import type { AnchoredBubble } from "./anchored_bubble";
import { Bubble } from "./bubble";
import { Icon } from "./icon";
import { createTextArea } from "./text_area";
import { setTextBubbleVisible } from "./warning";

/** Around the text area, inside the bubble's border. */
const TEXTAREA_MARGIN = 2;

/** The question mark on a block whose bubble holds a text to edit. */
export class Comment extends Icon {
  /** As last committed; the text area may be ahead of it. */
  text_ = "";
  /** The bubble's size while it is closed. */
  width_ = 160;
  height_ = 80;
  // While an editable bubble is open.
  foreignObject_: SVGForeignObjectElement | null = null;
  textarea_: HTMLTextAreaElement | null = null;

  constructor(block: BlockSvg) {
    super(block);
    this.createIcon();
  }

  protected override drawIcon_(group: SVGGElement): void {
    createSvgElement("circle", { class: "tessaryIconShape", r: 8, cx: 8, cy: 8 }, group);
    const hook =
      "m6.8,10h2c0.003,-0.617 0.271,-0.962 0.633,-1.266 2.875,-2.405" +
      "0.607,-5.534 -3.765,-3.874v1.7c3.12,-1.657 3.698,0.118 2.336,1.25" +
      "-1.201,0.998 -1.201,1.528 -1.204,2.19z";
    createSvgElement("path", { class: "tessaryIconSymbol", d: hook }, group);
    const dot = { x: 6.8, y: 10.78, height: 2, width: 2 };
    createSvgElement("rect", { class: "tessaryIconSymbol", ...dot }, group);
  }

  createEditor_(): SVGForeignObjectElement {
    const place = { x: Bubble.BORDER_WIDTH, y: Bubble.BORDER_WIDTH };
    const { foreignObject, textarea } = createTextArea(place, this.block_.RTL);
    textarea.className = "tessaryCommentTextarea";
    this.textarea_ = textarea;
    this.foreignObject_ = foreignObject;
    bindEventWithChecks_(textarea, "mouseup", this, this.textareaFocus_);
    bindEventWithChecks_(textarea, "change", this, this.commitText_);
    // Not before it is on the page.
    setTimeout(() => textarea.focus(), 0);
    return foreignObject;
  }

  /** Records what was typed since the last time. */
  commitText_(): void {
    this.setText(this.getText());
  }

  override updateEditable(): void {
    if (this.isVisible()) {
      // One of the two bubbles for the other.
      this.setVisible(false);
      this.setVisible(true);
    }
    super.updateEditable();
  }

  resizeBubble_(): void {
    if (!this.bubble_ || !this.foreignObject_ || !this.textarea_) return;
    const { width, height } = this.bubble_.getBubbleSize();
    const border = 2 * Bubble.BORDER_WIDTH;
    this.foreignObject_.setAttribute("width", String(width - border));
    this.foreignObject_.setAttribute("height", String(height - border));
    this.textarea_.style.width = `${width - border - 2 * TEXTAREA_MARGIN}px`;
    this.textarea_.style.height = `${height - border - 2 * TEXTAREA_MARGIN}px`;
  }

  override setVisible(visible: boolean): void {
    if (visible === this.isVisible()) return;
    Events.fire(new Events.Ui(this.block_, "commentOpen", !visible, visible));
    this.switchBubble_(visible);
  }

  /** Opens the bubble in which the block's text can be edited, or only read; closes whichever is open. */
  protected switchBubble_(visible: boolean): void {
    const isReadOnly = visible ? !this.block_.isEditable() : !this.textarea_;
    if (isReadOnly) {
      // As the block's own texts, whose colour the ground has; white can't be read on yellow.
      const className = isLight(this.getBubbleColour_()) ? "tessaryText tessaryDarkText" : "tessaryText";
      setTextBubbleVisible(this, visible, foldLines(this.getText()), className);
      return;
    }
    const text = this.getText();
    const { width, height } = this.getBubbleSize();
    if (visible) {
      this.bubble_ = this.createBubble_();
      this.updateColour();
    } else {
      this.bubble_?.dispose();
      this.bubble_ = null;
      this.textarea_ = null;
      this.foreignObject_ = null;
    }
    this.setText(text);
    this.setBubbleSize(width, height);
  }

  protected createBubble_(): AnchoredBubble {
    const { block_: block, width_: width, height_: height } = this;
    const anchor = this.getIconLocation();
    const bubble = new Bubble(block.workspace, this.createEditor_(), block.svgPath_, anchor, width, height);
    bubble.setSvgId(block.id);
    bubble.registerResizeEvent(() => this.resizeBubble_());
    return bubble;
  }

  textareaFocus_(): void {
    this.bubble_?.promote_();
  }

  getBubbleSize(): Size {
    return this.bubble_?.getBubbleSize() ?? { width: this.width_, height: this.height_ };
  }

  setBubbleSize(width: number, height: number): void {
    if (this.textarea_) this.bubble_?.setBubbleSize(width, height);
    else {
      this.width_ = width;
      this.height_ = height;
    }
  }

  getText(): string {
    return this.textarea_?.value ?? this.text_;
  }

  setText(text: string): void {
    if (text !== this.text_) {
      this.fireTextChange_(text);
      this.text_ = text;
    }
    // Only a new text: setting one moves the cursor to its end.
    if (this.textarea_ && this.textarea_.value !== text) this.textarea_.value = text;
  }

  protected fireTextChange_(text: string): void {
    Events.fire(new Events.BlockChange(this.block_, "comment", null, this.text_, text));
  }

  /** Records the end of the comment, so that undo can bring its text back. */
  protected recordRemoval_(): void {
    if (Events.isEnabled()) this.setText("");
  }

  override dispose(): void {
    this.recordRemoval_();
    this.block_.comment = null;
    super.dispose();
  }
}

/** Breaks long lines, as a text area would: at a space, or where there is none, inside the word. */
function foldLines(text: string): string {
  const lines = text.split("\n").flatMap((line) => line.match(/.{1,40}(?: |$)|.{40}/gu) ?? [""]);
  return lines.join("\n");
}
