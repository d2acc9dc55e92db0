import { sizes } from "../base/sizes";
import { mediaFile } from "../base/tessary";
import {
  commonWordPrefix,
  commonWordSuffix,
  createSvgImage,
  replaceMessageReferences,
  shortestStringLength,
  windowBox,
} from "../base/utils";
import * as Events from "../model/events";
import * as DropDownDiv from "../widgets/drop_down_div";
import { Menu, MenuItem } from "../widgets/menu";
import type { Field } from "./field";
import { holderOf, takeDropDown } from "./pickers";

/** What the fields that offer a menu of options have in common; they belong to different class families. */

interface ImageLabel {
  src: string;
  width: number;
  height: number;
  alt?: string;
}
/** What is read, and what is stored; or an action to run when the option is chosen. */
export type Option = [label: string | ImageLabel, value: string | (() => void)];
export type MenuGenerator = Option[] | ((field: Field) => Option[]);

export interface OptionMenuField extends Field {
  menuGenerator_: MenuGenerator;
  selectedItem: MenuItem | null;
  dropDownOpen_: boolean;
  /** Opening the menu leaves the block's colours alone. */
  disableColourChange_: boolean;
  arrow_: SVGImageElement | null;
  arrowSize_: number;
  arrowX_: number;
  arrowY_: number;
  getOptions(): Option[];
  onItemSelected(menu: Menu, item: MenuItem): void;
  onHide(): void;
}

export function optionsOf(field: OptionMenuField): Option[] {
  const { menuGenerator_ } = field;
  return typeof menuGenerator_ === "function" ? menuGenerator_.call(field, field) : menuGenerator_;
}

/** Localises a fixed list, and moves the words that all its labels share beside the field. */
export function trimOptions(field: OptionMenuField): void {
  field.prefixField = null;
  field.suffixField = null;
  if (typeof field.menuGenerator_ === "function") return;
  const options = field.menuGenerator_.map(([label, value]): Option => [localised(label), value]);
  field.menuGenerator_ = options;
  const labels = options.map(([label]) => label).filter((label) => typeof label === "string");
  if (labels.length < options.length || options.length < 2) return;

  const shortest = shortestStringLength(labels);
  const prefix = commonWordPrefix(labels, shortest);
  const suffix = commonWordSuffix(labels, shortest);
  // Otherwise a label would vanish.
  if (prefix + suffix === 0 || shortest <= prefix + suffix) return;
  const [first] = labels;
  if (prefix) field.prefixField = first.slice(0, prefix - 1);
  if (suffix) field.suffixField = first.slice(first.length - suffix + 1);
  field.menuGenerator_ = options.map(([, value], index) => {
    const label = labels[index];
    return [label.slice(prefix, label.length - suffix), value];
  });
}

function localised(label: string | ImageLabel): string | ImageLabel {
  if (typeof label === "string") return replaceMessageReferences(label);
  return label.alt == null ? label : { ...label, alt: replaceMessageReferences(label.alt) };
}

export function createArrow(picture: string, attributes: Record<string, string> = {}): SVGImageElement {
  return createSvgImage(mediaFile(picture), { height: "12px", width: "12px", ...attributes });
}

/** Puts the arrow behind a text of the given width, and returns the width it takes. */
export function positionArrow(field: OptionMenuField, textWidth: number): number {
  if (!field.arrow_) return 0;
  const padding = sizes.DROPDOWN_ARROW_PADDING;
  field.arrowX_ = field.sourceBlock_?.RTL ? field.arrowSize_ - padding : textWidth + padding / 2;
  if (field.box_) field.arrowX_ += sizes.BOX_FIELD_PADDING;
  field.arrow_.setAttribute("transform", `translate(${field.arrowX_},${field.arrowY_})`);
  return field.arrowSize_ + padding;
}

/** @param value The value whose option is shown checked. */
export function openMenu(field: OptionMenuField, value: string | null): void {
  const block = field.sourceBlock_;
  const options = field.getOptions();
  if (!block || !options.length) return;
  const content = takeDropDown();
  field.dropDownOpen_ = true;
  const menu = buildMenu(field, options, value);
  menu.render(content);

  const holder = block.isShadow() ? holderOf(block) : block;
  DropDownDiv.setColour(holder.getColour(), block.getColourTertiary());
  DropDownDiv.setCategory(holder.getCategory());
  const scale = block.workspace.getScreenScale();
  const { width, height } = field.getSize();
  const { left, top } = windowBox(field.fieldGroup_ as SVGGElement);
  const x = left + (width * scale) / 2;
  DropDownDiv.setBoundsElement(block.workspace.getInjectionDiv());
  DropDownDiv.show(field, x, top + height * scale, x, top, () => field.onHide());
  menu.focus();

  if (field.disableColourChange_) return;
  if (block.isShadow()) block.setShadowColour(block.getColourQuaternary());
  else field.box_?.setAttribute("fill", block.getColourQuaternary());
}

function buildMenu(field: OptionMenuField, options: Option[], value: string | null): Menu {
  const rightToLeft = field.sourceBlock_?.RTL === true;
  const menu = new Menu({ rightToLeft, className: "tessaryDropdownMenu" });
  for (const [label, optionValue] of options) {
    const checked = value !== null && String(optionValue) === value;
    const content = typeof label === "string" ? label : picture(label);
    const item = new MenuItem(content, { value: optionValue, checkable: true, checked, rightToLeft });
    if (checked) field.selectedItem = item;
    menu.addItem(item);
  }
  menu.onAction = (item) => {
    // The second tap of two quick ones meets a menu that is fading out.
    if (!field.dropDownOpen_) return;
    try {
      // The block may grow and push others away.
      Events.inNewGroup(() => field.onItemSelected(menu, item));
    } finally {
      DropDownDiv.hide();
    }
  };
  return menu;
}

function picture({ src, width, height, alt = "" }: ImageLabel): HTMLImageElement {
  const image = new Image(width, height);
  image.src = src;
  image.alt = alt;
  return image;
}

/** Sets the chosen value, unless the validators reject it. */
export function chooseItem(field: OptionMenuField, item: MenuItem): void {
  const chosen = item.value as Option[1];
  const value = field.sourceBlock_ ? field.callValidator(chosen as string) : chosen;
  if (typeof value === "function") (value as () => void)();
  else if (value !== null) field.setValue(value);
}

/** What the drop-down container runs whenever the menu closes. */
export function menuClosed(field: OptionMenuField): void {
  field.dropDownOpen_ = false;
  const block = field.sourceBlock_;
  if (!block || field.disableColourChange_) return;
  if (block.isShadow()) block.clearShadowColour();
  else field.box_?.setAttribute("fill", block.getColour());
}
