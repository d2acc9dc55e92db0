// The declaration stands in the host page's procedure editor. Its labels and the names of its arguments are edited in
// place; the description follows them.
import { DUMMY_INPUT, INPUT_VALUE } from "../core/base/constants";
import { genUid } from "../core/base/utils";
import type { Field } from "../core/fields/field";
import { FieldTextInputRemovable } from "../core/fields/field_textinput_removable";
import type { Block } from "../core/model/block";
import * as Events from "../core/model/events";
import type { Input } from "../core/model/input";
import * as WidgetDiv from "../core/widgets/widget_div";
import type { OldArguments, ProcedureBlock } from "./procedure_block";
import { type ArgumentType, joinProcCode } from "./procedure_code";
import { appendArgument, redraw, removeAllInputs_ } from "./procedure_inputs";
import { createShadow } from "./procedure_shadow";

interface DeclarationBlock extends ProcedureBlock {
  /** The texts of the labels before the inputs were built anew. */
  oldLabels_: string[];
  createArgumentEditor_(type: ArgumentType, name: string): Block;
  onChangeFn(): void;
  removeFieldCallback(field: Field): void;
  focusLastEditor_(): void;
}

const EDITOR_TYPES = {
  n: "argument_editor_string_number",
  b: "argument_editor_boolean",
  s: "argument_editor_string_number",
} as const satisfies Record<ArgumentType, string>;

/** The code alone doesn't tell two labels side by side from one. */
export function removeAllEditors_(this: DeclarationBlock): void {
  this.oldLabels_ = this.inputList.filter(({ type }) => type === DUMMY_INPUT).map(labelOf);
  removeAllInputs_.call(this);
}

/** After an argument a declaration has no empty label, as calls and signatures have. */
export function addLabelEditor_(this: DeclarationBlock, text: string): void {
  for (const label of splitLabel(text, this.oldLabels_)) {
    const name = labelName(this.inputList.length);
    this.appendDummyInput(genUid()).appendField(new FieldTextInputRemovable(label), name);
  }
}

/** By its place an undo finds the field in which a text was typed, also after the inputs were built anew. */
function labelName(index: number): string {
  return `LABEL${index}`;
}

/** Takes the labels that it finds again off the list. */
function splitLabel(text: string, oldLabels: string[]): string[] {
  const startOf = (label: string) => (label ? ` ${text} `.indexOf(` ${label} `) : -1);
  const index = oldLabels.findIndex((old) => startOf(old) !== -1);
  if (index === -1) return text ? [text] : [];
  const [label] = oldLabels.splice(0, index + 1).slice(-1);
  const before = text.slice(0, startOf(label)).trim();
  const after = text.slice(startOf(label) + label.length).trim();
  return [...(before ? [before] : []), label, ...splitLabel(after, oldLabels)];
}

export function populateArgumentOnDeclaration_(
  this: DeclarationBlock,
  type: ArgumentType,
  index: number,
  oldArguments: OldArguments,
  id: string,
  input: Input,
): void {
  // An undo or redo brings the editors that are missing, or removes them, by events of their own.
  const editor = Events.recordUndo
    ? this.createArgumentEditor_(type, this.displayNames_[index])
    : oldArguments.get(id)?.block;
  if (editor) input.connection?.connect(editor.outputConnection);
}

export function createArgumentEditor_(this: DeclarationBlock, type: ArgumentType, name: string): Block {
  return createShadow(this, EDITOR_TYPES[type], "TEXT", name);
}

/** Brings the description in line with what people have typed and removed. */
export function updateDeclarationProcCode_(this: DeclarationBlock): void {
  const oldDefaults = new Map(this.argumentIds_.map((id, index) => [id, this.argumentDefaults_[index]]));
  const editors = this.inputList.filter(({ type }) => type === INPUT_VALUE);
  this.procCode_ = joinProcCode(this.inputList.map(partOf));
  this.displayNames_ = editors.map((input) => input.connection?.targetBlock()?.getFieldValue("TEXT") ?? "");
  this.argumentIds_ = editors.map(({ name }) => name);
  this.argumentDefaults_ = this.argumentIds_.map((id) => oldDefaults.get(id) ?? "");
}

function labelOf({ fieldRow }: Input): string {
  return fieldRow[0].getText();
}

function partOf(input: Input): string | { type: ArgumentType } {
  const { type, connection } = input;
  if (type === DUMMY_INPUT) return labelOf(input);
  if (type !== INPUT_VALUE) throw new Error(`Unexpected input type on a procedure mutator root: ${type}`);
  return { type: connection?.targetBlock()?.type === EDITOR_TYPES.b ? "b" : "s" };
}

/** Removes a label or an argument, but never the last part. */
export function removeFieldCallback(this: DeclarationBlock, field: Field): void {
  if (this.inputList.length === 1) return;
  const input = this.inputList.find(
    ({ fieldRow, connection }) =>
      fieldRow.includes(field) || connection?.targetBlock()?.getField(field.name ?? "") === field,
  );
  if (!input) return;
  changeParts(this, () => {
    this.removeInput(input.name);
    this.inputList.forEach(({ type, fieldRow }, index) => {
      if (type === DUMMY_INPUT) fieldRow[0].name = labelName(index);
    });
    this.onChangeFn();
  });
}

/** An argument editor stands for an argument of the declaration around it. */
export function removeArgumentCallback_(this: Block, field: Field): void {
  (this.getParent() as Partial<DeclarationBlock> | null)?.removeFieldCallback?.(field);
}

export function addLabelExternal(this: DeclarationBlock): void {
  addPart(this, () => {
    this.procCode_ += " label text";
    this.addProcedureLabel_("label text");
  });
}

export function addBooleanExternal(this: DeclarationBlock): void {
  addPart(this, () => addArgument(this, "b", "boolean", "false"));
}

export function addStringNumberExternal(this: DeclarationBlock): void {
  addPart(this, () => addArgument(this, "s", "number or text", ""));
}

function addArgument(block: DeclarationBlock, type: ArgumentType, name: string, defaultValue: string): void {
  block.procCode_ += ` %${type}`;
  block.displayNames_.push(name);
  block.argumentIds_.push(genUid());
  block.argumentDefaults_.push(defaultValue);
  appendArgument(block, type, block.argumentIds_.length - 1);
}

function addPart(declaration: DeclarationBlock, add: () => void): void {
  changeParts(declaration, () => {
    add();
    redraw(declaration);
  });
  declaration.focusLastEditor_();
}

/** The other parts stay. Built anew, two labels side by side would be one, and typing or removing would take both. */
function changeParts(declaration: DeclarationBlock, change: () => void): void {
  // Saves the text of an open editor.
  WidgetDiv.hide(true);
  // Also what was typed last.
  declaration.onChangeFn();
  Events.inGroup(() => Events.recordMutation(declaration, change));
}

/** Opens the text editor of the part that was added last. */
export function focusLastEditor_(this: DeclarationBlock): void {
  const [input] = this.inputList.slice(-1);
  if (!input || !this.workspace?.rendered) return;
  const field = input.connection ? input.connection.targetBlock()?.getField("TEXT") : input.fieldRow[0];
  field?.showEditor_?.();
}

export function getWarp(this: DeclarationBlock): boolean {
  return this.warp_;
}

export function setWarp(this: DeclarationBlock, warp: boolean): void {
  this.warp_ = warp;
}
