import { bindEvent_ } from "../base/bind_events";
import { sizes } from "../base/sizes";
import { createHtmlElement, preventDefault } from "../base/utils";
import type { Block } from "../model/block";
import * as DropDownDiv from "../widgets/drop_down_div";
import { Field, type FieldJson, type FieldValue } from "./field";
import { FieldImage } from "./field_image";
import { createArrow } from "./option_menu";
import { holderOf, takeDropDown } from "./pickers";

/** Pixels on each side of a button; the style sheet has the same. */
const BUTTON_MARGIN = 4;

interface IconOption {
  src: string;
  width: number;
  height: number;
  alt: string;
  value: string;
  type?: undefined;
}
/** An empty space in the grid. */
interface IconPlaceholder {
  type: "placeholder";
  width: number;
  height: number;
}
export type IconMenuEntry = IconOption | IconPlaceholder;

/** A choice among pictures. The chosen one is shown by the block that holds the field's block. */
export class FieldIconMenu extends Field {
  /** Pixels that the grid may take. A host page may change it. */
  static DROPDOWN_WIDTH = 300;

  override CURSOR = "default";
  value_: string | null = null;
  arrowX_ = 18;
  arrowY_ = 10;
  arrowIcon_: SVGImageElement | null = null;
  /** The block's primary colour, while the open menu has it replaced. */
  savedPrimary_ = "";

  constructor(readonly icons_: IconMenuEntry[]) {
    super(null);
    const [first] = icons_;
    if (!first) throw new Error("An icon menu field needs at least one icon.");
    if (!isPlaceholder(first)) this.setValue(first.value);
    this.addArgType("iconmenu");
  }

  static override fromJson(json: FieldJson): FieldIconMenu {
    return new FieldIconMenu(json.options as IconMenuEntry[]);
  }

  override init(): void {
    const block = this.sourceBlock_;
    if (this.fieldGroup_ || !block) return;
    if (block.RTL) this.arrowX_ = -this.arrowX_ - 12;
    this.arrowIcon_ = createArrow("dropdown-arrow.svg");
    this.setArrowUpright_(true);
    block.getSvgRoot().append(this.arrowIcon_);
    super.init();
  }

  private setArrowUpright_(upright: boolean): void {
    const half = DropDownDiv.ARROW_SIZE / 1.5;
    const transform = upright
      ? `translate(${this.arrowX_},${this.arrowY_})`
      : `translate(${this.arrowX_ + half + 1},${this.arrowY_ + half}) rotate(180)`;
    this.arrowIcon_?.setAttribute("transform", transform);
  }

  override getValue(): string {
    return this.value_ ?? "";
  }

  override setValue(newValue: FieldValue): void {
    if (newValue == null || String(newValue) === this.value_) return;
    this.recordChange_(this.value_, newValue);
    this.value_ = String(newValue);
    this.setParentFieldImage(this.getSrcForValue(this.value_));
  }

  /** Puts a picture into the first image field of the block that holds the field's block. */
  setParentFieldImage(src: string | null): void {
    const fields = this.sourceBlock_?.getParent()?.inputList.flatMap((input) => input.fieldRow) ?? [];
    const image = fields.find((field) => field instanceof FieldImage);
    image?.setValue(src ?? "");
  }

  getSrcForValue(value: string | null): string | null {
    const icon = this.icons_.find((entry) => !isPlaceholder(entry) && entry.value === value);
    return icon && !isPlaceholder(icon) ? icon.src : null;
  }

  /** A second call closes the menu. */
  override showEditor_(): void {
    const block = this.sourceBlock_;
    if (!block || DropDownDiv.hideIfOwner(this)) return;
    const content = takeDropDown();
    content.setAttribute("role", "menu");
    content.setAttribute("aria-haspopup", "true");
    this.icons_.forEach((icon, index) => {
      content.append(
        isPlaceholder(icon) ? createPlaceholder(icon) : this.createButton_(icon, index, block, content),
      );
    });
    content.style.width = `${gridWidth(this.icons_)}px`;
    DropDownDiv.setColour(block.getColour(), block.getColourTertiary());
    DropDownDiv.setCategory(holderOf(block).getCategory());

    this.savedPrimary_ = block.getColour();
    const secondary = block.getColourSecondary();
    block.setColour(secondary, secondary, block.getColourTertiary(), block.getColourQuaternary());

    // Above, the menu has to clear the block that holds the field's block.
    const { scale } = block.workspace;
    const offset = -(sizes.MIN_BLOCK_Y + sizes.FIELD_Y_OFFSET) * scale;
    const isBelow = DropDownDiv.showPositionedByBlock(this, block, () => this.onHide_(), offset);
    this.setArrowUpright_(isBelow);
  }

  private createButton_(
    icon: IconOption,
    index: number,
    block: Block,
    content: HTMLElement,
  ): HTMLButtonElement {
    const isSelected = icon.value === this.value_;
    const button = createHtmlElement("button", "tessaryDropDownButton");
    button.id = `:${index}`;
    button.title = icon.alt;
    button.setAttribute("role", "menuitem");
    if (isSelected) button.setAttribute("aria-selected", "true");
    Object.assign(button.style, {
      width: `${icon.width}px`,
      height: `${icon.height}px`,
      backgroundColor: isSelected ? block.getColourTertiary() : block.getColour(),
      borderColor: block.getColourTertiary(),
    });
    const image = document.createElement("img");
    image.src = icon.src;
    image.alt = "";
    button.dataset.value = image.dataset.value = icon.value;
    button.append(image);

    const highlight = (on: boolean) => {
      button.classList.toggle("tessaryDropDownButtonHover", on);
      if (on) content.setAttribute("aria-activedescendant", button.id);
      else content.removeAttribute("aria-activedescendant");
    };
    bindEvent_(button, "mousedown", null, (event: Event) => {
      button.classList.add("tessaryDropDownButtonHover");
      preventDefault(event);
    });
    bindEvent_(button, "mouseover", null, () => highlight(true));
    bindEvent_(button, "mouseout", null, () => highlight(false));
    // A finger's press raises no click, and a click by keyboard no release.
    bindEvent_(button, "mouseup", this, this.buttonClick_);
    bindEvent_(button, "click", this, this.buttonClick_);
    return button;
  }

  buttonClick_(event: Event): void {
    const { value } = (event.target as HTMLElement).dataset;
    if (!this.sourceBlock_ || value === undefined) return;
    this.setValue(value);
    DropDownDiv.hide();
  }

  onHide_(): void {
    this.sourceBlock_?.setColour(
      this.savedPrimary_,
      this.sourceBlock_.getColourSecondary(),
      this.sourceBlock_.getColourTertiary(),
      this.sourceBlock_.getColourQuaternary(),
    );
    const content = DropDownDiv.getContentDiv();
    for (const name of ["role", "aria-haspopup", "aria-activedescendant"]) content.removeAttribute(name);
    this.setArrowUpright_(true);
  }
}

function isPlaceholder(icon: IconMenuEntry): icon is IconPlaceholder {
  return icon.type === "placeholder";
}

/** Of as many cells as the menu has room for, without an empty strip beside them. */
function gridWidth(icons: readonly IconMenuEntry[]): number {
  const cell = Math.max(...icons.map(({ width }) => width)) + 2 * BUTTON_MARGIN;
  const columns = Math.max(1, Math.floor(FieldIconMenu.DROPDOWN_WIDTH / cell));
  return Math.min(columns, icons.length) * cell;
}

function createPlaceholder({ width, height }: IconPlaceholder): HTMLSpanElement {
  const space = createHtmlElement("span", "tessaryDropDownPlaceholder");
  space.style.width = `${width}px`;
  space.style.height = `${height}px`;
  return space;
}

Field.register("field_iconmenu", FieldIconMenu);
