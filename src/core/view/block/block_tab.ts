import { FieldTextInput } from "../../fields/field_textinput";
import type { BlockSvg } from "./block_svg";

/** Where the Tab key stops: a text field, or an attached block with stops of its own. */
export type TabStop = FieldTextInput | BlockSvg;

export function createTabList(block: BlockSvg): TabStop[] {
  // Not what a collapsed block hides, nor a number that is locked.
  const visible = block.inputList.filter((input) => input.isVisible());
  return visible.flatMap((input) => {
    const fields = input.fieldRow.filter((field) => field instanceof FieldTextInput);
    const stops: TabStop[] = fields.filter((field) => field.isCurrentlyEditable());
    const child = input.connection?.targetBlock();
    if (child) stops.push(child as BlockSvg);
    return stops;
  });
}

export function tab(block: BlockSvg, start: TabStop | null, forward: boolean): void {
  const stops = block.createTabList_();
  const index = start ? stops.indexOf(start) : -1;
  const next = forward ? index + 1 : (index < 0 ? stops.length : index) - 1;
  const target = stops[next];
  if (target instanceof FieldTextInput) target.showEditor_();
  else if (target) target.tab(null, forward);
  else findNeighbour(block, forward)?.tab(block, forward);
}

function findNeighbour(block: BlockSvg, forward: boolean): BlockSvg | null {
  const holder = block.outputConnection?.targetBlock();
  if (holder) return holder;
  return (forward ? block.getNextBlock() : block.getPreviousBlock()) as BlockSvg | null;
}
