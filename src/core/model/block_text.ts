import type { Field } from "../fields/field";
import { Block } from "./block";
import { fieldTypes } from "./field_types";
import type { Input } from "./input";

export function blockToText(block: Block, maxLength: number | undefined, emptyToken: string): string {
  const text = wholeText(block, emptyToken) || "???";
  return maxLength && text.length > maxLength ? `${text.slice(0, maxLength - 3)}...` : text;
}

function wholeText(block: Block, emptyToken: string): string {
  const collapsedRow = block.isCollapsed() && block.getInput(Block.COLLAPSED_INPUT_NAME);
  if (collapsedRow) return collapsedRow.fieldRow[0].getText();
  return block.inputList
    .flatMap((input) => rowTexts(input, emptyToken))
    .join(" ")
    .trim();
}

function rowTexts({ fieldRow, connection }: Input, emptyToken: string): string[] {
  const texts = fieldRow.map((field) => (isEmptyMenu(field) ? emptyToken : field.getText()));
  if (connection) texts.push(connection.targetBlock()?.toString(undefined, emptyToken) ?? emptyToken);
  return texts;
}

function isEmptyMenu(field: Field): boolean {
  const menuClass = fieldTypes.get("field_dropdown") as typeof Field | undefined;
  return !!menuClass && field instanceof menuClass && !field.getValue();
}
