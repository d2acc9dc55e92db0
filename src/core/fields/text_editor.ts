import { type BindData, bindEvent_, bindEventWithChecks_, unbindEvent_ } from "../base/bind_events";
import { Colours } from "../base/colours";
import type { Size } from "../base/size";
import { sizes } from "../base/sizes";
import { mediaFile } from "../base/tessary";
import { measureText } from "../base/text_widths";
import { bodyFrame, clamp, genUid, isTargetInput, keepSidewaysSwipes, placeOnPage } from "../base/utils";
import * as Events from "../model/events";
import type { BlockSvg } from "../view/block/block_svg";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";
import * as DropDownDiv from "../widgets/drop_down_div";
import * as WidgetDiv from "../widgets/widget_div";
import type { FieldTextInput } from "./field_textinput";

/** Seconds that the editor takes to open and to close. */
export const ANIMATION_TIME = 0.25;
/** Pixels that the editor is wider than its text. */
export const TEXT_MEASURE_PADDING = 45;
/** Pixels between the drop-down arrow and the end of the editor. */
const ARROW_OFFSET = 11;

/** What the field's `showEditor_` was asked for. */
interface Opening {
  quiet: boolean;
  readOnly: boolean;
  withArrow: boolean;
  arrowCallback?: () => void;
}

/** The input over a field, in the widget container. It exists until the container has closed. */
export class TextEditor {
  readonly input = document.createElement("input");
  /** A block that goes leaves its workspace before its editor closes. */
  private readonly workspace: WorkspaceSvg;
  /** One undo takes back all that was typed and picked, also when the block grew and pushed others away. */
  private readonly group_ = genUid();
  /** The text last passed on to the field. */
  private oldText_: string | null = null;
  private bindings_: BindData[] = [];
  /** It opened without a keyboard and waits for the first key. */
  private asleep_: boolean;
  private readonly resizeOnChange_ = () => this.resizeEditor_();

  /** The container is open and empty. */
  constructor(
    private readonly field: FieldTextInput,
    private readonly block: BlockSvg,
    { quiet, readOnly, withArrow, arrowCallback }: Opening,
  ) {
    const { input } = this;
    this.workspace = block.workspace;
    this.asleep_ = quiet || readOnly;
    input.type = "text";
    input.className = "tessaryHtmlInput";
    input.setAttribute("spellcheck", String(field.spellcheck_));
    input.setAttribute("aria-label", this.spokenName_());
    input.readOnly = readOnly;
    keepSidewaysSwipes(input);
    WidgetDiv.DIV.classList.add("fieldTextInput");
    WidgetDiv.DIV.append(input);
    if (withArrow) this.addArrow_(arrowCallback);

    input.value = input.defaultValue = field.getText();
    this.validate_();
    this.resizeEditor_();
    if (!quiet) {
      input.focus();
      input.select();
      // Some touch browsers select nothing with the plain call.
      input.setSelectionRange(0, 99999);
    }
    this.bindEvents_();
    this.animateOpening_();
  }

  /** The picture or the words on the block that the value belongs to. */
  private spokenName_(): string {
    const owner = (this.field.isBlockItsBody_() && this.block.getParent()) || this.block;
    const fields = owner.inputList.flatMap(({ fieldRow }) => fieldRow);
    return fields.find((field) => !field.EDITABLE && field.getText())?.getText() ?? "";
  }

  private addArrow_(callback?: () => void): void {
    const { arrowSize_, arrowY_ } = this.field;
    const endSide = this.block.RTL ? "left" : "right";
    this.input.style.setProperty(`padding-${endSide}`, `${arrowSize_ + sizes.DROPDOWN_ARROW_PADDING}px`);
    const arrow = document.createElement("img");
    arrow.className = "tessaryTextDropDownArrow";
    arrow.src = mediaFile("dropdown-arrow-dark.svg");
    arrow.alt = "";
    Object.assign(arrow.style, {
      width: `${arrowSize_}px`,
      height: `${arrowSize_}px`,
      top: `${arrowY_}px`,
      [endSide]: `${ARROW_OFFSET}px`,
      cursor: "pointer",
    });
    if (callback) this.bindings_.push(bindEvent_(arrow, "mousedown", this.field, callback));
    WidgetDiv.DIV.append(arrow);
  }

  private animateOpening_(): void {
    const time = `${ANIMATION_TIME}s`;
    const animated = ["box-shadow"];
    if (sizes.FIELD_TEXTINPUT_ANIMATE_POSITIONING) animated.push("padding", "width", "height", "margin-left");
    WidgetDiv.DIV.style.transition = animated.map((property) => `${property} ${time}`).join(", ");
    this.input.style.transition = `font-size ${time}`;
    this.input.style.fontSize = `${sizes.FIELD_TEXTINPUT_FONTSIZE_FINAL}pt`;
    WidgetDiv.DIV.style.boxShadow = `0px 0px 0px 4px ${Colours.fieldShadow}`;
  }

  private bindEvents_(): void {
    const { input } = this;
    this.bindings_.push(
      bindEventWithChecks_(input, "keydown", this, this.onHtmlInputKeyDown_),
      bindEventWithChecks_(input, "keyup", this, this.onHtmlInputChange_),
      bindEventWithChecks_(input, "keypress", this, this.onHtmlInputChange_),
      bindEvent_(input, "input", this, this.onHtmlInputChange_),
      // On the body: its listeners run before those of the document, which hold the shortcuts for blocks.
      bindEventWithChecks_(document.body, "keydown", this, this.onDocumentKeyDown_),
    );
    this.workspace.addChangeListener(this.resizeOnChange_);
  }

  private unbindEvents_(): void {
    this.bindings_.forEach(unbindEvent_);
    this.workspace.removeChangeListener(this.resizeOnChange_);
  }

  private onHtmlInputKeyDown_(event: KeyboardEvent): void {
    // Within a composed character these keys belong to the input method.
    if (event.isComposing || !["Enter", "Escape", "Tab"].includes(event.key)) return;
    if (event.key === "Escape") this.input.value = this.input.defaultValue;
    WidgetDiv.hide();
    DropDownDiv.hideWithoutAnimation();
    if (event.key === "Tab") {
      event.preventDefault();
      this.block.tab(this.field, !event.shiftKey);
    }
  }

  /** Keeps keys that are meant for the text away from the blocks, and wakes a sleeping editor. */
  private onDocumentKeyDown_(event: KeyboardEvent): void {
    // The page has handled the key itself.
    if (event.defaultPrevented) return;
    const { input } = this;
    const isInOtherText = event.target !== input && isTargetInput(event);
    if (isInOtherText) return;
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
    return this.field.restrictor_?.test(key) === false && !(key === "," && this.takesCommaAsPoint_());
  }

  /** By what can be typed: digits, but no words. */
  private holdsNumber_(): boolean {
    const { restrictor_ } = this.field;
    return restrictor_?.test("0") === true && !restrictor_.test("a");
  }

  private takesCommaAsPoint_(): boolean {
    const { restrictor_ } = this.field;
    return this.holdsNumber_() && restrictor_?.test(".") === true && !restrictor_.test(",");
  }

  /** Also those that an on-screen keyboard typed without any key. */
  private replaceCommas_(): void {
    const { input } = this;
    if (!input.value.includes(",") || !this.takesCommaAsPoint_()) return;
    const caret = input.selectionEnd;
    input.value = input.value.replaceAll(",", ".");
    input.setSelectionRange(caret, caret);
  }

  private onHtmlInputChange_(event: Event): void {
    if (event.type === "keypress" && this.isRefused_(event as KeyboardEvent)) {
      event.preventDefault();
      return;
    }
    this.replaceCommas_();
    const text = this.text_();
    if (text !== this.oldText_) {
      this.oldText_ = text;
      Events.withGroup(this.group_, () => this.field.setText(text));
      this.validate_();
    }
    this.resizeEditor_();
  }

  /** As long as it is as it was at opening, a text keeps the line breaks that the input can't show. */
  private text_(): string {
    const { value, defaultValue } = this.input;
    return value === defaultValue.replace(/[\r\n]/g, "") ? defaultValue : value;
  }

  takePicked_(value: string): void {
    const { field, input } = this;
    const accepted = field.callValidator(value);
    if (accepted !== null) Events.withGroup(this.group_, () => field.setValue(accepted));
    input.value = field.getText();
    this.validate_();
    this.resizeEditor_();
  }

  /** Marks the input while the validators reject its text. */
  validate_(): void {
    const isRejected = this.field.callValidator(this.input.value) === null;
    this.input.classList.toggle("tessaryInvalidInput", isRejected);
  }

  /** Lays the editor over the field and makes it as wide as its text. */
  resizeEditor_(): void {
    const { field, block, input } = this;
    const scale = this.workspace.getScreenScale() / bodyFrame().zoom;
    const fieldWidth = this.bodySize_().width * scale;
    const textWidth = sizes.FIELD_TEXTINPUT_EXPAND_PAST_TRUNCATION
      ? (measureInput(input) + TEXT_MEASURE_PADDING) * scale
      : fieldWidth;
    const width = clamp(textWidth, sizes.FIELD_WIDTH_MIN_EDIT * scale, sizes.FIELD_WIDTH_MAX_EDIT * scale);

    const { x, y } = field.getAbsoluteXY_();
    const radius = `${field.getBorderRadius() + 0.5}px`;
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

  private bodySize_(): Size {
    return this.field.isBlockItsBody_()
      ? this.block.getHeightWidth()
      : { width: this.field.getSize().width, height: sizes.FIELD_HEIGHT_MAX_EDIT };
  }

  /** Saves the text and shrinks to the size of the field. */
  close_(): void {
    this.maybeSaveEdit_();
    this.unbindEvents_();
    Events.setGroup(false);
    this.input.style.fontSize = `${sizes.FIELD_TEXTINPUT_FONTSIZE_INITIAL}pt`;
    const { width, height } = this.bodySize_();
    Object.assign(WidgetDiv.DIV.style, {
      boxShadow: "",
      marginLeft: "0px",
      width: `${width + 1}px`,
      height: `${height + 1}px`,
    });
  }

  /** Commits the typed text, or goes back to the text at opening when the validators reject it. */
  private maybeSaveEdit_(): void {
    const { field, input } = this;
    if (this.block.isInFlyout && this.holdsNumber_() && Number.isNaN(Number.parseFloat(input.value))) {
      // Every block that is pulled out there would come without a number.
      input.value = input.defaultValue;
    }
    const accepted = field.callValidator(field.readTyped_(this.text_()));
    if (accepted !== null) field.onFinishEditing_?.(accepted);
    Events.withGroup(this.group_, () => field.setText(accepted ?? input.defaultValue));
    if (this.block.rendered) field.render_();
  }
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
