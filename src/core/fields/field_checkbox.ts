import { createSvgElement } from "../base/utils";
import { Field, type FieldJson, type FieldValidator } from "./field";

/** A check mark that a click sets or clears. Its saved value is "TRUE" or "FALSE", its events carry flags. */
export class FieldCheckbox extends Field {
  static readonly CHECK_CHAR = "\u2713";

  override CURSOR = "default";
  state_ = false;
  checkElement_: SVGTextElement | null = null;

  constructor(state: unknown, validator?: FieldValidator | null) {
    super(null, validator);
    this.setValue(state);
    this.addArgType("checkbox");
  }

  static override fromJson(json: FieldJson): FieldCheckbox {
    return new FieldCheckbox(json.checked ? "TRUE" : "FALSE");
  }

  override init(): void {
    if (this.fieldGroup_) return;
    super.init();
    // The middle of the mark, drawn from its corner, goes where that of a text would be.
    const dx = Number(this.textElement_?.getAttribute("x")) - 3;
    const dy = this.size_.height / 2 - 9;
    this.checkElement_ = createSvgElement(
      "text",
      {
        class: `${this.textElement_?.getAttribute("class")} tessaryCheckbox`,
        x: -3,
        y: 14,
        transform: `translate(${dx},${dy})`,
      },
      this.fieldGroup_,
    );
    this.checkElement_.textContent = FieldCheckbox.CHECK_CHAR;
    this.showState_();
  }

  private showState_(): void {
    if (this.checkElement_) this.checkElement_.style.display = this.state_ ? "block" : "none";
  }

  override getValue(): string {
    return String(this.state_).toUpperCase();
  }

  override setValue(newState: unknown): void {
    const state = typeof newState === "string" ? newState.toUpperCase() === "TRUE" : Boolean(newState);
    if (state === this.state_) return;
    this.recordChange_(this.state_, state);
    this.state_ = state;
    this.showState_();
  }

  override showEditor_(): void {
    const proposed: unknown = !this.state_;
    const state = this.sourceBlock_ ? this.callValidator(proposed as string) : proposed;
    if (state !== null) this.setValue(String(state));
  }
}

Field.register("field_checkbox", FieldCheckbox);
