import { type BindData, bindEvent_, bindEventWithChecks_, unbindEvent_ } from "../base/bind_events";
import { Colours } from "../base/colours";
import { OUTPUT_SHAPE_ROUND } from "../base/constants";
import type { Size } from "../base/size";
import { sizes } from "../base/sizes";
import { mediaFile } from "../base/tessary";
import { measureText } from "../base/text_widths";
import {
  bodyFrame,
  clamp,
  createSvgElement,
  genUid,
  isTargetInput,
  keepSidewaysSwipes,
  placeOnPage,
  replaceMessageReferences,
} from "../base/utils";
import * as Events from "../model/events";
import type { BlockSvg } from "../view/block/block_svg";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";
import * as DropDownDiv from "../widgets/drop_down_div";
import * as WidgetDiv from "../widgets/widget_div";
import { Field, type FieldJson, type FieldValidator, type FieldValue } from "./field";

/** Pixels between the drop-down arrow and the end of the editor. */
const ARROW_OFFSET = 11;

/** An editable text. Its editor lies over the field, or over the whole block of a number slot. */
export class FieldTextInput extends Field {
  /** Seconds that the editor takes to open and to close. */
  static readonly ANIMATION_TIME = 0.25;
  /** Pixels that the editor is wider than its text. */
  static readonly TEXT_MEASURE_PADDING_MAGIC = 45;
  /** The input of the one open editor, whichever field it belongs to. */
  static htmlInput_: HTMLInputElement | null = null;

  override CURSOR = "text";
  spellcheck_ = true;
  /** Each typed character has to match it. */
  restrictor_: RegExp | null = null;
  workspace_: WorkspaceSvg | null = null;
  /** Called with each accepted text. */
  onFinishEditing_?: (text: string) => void;
  /** Of the drop-down arrow, in a field that has one. */
  arrowSize_ = 0;
  arrowY_ = 0;
  /** One undo takes back all that was typed and picked, also when the block grew and pushed others away. */
  private editGroup_ = "";
  /** The text that the editor last passed on to the field. */
  private oldInputText_: string | null = null;
  private editorBindings_: BindData[] = [];
  /** The editor opened without a keyboard and waits for the first key. */
  private asleep_ = false;
  private readonly resizeOnChange_ = () => this.resizeEditor_();

  constructor(text: string, validator?: FieldValidator | null, restrictor?: RegExp | null) {
    super(text, validator);
    this.setRestrictor(restrictor);
    this.addArgType("text");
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
    if (!this.isBlockItsBody_()) this.className_ += " tessaryEditableLabel";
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
    this.workspace_ = block.workspace;
    this.editGroup_ = genUid();
    WidgetDiv.show(
      this,
      block.RTL,
      this.widgetDispose_(),
      this.widgetDisposeAnimationFinished_(),
      FieldTextInput.ANIMATION_TIME,
    );
    WidgetDiv.DIV.classList.add("fieldTextInput");

    const input = document.createElement("input");
    input.type = "text";
    input.className = "tessaryHtmlInput";
    input.setAttribute("spellcheck", String(this.spellcheck_));
    input.setAttribute("aria-label", this.spokenName_(block));
    input.readOnly = readOnly;
    keepSidewaysSwipes(input);
    FieldTextInput.htmlInput_ = input;
    WidgetDiv.DIV.append(input);
    if (withArrow) this.addEditorArrow_(input, arrowCallback);

    input.value = input.defaultValue = this.text_;
    this.oldInputText_ = null;
    this.validate_();
    this.resizeEditor_();
    if (!quiet) {
      input.focus();
      input.select();
      // Some touch browsers select nothing with the plain call.
      input.setSelectionRange(0, 99999);
    }
    this.bindEvents_(input, quiet || readOnly);
    this.animateOpening_(input);
  }

  /** The picture or the words on the block that the value belongs to. */
  private spokenName_(block: BlockSvg): string {
    const owner = (this.isBlockItsBody_() && block.getParent()) || block;
    const fields = owner.inputList.flatMap(({ fieldRow }) => fieldRow);
    return fields.find((field) => !field.EDITABLE && field.getText())?.getText() ?? "";
  }

  private addEditorArrow_(input: HTMLInputElement, callback?: () => void): void {
    const endSide = this.sourceBlock_?.RTL ? "left" : "right";
    const room = `${this.arrowSize_ + sizes.DROPDOWN_ARROW_PADDING}px`;
    input.style.setProperty(`padding-${endSide}`, room);
    const arrow = document.createElement("img");
    arrow.className = "tessaryTextDropDownArrow";
    arrow.src = mediaFile("dropdown-arrow-dark.svg");
    arrow.alt = "";
    Object.assign(arrow.style, {
      width: `${this.arrowSize_}px`,
      height: `${this.arrowSize_}px`,
      top: `${this.arrowY_}px`,
      [endSide]: `${ARROW_OFFSET}px`,
      cursor: "pointer",
    });
    if (callback) this.editorBindings_.push(bindEvent_(arrow, "mousedown", this, callback));
    WidgetDiv.DIV.append(arrow);
  }

  private animateOpening_(input: HTMLInputElement): void {
    const time = `${FieldTextInput.ANIMATION_TIME}s`;
    const animated = ["box-shadow"];
    if (sizes.FIELD_TEXTINPUT_ANIMATE_POSITIONING) animated.push("padding", "width", "height", "margin-left");
    WidgetDiv.DIV.style.transition = animated.map((property) => `${property} ${time}`).join(", ");
    input.style.transition = `font-size ${time}`;
    input.style.fontSize = `${sizes.FIELD_TEXTINPUT_FONTSIZE_FINAL}pt`;
    WidgetDiv.DIV.style.boxShadow = `0px 0px 0px 4px ${Colours.fieldShadow}`;
  }

  bindEvents_(input: HTMLInputElement, asleep: boolean): void {
    this.asleep_ = asleep;
    this.editorBindings_.push(
      bindEventWithChecks_(input, "keydown", this, this.onHtmlInputKeyDown_),
      bindEventWithChecks_(input, "keyup", this, this.onHtmlInputChange_),
      bindEventWithChecks_(input, "keypress", this, this.onHtmlInputChange_),
      bindEvent_(input, "input", this, this.onHtmlInputChange_),
      // On the body: its listeners run before those of the document, which hold the shortcuts for blocks.
      bindEventWithChecks_(document.body, "keydown", this, this.onDocumentKeyDown_),
    );
    this.workspace_?.addChangeListener(this.resizeOnChange_);
  }

  unbindEvents_(): void {
    this.editorBindings_.forEach(unbindEvent_);
    this.editorBindings_ = [];
    this.workspace_?.removeChangeListener(this.resizeOnChange_);
  }

  onHtmlInputKeyDown_(event: KeyboardEvent): void {
    const input = FieldTextInput.htmlInput_;
    // Within a composed character these keys belong to the input method.
    if (!input || event.isComposing || !["Enter", "Escape", "Tab"].includes(event.key)) return;
    if (event.key === "Escape") input.value = input.defaultValue;
    const block = this.sourceBlock_;
    WidgetDiv.hide();
    DropDownDiv.hideWithoutAnimation();
    if (event.key === "Tab") {
      event.preventDefault();
      block?.tab(this, !event.shiftKey);
    }
  }

  /** Keeps keys that are meant for the text away from the blocks, and wakes a sleeping editor. */
  onDocumentKeyDown_(event: KeyboardEvent): void {
    const input = FieldTextInput.htmlInput_;
    const isInOtherText = event.target !== input && isTargetInput(event);
    if (!input || isInOtherText) return;
    const isDeletion = event.key === "Backspace" || event.key === "Delete";
    if (isDeletion || isShortcut(event)) event.stopPropagation();
    if (!this.asleep_) return;
    if (isDeletion || (typesCharacter(event) && !this.isRefused_(event))) {
      this.asleep_ = false;
      input.readOnly = false;
      // The same key press then lands in the empty input.
      input.value = "";
      input.focus();
    } else if (event.target === document.body) {
      this.onHtmlInputKeyDown_(event);
    }
  }

  private isRefused_({ key, ctrlKey, metaKey }: KeyboardEvent): boolean {
    // Together with Alt, some keyboards type further characters.
    if (key.length !== 1 || ctrlKey || metaKey) return false;
    return this.restrictor_?.test(key) === false && !(key === "," && this.takesCommaAsPoint_());
  }

  /** By what can be typed: digits, but no words. */
  private holdsNumber_(): boolean {
    return this.restrictor_?.test("0") === true && !this.restrictor_.test("a");
  }

  private takesCommaAsPoint_(): boolean {
    return this.holdsNumber_() && this.restrictor_?.test(".") === true && !this.restrictor_.test(",");
  }

  /** Also those that an on-screen keyboard typed without any key. */
  private replaceCommas_(input: HTMLInputElement): void {
    if (!input.value.includes(",") || !this.takesCommaAsPoint_()) return;
    const caret = input.selectionEnd;
    input.value = input.value.replaceAll(",", ".");
    input.setSelectionRange(caret, caret);
  }

  onHtmlInputChange_(event: Event): void {
    if (event.type === "keypress" && this.isRefused_(event as KeyboardEvent)) {
      event.preventDefault();
      return;
    }
    const input = FieldTextInput.htmlInput_;
    if (!input) return;
    this.replaceCommas_(input);
    const text = textOf(input);
    if (text !== this.oldInputText_) {
      this.oldInputText_ = text;
      Events.withGroup(this.editGroup_, () => this.setText(text));
      this.validate_();
    }
    this.resizeEditor_();
  }

  /** Marks the input while the validators reject its text. */
  validate_(): void {
    const input = FieldTextInput.htmlInput_;
    if (!input || !this.sourceBlock_) return;
    input.classList.toggle("tessaryInvalidInput", this.callValidator(input.value) === null);
  }

  /** Lays the editor over the field and makes it as wide as its text. */
  resizeEditor_(): void {
    const input = FieldTextInput.htmlInput_;
    const block = this.sourceBlock_;
    if (!input || !block) return;
    const scale = block.workspace.getScreenScale() / bodyFrame().zoom;
    const fieldWidth = this.bodySize_(block).width * scale;
    const textWidth = sizes.FIELD_TEXTINPUT_EXPAND_PAST_TRUNCATION
      ? (measureInput(input) + FieldTextInput.TEXT_MEASURE_PADDING_MAGIC) * scale
      : fieldWidth;
    const width = clamp(textWidth, sizes.FIELD_WIDTH_MIN_EDIT * scale, sizes.FIELD_WIDTH_MAX_EDIT * scale);

    const { x, y } = this.getAbsoluteXY_();
    const radius = `${this.getBorderRadius() + 0.5}px`;
    input.style.borderRadius = radius;
    const { style } = WidgetDiv.DIV;
    style.width = `${width / scale + 1}px`;
    style.height = `${sizes.FIELD_HEIGHT_MAX_EDIT + 1}px`;
    style.transform = `scale(${scale})`;
    // Half of what it is wider stands out at each side.
    style.marginLeft = `${-(width - fieldWidth) / 2}px`;
    style.borderRadius = radius;
    style.borderColor = block.getColourTertiary();
    placeOnPage(WidgetDiv.DIV, x - scale / 2, y + scale / 2);
  }

  private bodySize_(block: BlockSvg): Size {
    return this.isBlockItsBody_()
      ? block.getHeightWidth()
      : { width: this.getSize().width, height: sizes.FIELD_HEIGHT_MAX_EDIT };
  }

  /** Takes what was chosen in a picker beside the editor, if the validators let it. */
  protected pickValue_(value: number): void {
    const accepted = this.callValidator(String(value || 0));
    if (accepted !== null) Events.withGroup(this.editGroup_, () => this.setValue(accepted));
    if (FieldTextInput.htmlInput_) FieldTextInput.htmlInput_.value = this.getText();
    this.validate_();
    this.resizeEditor_();
  }

  /** What the widget container runs when it begins to close the editor. */
  widgetDispose_(): () => void {
    return () => {
      this.maybeSaveEdit_();
      this.unbindEvents_();
      Events.setGroup(false);
      const input = FieldTextInput.htmlInput_;
      if (input) input.style.fontSize = `${sizes.FIELD_TEXTINPUT_FONTSIZE_INITIAL}pt`;
      const { style } = WidgetDiv.DIV;
      style.boxShadow = "";
      style.marginLeft = "0px";
      const block = this.sourceBlock_;
      if (!block) return;
      const { width, height } = this.bodySize_(block);
      style.width = `${width + 1}px`;
      style.height = `${height + 1}px`;
    };
  }

  /** What the widget container runs when the editor has closed. */
  widgetDisposeAnimationFinished_(): () => void {
    return () => {
      WidgetDiv.DIV.className = "tessaryWidgetDiv";
      WidgetDiv.DIV.removeAttribute("style");
      FieldTextInput.htmlInput_ = null;
    };
  }

  /** Commits the typed text, or goes back to the text at opening when the validators reject it. */
  maybeSaveEdit_(): void {
    const input = FieldTextInput.htmlInput_;
    if (!input) return;
    if (this.sourceBlock_?.isInFlyout && this.holdsNumber_() && !/\d/.test(input.value)) {
      // Every block that is pulled out there would come without a number.
      input.value = input.defaultValue;
    }
    let text = textOf(input);
    if (this.sourceBlock_) {
      const validated = this.callValidator(text);
      text = validated ?? input.defaultValue;
      if (validated !== null) this.onFinishEditing_?.(validated);
    }
    Events.withGroup(this.editGroup_, () => this.setText(text));
    if (this.sourceBlock_?.rendered) this.render_();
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

/** As long as it is as it was at opening, a text keeps the line breaks that its editor can't show. */
function textOf({ value, defaultValue }: HTMLInputElement): string {
  return value === defaultValue.replace(/[\r\n]/g, "") ? defaultValue : value;
}

function isShortcut(event: KeyboardEvent): boolean {
  return event.ctrlKey || event.altKey || event.metaKey;
}

function typesCharacter(event: KeyboardEvent): boolean {
  return event.key.length === 1 && !isShortcut(event);
}

/** The width of the typed text once the opening animation has ended. */
function measureInput(input: HTMLInputElement): number {
  const { fontFamily, fontWeight } = getComputedStyle(input);
  const fontSize = `${sizes.FIELD_TEXTINPUT_FONTSIZE_FINAL}pt`;
  return measureText(fontSize, fontFamily, fontWeight, input.value);
}

Field.register("field_input", FieldTextInput);
