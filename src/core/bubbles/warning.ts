import { makers } from "../base/makers";
import { createSvgElement } from "../base/utils";
import * as Events from "../model/events";
import type { BlockSvg } from "../view/block/block_svg";
import { Bubble } from "./bubble";
import { Icon } from "./icon";

/** The triangle on a block whose bubble lists what is wrong with it. */
export class Warning extends Icon {
  override collapseHidden = false;
  /** By the id under which each was filed. */
  private readonly text_: Record<string, string> = Object.create(null);

  constructor(block: BlockSvg) {
    super(block);
    this.createIcon();
  }

  protected override drawIcon_(group: SVGGElement): void {
    const triangle = "M2,15Q-1,15 0.5,12L6.5,1.7Q8,-1 9.5,1.7L15.5,12Q17,15 14,15z";
    createSvgElement("path", { class: "tessaryIconShape", d: triangle }, group);
    const bar = "m7,4.8v3.16l0.27,2.27h1.46l0.27,-2.27v-3.16z";
    createSvgElement("path", { class: "tessaryIconSymbol", d: bar }, group);
    createSvgElement("rect", { class: "tessaryIconSymbol", x: 7, y: 11, height: 2, width: 2 }, group);
  }

  override setVisible(visible: boolean): void {
    setTextBubbleVisible(this, visible, this.getText());
  }

  /** Files a text under an id; the empty text takes back what was there. */
  setText(text: string, id: string): void {
    if (this.text_[id] === text) return;
    if (text) this.text_[id] = text;
    else delete this.text_[id];
    if (!this.isVisible()) return;
    this.setVisible(false);
    this.setVisible(true);
  }

  getText(): string {
    return Object.values(this.text_).join("\n");
  }

  override dispose(): void {
    this.block_.warning = null;
    super.dispose();
  }
}

/** Opens or closes a bubble that only shows a text: a warning, or a comment on a block that can't be edited. */
export function setTextBubbleVisible(
  icon: Icon,
  visible: boolean,
  text: string,
  className = "tessaryText tessaryBubbleText",
): void {
  if (visible === icon.isVisible()) return;
  const block = icon.block_;
  Events.fire(new Events.Ui(block, "warningOpen", !visible, visible));
  if (!visible) {
    icon.bubble_?.dispose();
    icon.bubble_ = null;
    return;
  }
  const paragraph = textToDom(text, className);
  const bubble = new Bubble(block.workspace, paragraph, block.svgPath_, icon.getIconLocation());
  icon.bubble_ = bubble;
  if (block.RTL) alignRight(paragraph);
  icon.updateColour();
  const { width, height } = bubble.getBubbleSize();
  bubble.setBubbleSize(width, height);
}

function textToDom(text: string, className: string): SVGTextElement {
  // A press on the text drags the bubble.
  const attributes = { class: className, y: Bubble.BORDER_WIDTH, "pointer-events": "none" };
  const paragraph = createSvgElement("text", attributes);
  for (const line of text.split("\n")) {
    createSvgElement("tspan", { dy: "1em", x: Bubble.BORDER_WIDTH }, paragraph).textContent = line;
  }
  return paragraph;
}

function alignRight(paragraph: SVGTextElement): void {
  const x = String(paragraph.getBBox().width + Bubble.BORDER_WIDTH);
  for (const line of paragraph.children) {
    line.setAttribute("text-anchor", "end");
    line.setAttribute("x", x);
  }
}

makers.warning = (block) => new Warning(block);
