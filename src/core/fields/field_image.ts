import { Size } from "../base/size";
import {
  copiesOf,
  createSvgElement,
  replaceMessageReferences,
  setAttributes,
  setImageUrl,
} from "../base/utils";
import type { TooltipValue } from "../widgets/tooltip";
import { Field, type FieldJson, type FieldValue } from "./field";

interface ImageJson extends FieldJson {
  src: string;
  width: number | string;
  height: number | string;
  alt?: string;
  flip_rtl?: boolean;
  flipRtl?: boolean;
}

const createPicture = copiesOf(() => createSvgElement("image", {}));

/** A picture on a block. Its value is the picture's address. */
export class FieldImage extends Field {
  override EDITABLE = false;
  src_: string | null = null;
  readonly width_: number;
  readonly height_: number;
  imageElement_: SVGImageElement | null = null;

  constructor(
    src: string | null,
    width: number | string,
    height: number | string,
    alt = "",
    private readonly flipRTL_ = false,
  ) {
    super(null);
    this.width_ = Number(width);
    this.height_ = Number(height);
    this.size_ = new Size(this.width_, this.height_);
    this.text_ = alt;
    this.setValue(src);
  }

  static override fromJson(json: FieldJson): FieldImage {
    const options = json as ImageJson;
    return new FieldImage(
      replaceMessageReferences(options.src),
      replaceMessageReferences(options.width),
      replaceMessageReferences(options.height),
      replaceMessageReferences(options.alt),
      Boolean(options.flip_rtl || options.flipRtl),
    );
  }

  override init(): void {
    const block = this.sourceBlock_;
    if (this.fieldGroup_ || !block) return;
    const group = this.createGroup_();
    this.imageElement_ = createPicture();
    setAttributes(this.imageElement_, { height: `${this.height_}px`, width: `${this.width_}px` });
    group.append(this.imageElement_);
    this.setValue(this.src_);
    block.getSvgRoot().append(group);
    this.setTooltip(block);
  }

  /** Valid once the field is drawn. */
  override setTooltip(newTip: TooltipValue): void {
    Object.assign(this.imageElement_ as SVGImageElement, { tooltip: newTip });
  }

  override getValue(): string {
    return this.src_ ?? "";
  }

  /** Neither redraws the block nor records a change: the picture's size stays. */
  override setValue(src: FieldValue): void {
    if (src == null) return;
    this.src_ = String(src);
    if (this.imageElement_) setImageUrl(this.imageElement_, this.src_);
  }

  getFlipRTL(): boolean {
    return this.flipRTL_;
  }

  /** Sets the alternative text. */
  override setText(alt: FieldValue): void {
    if (alt != null) this.text_ = String(alt);
  }

  override render_(): void {}

  override updateWidth(): void {}
}

Field.register("field_image", FieldImage);
