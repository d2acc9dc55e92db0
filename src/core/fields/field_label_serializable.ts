import { sizes } from "../base/sizes";
import { replaceMessageReferences } from "../base/utils";
import { Field, type FieldJson } from "./field";
import { FieldLabel } from "./field_label";

/** A label that only code changes, and that is saved with its block. */
export class FieldLabelSerializable extends FieldLabel {
  override SERIALIZABLE = true;

  static override fromJson(json: FieldJson): FieldLabelSerializable {
    const text = replaceMessageReferences(String(json.text ?? ""));
    return new FieldLabelSerializable(text, json.class as string);
  }

  /** A short text stands in the middle of a field's least width, without the label growing to it. */
  override render_(): void {
    super.render_();
    const { width } = this.size_;
    const x = this.sourceBlock_?.RTL
      ? Math.min(width - sizes.FIELD_WIDTH / 2, width / 2)
      : Math.max(sizes.FIELD_WIDTH / 2, width / 2);
    this.textElement_?.setAttribute("x", String(x));
  }
}

Field.register("field_label_serializable", FieldLabelSerializable);
