import type { Edges } from "../base/rect";
import type { Size } from "../base/size";
import { getViewportBBox } from "../base/utils";
import type { Block } from "../model/block";
import type { BlockSvg } from "../view/block/block_svg";
import * as DropDownDiv from "../widgets/drop_down_div";
import * as WidgetDiv from "../widgets/widget_div";
import type { Field } from "./field";

/** The block whose colours a picker takes: the one that holds the field's block, or a loose block itself. */
export function holderOf(block: Block): Block {
  return block.getParent() ?? block;
}

/** The emptied content of the drop-down container; whoever had it open is closed first. */
export function takeDropDown(): HTMLDivElement {
  DropDownDiv.hideWithoutAnimation();
  DropDownDiv.clearContent();
  return DropDownDiv.getContentDiv();
}

/** Shows what was put into the drop-down container at the field's block, in the colours of the block around it. */
export function showPickerAtBlock(field: Field, block: BlockSvg, onHide?: () => void): void {
  const holder = holderOf(block);
  DropDownDiv.setColour(holder.getColour(), block.getColourTertiary());
  DropDownDiv.setCategory(holder.getCategory());
  DropDownDiv.showPositionedByBlock(field, block, onHide);
}

/** A picker in the widget container. */
interface WidgetPicker {
  onChange?: (value: string) => void;
  getSize(): Size;
}

/** Opens a field's picker below the field or above it; the picked value closes it. */
export function openWidgetPicker(field: Field, createPicker: () => WidgetPicker, onClose: () => void): void {
  const block = field.sourceBlock_;
  if (!block) return;
  WidgetDiv.show(field, block.RTL, onClose);
  // Both before the picker may widen the page.
  const viewport = getViewportBBox();
  const anchor = field.getScaledBBox_();
  const picker = createPicker();
  const size = picker.getSize();
  const hasRoom = anchor.bottom + size.height < viewport.bottom || size.height <= anchor.top - viewport.top;
  const place = hasRoom ? anchor : besideField(viewport, anchor, size, block.RTL);
  WidgetDiv.positionWithAnchor(viewport, place, size, block.RTL);
  picker.onChange = (value) => {
    // First, since closing ends the event group.
    WidgetDiv.hide();
    if (!field.sourceBlock_) return;
    const accepted = field.callValidator(value);
    if (accepted !== null) field.setValue(accepted);
  };
}

/** On a low screen, where it would else be cut off, a picker stands behind its field, or before it for want of room. */
function besideField(viewport: Edges, field: Edges, { width, height }: Size, rtl: boolean): Edges {
  const hasRoomLeft = field.left - width >= viewport.left;
  const hasRoomRight = field.right + width <= viewport.right;
  const goesLeft = rtl ? hasRoomLeft || !hasRoomRight : hasRoomLeft && !hasRoomRight;
  const left = goesLeft ? field.left - width : field.right;
  return { left, right: left + width, top: field.top, bottom: viewport.bottom - height - 1 };
}

/** Leaves the keyboard in the text editor when this picker beside it is pressed. */
export function keepFocus(picker: Element): void {
  picker.addEventListener("mousedown", (event) => event.preventDefault());
}
