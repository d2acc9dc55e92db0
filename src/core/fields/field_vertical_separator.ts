import { Size } from "../base/size";
import { sizes } from "../base/sizes";
import { createSvgElement } from "../base/utils";
import { Field } from "./field";

/** A thin line between two parts of a block. It has no value. */
export class FieldVerticalSeparator extends Field {
  override EDITABLE = false;
  readonly width_ = 1;
  readonly height_ = sizes.ICON_SEPARATOR_HEIGHT;
  lineElement_: SVGLineElement | null = null;

  constructor() {
    super(null);
    this.size_ = new Size(this.width_, this.height_);
  }

  static override fromJson(): FieldVerticalSeparator {
    return new FieldVerticalSeparator();
  }

  override init(): void {
    const block = this.sourceBlock_;
    if (this.fieldGroup_ || !block) return;
    const group = this.createGroup_();
    this.lineElement_ = createSvgElement(
      "line",
      {
        x1: 0,
        y1: 0,
        x2: 0,
        y2: this.height_,
        stroke: block.getColourSecondary(),
        "stroke-linecap": "round",
      },
      group,
    );
    block.getSvgRoot().append(group);
  }

  /** Changes the line alone, so that the field stays where it is on the row. */
  setLineHeight(height: number): void {
    this.lineElement_?.setAttribute("y2", String(height));
  }

  override getValue(): null {
    return null;
  }

  override setValue(): void {}

  override setText(): void {}

  override render_(): void {}

  override updateWidth(): void {}
}

Field.register("field_vertical_separator", FieldVerticalSeparator);
