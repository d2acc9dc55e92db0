import { assert } from "../base/assert";
import { type BindData, bindEventWithChecks_, unbindEvent_ } from "../base/bind_events";
import { Colours } from "../base/colours";
import { Coordinate } from "../base/coordinate";
import type { Edges } from "../base/rect";
import { Size } from "../base/size";
import { sizes } from "../base/sizes";
import * as TextWidths from "../base/text_widths";
import * as Touch from "../base/touch";
import { copiesOf, createSvgElement, updateAttribute, windowBox } from "../base/utils";
import type { Block } from "../model/block";
import * as Events from "../model/events";
import { fieldFromJson, fieldTypes } from "../model/field_types";
import type { VariableModel } from "../model/variable_model";
import type { BlockSvg } from "../view/block/block_svg";
import { closePopupsOf } from "../widgets/chaff";
import type { Option } from "./option_menu";

/** What a field accepts as its value; it keeps a text. */
export type FieldValue = string | number | boolean | null | undefined;

/** Null rejects a proposed text, no answer keeps it, any other answer replaces it. */
export type FieldValidator = (this: Field, text: string) => string | null | undefined;

/** A field in a block definition. Each field class reads further keys of its own. */
export interface FieldJson {
  type: string;
  name?: string;
  [key: string]: unknown;
}

export interface FieldClass {
  readonly name: string;
  fromJson(json: object): Field | null;
}

const TEXT_CLASS = "tessaryText";

/** A text around whose middle the browser puts its letters. */
export const createCentredText = copiesOf(() => {
  const centred = { "text-anchor": "middle", "dominant-baseline": "middle", dy: "0" };
  return createSvgElement("text", { ...centred, class: TEXT_CLASS });
});

const createGroup = copiesOf(() => createSvgElement("g", {}));

/** A text or picture in a row of a block. The base shows a text and has no editor. */
export class Field {
  static readonly TYPE_MAP_ = fieldTypes;
  static readonly NBSP = "\u00A0";
  /** For field classes of host pages: how far a text goes down where a browser can't centre it. */
  static readonly IE_TEXT_OFFSET = "0.3em";
  static readonly startCache = TextWidths.startCache;
  static readonly stopCache = TextWidths.stopCache;
  static readonly getCachedWidth = TextWidths.getCachedWidth;

  /** Has an editor. */
  EDITABLE = true;
  /** Its value is saved in project files. */
  SERIALIZABLE = true;
  /** The pointer over the field while it can be edited. */
  CURSOR = "";

  name?: string;
  className_ = TEXT_CLASS;
  text_ = "";
  /** A plain block in a workspace that is not drawn: look at `rendered` before asking it to redraw. */
  sourceBlock_: BlockSvg | null = null;
  visible_ = true;
  argType_: string[] | null = null;
  validator_: FieldValidator | null = null;
  /** The last press came from a finger, so the editor shows its touch layout. */
  useTouchInteraction_ = false;
  /** In workspace units. A width of 0 has to be measured. */
  size_ = new Size(sizes.FIELD_WIDTH, sizes.FIELD_HEIGHT);
  maxDisplayLength = sizes.MAX_DISPLAY_LENGTH;

  fieldGroup_: SVGGElement | null = null;
  textElement_: SVGTextElement | null = null;
  mouseDownWrapper_: BindData | null = null;
  /** The background that some fields draw behind their text. */
  box_?: SVGRectElement | null;
  /** Texts that become labels beside the field when it joins a row. */
  prefixField?: string | null;
  suffixField?: string | null;
  /** Width that `positionArrow` added. */
  arrowWidth_ = 0;

  // What only some field classes have.
  showEditor_?(): void;
  isOptionListDynamic?(): boolean;
  getOptions?(): Option[];
  getVariable?(): VariableModel | null;
  /** Puts the menu arrow after a text of this width; returns the width that it adds. */
  positionArrow?(textWidth: number): number;

  /** @param setup Handed to `prepare_`, for a subclass whose `setValue` needs more than the value. */
  constructor(value: FieldValue, validator?: FieldValidator | null, setup?: unknown) {
    this.prepare_(setup);
    this.setValue(value);
    this.setValidator(validator ?? null);
  }

  /** Runs before the first `setValue`; a subclass sets up here what that needs. */
  prepare_(_setup: unknown): void {}

  static register(type: string, fieldClass: FieldClass): void {
    if (typeof type !== "string" || !type.trim()) throw new Error(`Invalid field type "${type}"`);
    // Inherited from here, it would look for itself in the registry for ever.
    if (typeof fieldClass?.fromJson !== "function" || fieldClass.fromJson === Field.fromJson) {
      throw new Error(`Field "${fieldClass?.name}" must have a fromJson function`);
    }
    fieldTypes.set(type, fieldClass);
  }

  /** Null when no class is registered for the type. */
  static fromJson(json: object): Field | null {
    return fieldFromJson(json);
  }

  static get cacheWidths_(): Map<string, number> | null {
    return TextWidths.cache;
  }

  static get cacheReference_(): number {
    return TextWidths.users;
  }

  setSourceBlock(block: Block): void {
    assert(!this.sourceBlock_, "Field already bound to a block.");
    this.sourceBlock_ = block as BlockSvg;
  }

  /** Draws the field into its block. */
  init(): void {
    const block = this.sourceBlock_;
    if (this.fieldGroup_ || !block) return;
    const group = this.createGroup_();
    const argTypes = this.getArgTypes();
    // A shadow block has the shape of its one field.
    if (argTypes) (block.isShadow() ? block.svgGroup_ : group).setAttribute("data-argument-type", argTypes);

    this.textElement_ = createCentredText();
    this.textElement_.setAttribute("y", String(this.size_.height / 2 + sizes.FIELD_TOP_PADDING));
    if (this.className_ !== TEXT_CLASS) this.textElement_.setAttribute("class", this.className_);
    if (this.EDITABLE && !this.isBlockItsBody_()) this.textElement_.classList.add("tessaryEditableLabel");
    group.append(this.textElement_);
    this.updateEditable();
    block.getSvgRoot().appendChild(group);
    this.render_();
    this.size_.width = 0;
    this.bindPresses_();
  }

  protected createGroup_(): SVGGElement {
    this.fieldGroup_ = createGroup();
    if (!this.visible_) this.fieldGroup_.style.display = "none";
    return this.fieldGroup_;
  }

  protected bindPresses_(): void {
    const target = this.getClickTarget_();
    this.mouseDownWrapper_ = bindEventWithChecks_(target, "mousedown", this, this.onMouseDown_);
  }

  /** Fields that refer to the workspace take what they need from it here. */
  initModel(): void {}

  dispose(): void {
    // While the field still has its block, so that an open editor can save its text. Closing ends the event group,
    // but not that of whoever disposes of the field.
    Events.withGroup(Events.getGroup(), () => closePopupsOf(this));
    if (this.mouseDownWrapper_) unbindEvent_(this.mouseDownWrapper_);
    this.mouseDownWrapper_ = null;
    this.sourceBlock_ = null;
    this.getSvgRoot()?.remove();
    this.fieldGroup_ = null;
    this.textElement_ = null;
    this.validator_ = null;
  }

  updateEditable(): void {
    const group = this.fieldGroup_;
    if (!this.EDITABLE || !group || !this.sourceBlock_) return;
    const isEditable = this.sourceBlock_.isEditable();
    group.setAttribute("class", isEditable ? "tessaryEditableText" : "tessaryNonEditableText");
    if (this.CURSOR) group.setAttribute("cursor", isEditable ? this.CURSOR : "inherit");
  }

  isCurrentlyEditable(): boolean {
    return this.EDITABLE && this.sourceBlock_?.isEditable() === true;
  }

  isVisible(): boolean {
    return this.visible_;
  }

  setVisible(visible: boolean): void {
    if (this.visible_ === visible) return;
    this.visible_ = visible;
    const root = this.getSvgRoot();
    if (!root) return;
    root.style.display = visible ? "block" : "none";
    this.render_();
  }

  addArgType(argType: string): void {
    this.argType_ ??= [];
    this.argType_.push(argType);
  }

  getArgTypes(): string | null {
    return this.argType_?.join(" ") ?? null;
  }

  setValidator(validator: FieldValidator | null): void {
    this.validator_ = validator;
  }

  getValidator(): FieldValidator | null {
    return this.validator_;
  }

  /** What the field class itself demands of a text. */
  classValidator(text: string): string | null | undefined {
    return text;
  }

  /** The text as the validators want it, or null when one of them rejects it. */
  callValidator(text: string): string | null {
    const byClass = this.classValidator(text);
    if (byClass === null) return null;
    const proposed = byClass ?? text;
    const byUser = this.validator_?.call(this, proposed);
    return byUser === undefined ? proposed : byUser;
  }

  getSvgRoot(): SVGElement | null {
    return this.fieldGroup_;
  }

  render_(): void {
    if (this.visible_ && this.textElement_) {
      const text = this.getDisplayText_();
      if (this.textElement_.textContent !== text) this.textElement_.textContent = text;
      this.updateWidth();
      updateAttribute(this.textElement_, "x", this.textCentre_());
    }
    if (!this.box_) return;
    updateAttribute(this.box_, "width", this.size_.width);
    updateAttribute(this.box_, "height", this.size_.height);
  }

  /** True in a number slot, and for a number that lies there loose: the text needs no box of its own. */
  isBlockItsBody_(): boolean {
    const block = this.sourceBlock_;
    return block?.isShadow() === true || block?.getColour() === Colours.textField;
  }

  /** From the field's left edge. */
  private textCentre_(): number {
    const { width } = this.size_;
    const isRtl = this.sourceBlock_?.RTL;
    const centre = (width - this.arrowWidth_) / 2 + (isRtl ? this.arrowWidth_ : 0);
    if (!this.EDITABLE || !this.isBlockItsBody_() || this.positionArrow) return centre;
    // The block around a short text is wider than the text.
    const least = sizes.FIELD_WIDTH / 2;
    return isRtl ? Math.min(width - least, centre) : Math.max(least, centre);
  }

  updateWidth(): void {
    if (!this.textElement_) return;
    const textWidth =
      Field.getCachedWidth(this.textElement_) + (this.EDITABLE ? sizes.EDITABLE_FIELD_PADDING : 0);
    this.arrowWidth_ = this.positionArrow?.(textWidth) ?? 0;
    this.size_.width = textWidth + this.arrowWidth_ + (this.box_ ? 2 * sizes.BOX_FIELD_PADDING : 0);
  }

  getSize(): Size {
    if (!this.size_.width) this.render_();
    return this.size_;
  }

  /** The field's box on the page, in pixels. */
  getScaledBBox_(): Edges {
    const { width, height } = this.getSize();
    const { x, y } = this.getAbsoluteXY_();
    const scale = this.sourceBlock_?.workspace?.getScreenScale() ?? 1;
    return { top: y, bottom: y + height * scale, left: x, right: x + width * scale };
  }

  getDisplayText_(): string {
    if (!this.text_) return Field.NBSP;
    const shown = this.isTruncated_() ? `${this.text_.slice(0, this.maxDisplayLength - 2)}…` : this.text_;
    const text = shown.replace(/\s/g, Field.NBSP);
    const block = this.sourceBlock_;
    if (!block?.RTL) return text;
    // A number that is typed in keeps its sign in front; any other text runs from right to left.
    const embedding =
      block.editable_ && (block.type === "math_number" || /^-[\d.]+$/.test(text)) ? "\u202A" : "\u202B";
    return `${embedding}${text}\u202C`;
  }

  private isTruncated_(): boolean {
    return this.text_.length > this.maxDisplayLength;
  }

  getText(): string {
    return this.text_;
  }

  /** Changes what the field shows, without an event. */
  setText(newText: FieldValue): void {
    if (newText === null || newText === undefined || String(newText) === this.text_) return;
    this.text_ = String(newText);
    this.forceRerender();
  }

  forceRerender(): void {
    this.size_.width = 0;
    if (!this.sourceBlock_?.rendered) return;
    // A block whose size stays the same isn't drawn anew, and would go on showing the old text.
    this.render_();
    this.sourceBlock_.render();
    this.sourceBlock_.bumpNeighbours_();
  }

  /** Writes the text into the drawing at once, before the block is rendered. */
  updateTextNode_(): void {
    if (!this.textElement_) return;
    this.textElement_.textContent = this.getDisplayText_();
    this.textElement_.setAttribute(
      "class",
      this.className_ + (this.isTruncated_() ? " tessaryTextTruncated" : ""),
    );
    this.size_.width = 0;
  }

  /** The text that project files keep. */
  getValue(): string | null {
    return this.getText();
  }

  setValue(newValue: FieldValue): void {
    if (newValue === null || newValue === undefined) return;
    const oldValue = this.getValue();
    if (String(newValue) === oldValue) return;
    this.recordChange_(oldValue, newValue);
    this.setText(newValue);
  }

  /** A field without a block changes unnoticed. */
  recordChange_(oldValue: Events.EventValue, newValue: Events.EventValue): void {
    if (!this.sourceBlock_ || !Events.isEnabled()) return;
    Events.fire(new Events.BlockChange(this.sourceBlock_, "field", this.name, oldValue, newValue));
  }

  /** A press on the field may turn out to be a click on it; the gesture decides. */
  onMouseDown_(event: Touch.PointerLikeEvent): void {
    const workspace = this.sourceBlock_?.workspace;
    if (!workspace) return;
    workspace.getGesture(event)?.setStartField(this);
    this.useTouchInteraction_ = Touch.getTouchIdentifierFromEvent(event) !== "mouse";
  }

  /** Only pictures and labels have a tooltip of their own. */
  setTooltip(_tooltip: unknown): void {}

  /** A value block with a single field, such as a number, takes the presses on the whole block. */
  getClickTarget_(): SVGElement {
    const block = this.sourceBlock_;
    const fields = block?.inputList.reduce((count, input) => count + input.fieldRow.length, 0) ?? 0;
    const root = block?.outputConnection && fields <= 1 ? block.getSvgRoot() : this.getSvgRoot();
    assert(root, "Field is not drawn.");
    return root;
  }

  getAbsoluteXY_(): Coordinate {
    const { left, top } = windowBox(this.getClickTarget_());
    return new Coordinate(left + window.scrollX, top + window.scrollY);
  }

  /** True for fields whose value is the id of a variable. */
  referencesVariables(): boolean {
    return false;
  }
}
