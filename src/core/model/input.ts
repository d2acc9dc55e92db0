import { assert } from "../base/assert";
import { ALIGN_LEFT, DUMMY_INPUT, INPUT_VALUE } from "../base/constants";
import { makers } from "../base/makers";
import { createSvgElement } from "../base/utils";
import type { Field } from "../fields/field";
import type { RenderedConnection } from "../view/rendered_connection";
import { type Block, isDrawn } from "./block";
import type { Connection, TypeCheck } from "./connection";

/** One row of a block: fields, and in a value or statement row the connection behind them. */
export class Input {
  sourceBlock_: Block | null;
  fieldRow: Field[] = [];
  /** The shape of an empty value input, for a renderer that draws one. */
  outlinePath: SVGPathElement | null = null;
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
    if (this.sourceBlock_.rendered) field.init();
    field.name = name;

    let next = index;
    if (field.prefixField) next = this.insertFieldAt(next, field.prefixField);
    this.fieldRow.splice(next++, 0, field);
    if (field.suffixField) next = this.insertFieldAt(next, field.suffixField);
    this.redrawBlock();
    return next;
  }

  removeField(name: string): void {
    const index = this.fieldRow.findIndex((field) => field.name === name);
    assert(index !== -1, 'Field "%s" not found.', name);
    this.fieldRow[index].dispose();
    this.fieldRow.splice(index, 1);
    this.redrawBlock();
  }

  isVisible(): boolean {
    return this.visible_;
  }

  /** Returns the blocks that the caller has to render. */
  setVisible(visible: boolean): Block[] {
    if (this.visible_ === visible) return [];
    this.visible_ = visible;
    for (const field of this.fieldRow) field.setVisible(visible);
    const connection = this.connection as RenderedConnection | null;
    if (!connection) return [];

    const toRender = visible ? connection.unhideAll() : [];
    if (!visible) connection.hideAll();
    const child = connection.targetBlock();
    if (child) {
      child.getSvgRoot().style.display = visible ? "block" : "none";
      // It is drawn anew when it shows again.
      if (!visible) child.rendered = false;
    }
    return toRender;
  }

  setCheck(check: TypeCheck): this {
    if (!this.connection) throw new Error("This input does not have a connection.");
    this.connection.setCheck(check);
    return this;
  }

  setAlign(align: number): this {
    this.align = align;
    if (this.sourceBlock_ && isDrawn(this.sourceBlock_)) this.sourceBlock_.render();
    return this;
  }

  init(): void {
    if (!this.sourceBlock_?.workspace?.rendered) return;
    for (const field of this.fieldRow) field.init();
  }

  initOutlinePath(svgRoot: SVGElement): void {
    if (!this.sourceBlock_?.workspace?.rendered || this.outlinePath || this.type !== INPUT_VALUE) return;
    this.outlinePath = createSvgElement(
      "path",
      { class: "tessaryPath", style: "visibility: hidden", d: "" },
      svgRoot,
    );
  }

  dispose(): void {
    this.outlinePath?.remove();
    for (const field of this.fieldRow) field.dispose();
    this.connection?.dispose();
    this.sourceBlock_ = null;
  }

  private redrawBlock(): void {
    if (!this.sourceBlock_ || !isDrawn(this.sourceBlock_)) return;
    this.sourceBlock_.render();
    this.sourceBlock_.bumpNeighbours_();
  }
}
