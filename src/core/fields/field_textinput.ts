import { OUTPUT_SHAPE_ROUND } from "../base/constants";
import { sizes } from "../base/sizes";
import { createSvgElement, replaceMessageReferences } from "../base/utils";
import * as WidgetDiv from "../widgets/widget_div";
import { Field, type FieldJson, type FieldValidator, type FieldValue } from "./field";
import { ANIMATION_TIME, TEXT_MEASURE_PADDING, TextEditor } from "./text_editor";

/** An editable text. Its editor lies over the field, or over the whole block of a number slot. */
export class FieldTextInput extends Field {
  static readonly ANIMATION_TIME = ANIMATION_TIME;
  static readonly TEXT_MEASURE_PADDING_MAGIC = TEXT_MEASURE_PADDING;
  /** The one open editor, whichever field it belongs to. */
  static editor_: TextEditor | null = null;

  override CURSOR = "text";
  spellcheck_ = true;
  /** Each typed character has to match it. */
  restrictor_: RegExp | null = null;
  /** Called with each accepted text. */
  onFinishEditing_?: (text: string) => void;
  /** Of the drop-down arrow, in a field that has one. */
  arrowSize_ = 0;
  arrowY_ = 0;

  constructor(text: string, validator?: FieldValidator | null, restrictor?: RegExp | null) {
    super(text, validator);
    this.setRestrictor(restrictor);
    this.addArgType("text");
  }

  static get htmlInput_(): HTMLInputElement | null {
    return FieldTextInput.editor_?.input ?? null;
  }

  static override fromJson(json: FieldJson): FieldTextInput {
    return new FieldTextInput(replaceMessageReferences(String(json.text ?? ""))).withSpellcheck_(json);
  }

  /** Any other setting than a boolean keeps the default. */
  protected withSpellcheck_({ spellcheck }: FieldJson): this {
    if (typeof spellcheck === "boolean") this.setSpellcheck(spellcheck);
    return this;
  }

  override init(): void {
    const block = this.sourceBlock_;
    if (this.fieldGroup_ || !block) return;
    super.init();
    if (this.isBlockItsBody_()) return;
    this.box_ = createSvgElement("rect", { x: 0, y: 0, fill: block.getColourTertiary() });
    this.textElement_?.before(this.box_);
    this.render_();
    // The block may not have its place on the page yet: measured again when it is drawn.
    this.size_.width = 0;
  }

  /** A value that the validators reject is kept all the same: only the editor refuses it. */
  override setValue(newValue: FieldValue): void {
    if (newValue == null) return;
    const validated = this.sourceBlock_ ? this.callValidator(String(newValue)) : newValue;
    super.setValue(validated ?? newValue);
  }

  /** Takes any text, valid or not, so that the block shows what is being typed. */
  override setText(newText: FieldValue): void {
    if (newText == null || String(newText) === this.text_) return;
    this.recordChange_(this.text_, String(newText));
    super.setText(newText);
  }

  setSpellcheck(check: boolean): void {
    this.spellcheck_ = check;
  }

  setRestrictor(restrictor?: RegExp | null): void {
    this.restrictor_ = restrictor ?? null;
  }

  getBorderRadius(): number {
    const isRound = this.sourceBlock_?.getOutputShape() === OUTPUT_SHAPE_ROUND;
    return isRound ? sizes.NUMBER_FIELD_CORNER_RADIUS : sizes.TEXT_FIELD_CORNER_RADIUS;
  }

  /**
   * Opens the editor over the field.
   * @param quiet Don't take the focus, so that no on-screen keyboard opens; the first key typed wakes the editor.
   * @param readOnly Take the focus, but open no on-screen keyboard before a key is typed.
   * @param withArrow Show a drop-down arrow at the end of the text.
   * @param arrowCallback Called on the field when that arrow is pressed.
   */
  override showEditor_(quiet = false, readOnly = false, withArrow = false, arrowCallback?: () => void): void {
    const block = this.sourceBlock_;
    if (!block) return;
    WidgetDiv.show(
      this,
      block.RTL,
      this.widgetDispose_(),
      this.widgetDisposeAnimationFinished_(),
      ANIMATION_TIME,
    );
    FieldTextInput.editor_ = new TextEditor(this, block, { quiet, readOnly, withArrow, arrowCallback });
  }

  /** What counts of a typed text when its editor closes. */
  readTyped_(text: string): string {
    return text;
  }

  /** Marks the open editor's input while the validators reject its text. */
  validate_(): void {
    FieldTextInput.editor_?.validate_();
  }

  /** Fits the open editor to its text and its field. */
  resizeEditor_(): void {
    FieldTextInput.editor_?.resizeEditor_();
  }

  /** Takes what was chosen in a picker beside the editor, if the validators let it. */
  protected pickValue_(value: number): void {
    FieldTextInput.editor_?.takePicked_(String(value || 0));
  }

  /** What the widget container runs when it begins to close the editor. */
  widgetDispose_(): () => void {
    return () => FieldTextInput.editor_?.close_();
  }

  /** What the widget container runs when the editor has closed. */
  widgetDisposeAnimationFinished_(): () => void {
    return () => {
      WidgetDiv.DIV.className = "tessaryWidgetDiv";
      WidgetDiv.DIV.removeAttribute("style");
      FieldTextInput.editor_ = null;
    };
  }

  /** A validator for any number, written as people do: "1,000", or a letter O for a zero. */
  static numberValidator(text: string | null): string | null {
    console.warn("Tessary.FieldTextInput.numberValidator is deprecated. Use Tessary.FieldNumber instead.");
    if (text === null) return null;
    const number = Number.parseFloat(String(text).replace(/O/gi, "0").replace(/,/g, "") || "0");
    return Number.isNaN(number) ? null : String(number);
  }

  static nonnegativeIntegerValidator(text: string | null): string | null {
    const number = FieldTextInput.numberValidator(text);
    return number && String(Math.max(0, Math.floor(Number(number))));
  }
}

Field.register("field_input", FieldTextInput);
