import { type BindData, bindEvent_, unbindEvent_ } from "../base/bind_events";
import type { PointerLikeEvent } from "../base/touch";
import * as Touch from "../base/touch";
import type { Menu, MenuItem } from "../widgets/menu";
import * as WidgetDiv from "../widgets/widget_div";
import { Field, type FieldJson, type FieldValidator } from "./field";
import { FieldTextInput } from "./field_textinput";
import * as OptionMenu from "./option_menu";

/** A text that can be typed, or picked from a menu behind its arrow. */
export class FieldTextDropdown extends FieldTextInput implements OptionMenu.OptionMenuField {
  override prefixField: string | null = null;
  override suffixField: string | null = null;
  selectedItem: MenuItem | null = null;
  dropDownOpen_ = false;
  disableColourChange_ = true;
  arrow_: SVGImageElement | null = null;
  override arrowSize_ = 12;
  arrowX_ = 0;
  override arrowY_ = 11;
  private mouseUpWrapper_: BindData | null = null;

  constructor(
    text: string,
    public menuGenerator_: OptionMenu.MenuGenerator,
    validator?: FieldValidator | null,
    restrictor?: RegExp | null,
  ) {
    super(text, validator, restrictor);
    OptionMenu.trimOptions(this);
    this.addArgType("textdropdown");
  }

  static override fromJson(json: FieldJson): FieldTextDropdown {
    const text = String(json.text ?? "");
    return new FieldTextDropdown(text, json.options as OptionMenu.Option[]).withSpellcheck_(json);
  }

  override init(): void {
    if (this.fieldGroup_) return;
    // First: drawing the text puts the arrow in its place.
    this.arrow_ = OptionMenu.createArrow(
      this.isBlockItsBody_() ? "dropdown-arrow-dark.svg" : "dropdown-arrow.svg",
    );
    this.arrow_.style.cursor = "pointer";
    super.init();
    this.textElement_?.after(this.arrow_);
    this.mouseUpWrapper_ = bindEvent_(this.arrow_, "mouseup", this, this.onArrowReleased_);
  }

  /**
   * The release of a click: a drag that ends here, or a long press, opens no menu. It comes before the release that
   * the gesture handles, which then finds the menu open and leaves the text editor closed.
   */
  private onArrowReleased_(event: PointerLikeEvent): void {
    const gesture = this.sourceBlock_?.workspace.getGesture(event);
    if (gesture && !gesture.isDragging() && this.isCurrentlyEditable()) this.showDropdown_();
  }

  override dispose(): void {
    if (this.mouseUpWrapper_) {
      unbindEvent_(this.mouseUpWrapper_);
      this.mouseUpWrapper_ = null;
      Touch.clearTouchIdentifier();
    }
    super.dispose();
  }

  override showEditor_(): void {
    if (this.dropDownOpen_) return;
    super.showEditor_(false, false, true, () => {
      WidgetDiv.hide();
      this.showDropdown_();
      Touch.clearTouchIdentifier();
    });
  }

  /** No option is shown checked: the field holds a text, not a choice. */
  showDropdown_(): void {
    OptionMenu.openMenu(this, null);
  }

  onHide(): void {
    OptionMenu.menuClosed(this);
  }

  onItemSelected(_menu: Menu, item: MenuItem): void {
    OptionMenu.chooseItem(this, item);
  }

  override isOptionListDynamic(): boolean {
    return typeof this.menuGenerator_ === "function";
  }

  override getOptions(): OptionMenu.Option[] {
    return OptionMenu.optionsOf(this);
  }

  override positionArrow(textWidth: number): number {
    return OptionMenu.positionArrow(this, textWidth);
  }
}

Field.register("field_textdropdown", FieldTextDropdown);
