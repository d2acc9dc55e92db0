// Calls, signatures and declarations build all their inputs anew when their description changes. What stood in an
// argument's input comes back into the input of the same id.
import type { Block } from "../core/model/block";
import { bumpLater } from "../core/model/connection";
import * as Events from "../core/model/events";
import type { BlockSvg } from "../core/view/block/block_svg";
import type { OldArguments, ProcedureBlock } from "./procedure_block";
import { type ArgumentType, splitProcCode } from "./procedure_code";

export function updateDisplay_(this: ProcedureBlock): void {
  expandAround(this);
  const wasRendered = this.rendered;
  // Or each of the steps would draw the block.
  this.rendered = false;
  try {
    const oldArguments = this.disconnectOldBlocks_();
    this.removeAllInputs_();
    this.createAllInputs_(oldArguments);
    this.deleteShadows_(oldArguments);
  } finally {
    this.rendered = wasRendered;
  }
  redraw(this);
}

/** What lies folded away would stay so behind its old text, and new inputs in it would catch blocks unseen. */
function expandAround(start: Block): void {
  for (let block: Block | null = start; block; block = block.getSurroundParent()) block.setCollapsed(false);
}

export function redraw(block: ProcedureBlock): void {
  if (!block.rendered || block.isInsertionMarker()) return;
  block.initSvg();
  (block as unknown as BlockSvg).render();
}

export function disconnectOldBlocks_(this: ProcedureBlock): OldArguments {
  const oldArguments: OldArguments = new Map();
  for (const { name, connection } of this.inputList) {
    if (!connection) continue;
    const block = connection.targetBlock();
    oldArguments.set(name, { shadow: connection.getShadowDom(), block });
    // Before the block leaves, or a new shadow would take its place.
    connection.setShadowDom(null);
    if (!block) continue;
    connection.disconnect();
    if (!block.isShadow()) bumpLater(block, connection);
  }
  return oldArguments;
}

export function removeAllInputs_(this: ProcedureBlock): void {
  for (const input of this.inputList) input.dispose();
  this.inputList = [];
}

export function createAllInputs_(this: ProcedureBlock, oldArguments: OldArguments): void {
  let index = 0;
  for (const { type, label } of splitProcCode(this.procCode_)) {
    if (type) appendArgument(this, type, index++, oldArguments);
    this.addProcedureLabel_(label);
  }
}

export function appendArgument(
  block: ProcedureBlock,
  type: ArgumentType,
  index: number,
  oldArguments: OldArguments = new Map(),
): void {
  const id = block.argumentIds_[index];
  const input = block.appendValueInput(id);
  if (type === "b") input.setCheck("Boolean");
  block.populateArgument_(type, index, oldArguments, id, input);
}

/** Shadows without an input would make the project unreadable. Other blocks stay as stacks of their own. */
export function deleteShadows_(this: ProcedureBlock, oldArguments: OldArguments): void {
  // An undo or redo deletes, or puts in its place, each of them by an event of its own.
  if (!Events.recordUndo) return;
  for (const { block } of oldArguments.values()) if (block?.isShadow()) block.dispose();
}

export function addLabelField_(this: ProcedureBlock, text: string): void {
  this.appendDummyInput().appendField(text);
}
