import { Tessary } from "../base/tessary";
import type { Block } from "../model/block";
import type { Field } from "../model/field";
import type { BlockSvg } from "../view/block_svg";
import * as DropDownDiv from "../widgets/drop_down_div";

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
export function showPickerAtBlock(field: Field, block: BlockSvg): void {
  const holder = holderOf(block);
  DropDownDiv.setColour(holder.getColour(), block.getColourTertiary());
  DropDownDiv.setCategory(holder.getCategory());
  DropDownDiv.showPositionedByBlock(field, block);
}

/** Leaves the keyboard in the text editor when this picker beside it is pressed. */
export function keepFocus(picker: Element): void {
  picker.addEventListener("mousedown", (event) => event.preventDefault());
}

/** The address of a picture in the editor's media folder. */
export function mediaFile(name: string): string {
  return (Tessary.mainWorkspace?.options.pathToMedia ?? "") + name;
}
