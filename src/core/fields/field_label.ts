import { makers } from "../base/makers";
import { Size } from "../base/size";
import { sizes } from "../base/sizes";
import { addClass, replaceMessageReferences } from "../base/utils";
import type { TooltipValue } from "../widgets/tooltip";
import { createCentredText, Field, type FieldJson } from "./field";

/** A fixed text on a block, always shown whole. It has no group: the text itself is its root. */
export class FieldLabel extends Field {
  override EDITABLE = false;
  override SERIALIZABLE = false;

  constructor(
    text: string,
    private readonly class_?: string,
  ) {
    super(text);
    this.size_ = new Size(0, 0);
    this.maxDisplayLength = Number.POSITIVE_INFINITY;
  }

  static override fromJson(json: FieldJson): FieldLabel {
    return new FieldLabel(replaceMessageReferences(String(json.text ?? "")), json.class as string);
  }

  override init(): void {
    const block = this.sourceBlock_;
    if (this.textElement_ || !block) return;
    this.textElement_ = createCentredText();
    this.textElement_.setAttribute("y", String(sizes.FIELD_TOP_PADDING));
    if (this.class_) addClass(this.textElement_, this.class_);
    if (!this.visible_) this.textElement_.style.display = "none";
    block.getSvgRoot().append(this.textElement_);
    this.setTooltip(block);
    this.render_();
    // The block may not have its place on the page yet: measured again when it is drawn.
    this.size_.width = 0;
  }

  override getSvgRoot(): SVGElement | null {
    return this.textElement_;
  }

  /** Valid once the field is drawn. */
  override setTooltip(newTip: TooltipValue): void {
    Object.assign(this.textElement_ as SVGTextElement, { tooltip: newTip });
  }
}

makers.label = (text, className) => new FieldLabel(text, className);

Field.register("field_label", FieldLabel);
