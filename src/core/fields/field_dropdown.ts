import { sizes } from "../base/sizes";
import { createSvgElement } from "../base/utils";
import type { Menu, MenuItem } from "../widgets/menu";
import { Field, type FieldJson, type FieldValidator, type FieldValue } from "./field";
import * as OptionMenu from "./option_menu";

/** A choice from a menu. It stores the chosen option's value and shows its label. */
export class FieldDropdown extends Field implements OptionMenu.OptionMenuField {
  override CURSOR = "default";
  value_ = "";
  override prefixField: string | null = null;
  override suffixField: string | null = null;
  selectedItem: MenuItem | null = null;
  dropDownOpen_ = false;
  disableColourChange_ = false;
  arrow_: SVGImageElement | null = null;
  arrowSize_ = 12;
  arrowX_ = 0;
  arrowY_ = 11;

  constructor(
    public menuGenerator_: OptionMenu.MenuGenerator,
    validator?: FieldValidator | null,
  ) {
    // The first value needs the options, which need the field.
    super(null, validator);
    this.trimOptions_();
    this.setFirstValue_();
    this.addArgType("dropdown");
  }

  protected setFirstValue_(): void {
    const [first] = this.getOptions();
    if (!first) throw new Error("A drop-down field needs at least one option.");
    this.value_ = String(first[1]);
    this.showValue_();
  }

  static override fromJson(json: FieldJson): FieldDropdown {
    return new FieldDropdown(json.options as OptionMenu.Option[]);
  }

  override init(): void {
    const block = this.sourceBlock_;
    if (this.fieldGroup_ || !block) return;
    this.arrow_ = OptionMenu.createArrow("dropdown-arrow.svg");
    this.className_ += " tessaryDropdownText";
    super.init();
    if (!block.isShadow()) {
      this.box_ = createSvgElement("rect", {
        rx: sizes.CORNER_RADIUS,
        ry: sizes.CORNER_RADIUS,
        x: 0,
        y: 0,
        stroke: block.getColourTertiary(),
        fill: block.getColour(),
        class: "tessaryBlockBackground",
        "fill-opacity": 1,
      });
      this.textElement_?.before(this.box_);
    }
    this.textElement_?.after(this.arrow_);
    this.updateTextNode_();
    this.render_();
    // The block may not have its place on the page yet: measured again when it is drawn.
    this.size_.width = 0;
  }

  override showEditor_(): void {
    OptionMenu.openMenu(this, this.value_);
  }

  onHide(): void {
    OptionMenu.menuClosed(this);
  }

  onItemSelected(_menu: Menu, item: MenuItem): void {
    OptionMenu.chooseItem(this, item);
  }

  trimOptions_(): void {
    OptionMenu.trimOptions(this);
  }

  override isOptionListDynamic(): boolean {
    return typeof this.menuGenerator_ === "function";
  }

  override getOptions(): OptionMenu.Option[] {
    return OptionMenu.optionsOf(this);
  }

  override getValue(): string | null {
    return this.value_;
  }

  override setValue(newValue: FieldValue): void {
    if (newValue == null || String(newValue) === this.value_) return;
    this.recordChange_(this.value_, newValue);
    if (this.selectedItem) this.selectedItem.checked = false;
    this.selectedItem = null;
    this.value_ = String(newValue);
    this.showValue_();
  }

  private showValue_(): void {
    const chosen = this.getOptions().find(([, value]) => String(value) === this.value_);
    // A value without an option shows itself: a generator may offer it later.
    const label = chosen ? chosen[0] : this.value_;
    this.text_ = typeof label === "string" ? label : (label.alt ?? "");
    this.forceRerender();
  }

  override setText(text: FieldValue): void {
    if (text == null || String(text) === this.text_) return;
    this.text_ = String(text);
    this.updateTextNode_();
    this.forceRerender();
  }

  override positionArrow(textWidth: number): number {
    return OptionMenu.positionArrow(this, textWidth);
  }

  override dispose(): void {
    this.selectedItem = null;
    super.dispose();
  }
}

Field.register("field_dropdown", FieldDropdown);
