// The arguments of a signature: their names, as reporters that people drag copies of into the definition's body.
import type { Block } from "../core/model/block";
import * as Events from "../core/model/events";
import type { Input } from "../core/model/input";
import type { OldArguments, ProcedureBlock } from "./procedure_block";
import type { ArgumentType } from "./procedure_code";
import { createShadow } from "./procedure_shadow";

interface SignatureBlock extends ProcedureBlock {
  createArgumentReporter_(type: ArgumentType, name: string): Block;
}

const REPORTER_TYPES = {
  n: "argument_reporter_string_number",
  b: "argument_reporter_boolean",
  s: "argument_reporter_string_number",
} as const satisfies Record<ArgumentType, string>;

export function checkOldTypeMatches_(oldBlock: Block | null, type: ArgumentType): oldBlock is Block {
  return oldBlock?.type === REPORTER_TYPES[type];
}

export function populateArgumentOnPrototype_(
  this: SignatureBlock,
  type: ArgumentType,
  index: number,
  oldArguments: OldArguments,
  id: string,
  input: Input,
): void {
  const name = this.displayNames_[index];
  const old = oldArguments.get(id);
  let reporter = old?.block ?? null;
  if (old && checkOldTypeMatches_(reporter, type)) {
    old.block = null;
    reporter.setFieldValue(name, "VALUE");
  } else if (Events.recordUndo) {
    reporter = this.createArgumentReporter_(type, name);
  } else {
    // An undo or redo puts the reporter here by an event of its own.
    return;
  }
  input.connection?.connect(reporter.outputConnection);
}

export function createArgumentReporter_(this: SignatureBlock, type: ArgumentType, name: string): Block {
  return createShadow(this, REPORTER_TYPES[type], "VALUE", name);
}

/** Gives the reporters in the definition's body the new names. They know their arguments by name alone. */
export function updateArgumentReporterNames_(
  this: SignatureBlock,
  previousIds: readonly string[],
  previousNames: readonly string[],
): void {
  const definition = this.getParent();
  // An undo or redo renames them by events of their own, and only those that the edit renamed.
  if (!definition || !Events.recordUndo) return;
  const newNames = new Map<string | null, string>();
  this.argumentIds_.forEach((id, index) => {
    const previousName = previousNames[previousIds.indexOf(id)];
    const name = this.displayNames_[index];
    if (previousName !== undefined && previousName !== name) newNames.set(previousName, name);
  });
  for (const block of definition.getDescendants(false)) {
    if (block.isShadow() || !Object.values<string>(REPORTER_TYPES).includes(block.type)) continue;
    const newName = newNames.get(block.getFieldValue("VALUE"));
    if (newName !== undefined) block.setFieldValue(newName, "VALUE");
  }
}
