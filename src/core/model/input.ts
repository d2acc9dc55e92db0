import { assert } from "../base/assert";
import { ALIGN_LEFT, DUMMY_INPUT } from "../base/constants";
import { makers } from "../base/makers";
import type { Field } from "../fields/field";
import type { Block } from "./block";
import type { Connection, TypeCheck } from "./connection";

/** One row of a block: fields, and in a value or statement row the connection behind them. */
export class Input {
  sourceBlock_: Block | null;
  fieldRow: Field[] = [];
  align = ALIGN_LEFT;
  visible_ = true;

  constructor(
    readonly type: number,
    readonly name: string,
    block: Block,
    public connection: Connection | null,
  ) {
    if (type !== DUMMY_INPUT && !name) {
      throw new Error("Value inputs and statement inputs must have non-empty name.");
    }
    this.sourceBlock_ = block;
  }

  /** A text becomes a label. */
  appendField(field: Field | string | null | undefined, name?: string): this {
    this.insertFieldAt(this.fieldRow.length, field, name);
    return this;
  }

  /** Returns the index after the last inserted field: a menu may bring labels of its own before and behind it. */
  insertFieldAt(index: number, content: Field | string | null | undefined, name?: string): number {
    if (index < 0 || index > this.fieldRow.length) throw new Error(`index ${index} out of bounds.`);
    if (!content && !name) return index;
    const field = typeof content === "string" ? makers.label(content) : content;
    assert(field && this.sourceBlock_, 'No field given for "%s".', name);

    field.setSourceBlock(this.sourceBlock_);
    this.initField_(field);
    field.name = name;

    let next = index;
    if (field.prefixField) next = this.insertFieldAt(next, field.prefixField);
    this.fieldRow.splice(next++, 0, field);
    if (field.suffixField) next = this.insertFieldAt(next, field.suffixField);
    this.fieldsChanged_();
    return next;
  }

  removeField(name: string): void {
    const index = this.fieldRow.findIndex((field) => field.name === name);
    assert(index !== -1, 'Field "%s" not found.', name);
    this.fieldRow[index].dispose();
    this.fieldRow.splice(index, 1);
    this.fieldsChanged_();
  }

  /** Only a drawn block's fields have something to draw. */
  initField_(_field: Field): void {}

  fieldsChanged_(): void {}

  isVisible(): boolean {
    return this.visible_;
  }

  /** Returns the drawn blocks that the caller has to render. */
  setVisible(visible: boolean): Block[] {
    if (this.visible_ === visible) return [];
    this.visible_ = visible;
    for (const field of this.fieldRow) field.setVisible(visible);
    return [];
  }

  setCheck(check: TypeCheck): this {
    if (!this.connection) throw new Error("This input does not have a connection.");
    this.connection.setCheck(check);
    return this;
  }

  setAlign(align: number): this {
    this.align = align;
    return this;
  }

  /** Draws the fields of a drawn block. */
  init(): void {}

  dispose(): void {
    for (const field of this.fieldRow) field.dispose();
    this.connection?.dispose();
    this.sourceBlock_ = null;
  }
}
