import type { Block } from "../model/block";
import { Field, type FieldValidator, type FieldValue } from "./field";

/** A colour with which the field's block is filled. */
export abstract class FieldColourBase extends Field {
  declare colour_: string;

  constructor(colour: string, validator?: FieldValidator | null) {
    super(null, validator);
    this.setValue(colour);
    this.addArgType("colour");
  }

  override prepare_(): void {
    this.colour_ = "";
  }

  /** Fills the block, and brings an open editor up to date. */
  protected abstract showColour_(block: Block): void;

  override init(): void {
    if (this.fieldGroup_) return;
    super.init();
    this.setValue(this.colour_);
  }

  override getValue(): string {
    return this.colour_;
  }

  override setValue(colour: FieldValue): void {
    if (colour == null) return;
    const newColour = String(colour);
    if (newColour !== this.colour_) this.recordChange_(this.colour_, newColour);
    this.colour_ = newColour;
    if (this.sourceBlock_) this.showColour_(this.sourceBlock_);
  }

  /** "#ff8800" as "#f80"; a colour without a short form stays as it is. */
  override getText(): string {
    return this.colour_.replace(/^#(.)\1(.)\2(.)\3$/, "#$1$2$3");
  }
}
