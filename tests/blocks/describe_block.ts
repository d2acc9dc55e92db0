import { NEXT_STATEMENT } from "../../src/core/base/constants";
import type { Field } from "../../src/core/fields/field";
import { FieldImage } from "../../src/core/fields/field_image";
import { FieldVerticalSeparator } from "../../src/core/fields/field_vertical_separator";
import type { Block } from "../../src/core/model/block";
import type { Connection } from "../../src/core/model/connection";

const KINDS: Record<string, string> = { "^v": "stack", v: "hat", "^": "cap" };

/**
 * A block as people read it: outline or type of the value, then (SLOT), <SLOT> for true or false, {MOUTH}, [FIELD],
 * *picture* and | for a line between two parts.
 */
export function describeBlock(block: Block): string {
  const { outputConnection, previousConnection, nextConnection } = block;
  const kind = outputConnection
    ? typeOfValue(outputConnection)
    : KINDS[(previousConnection ? "^" : "") + (nextConnection ? "v" : "")];
  const parts = block.inputList.flatMap(({ name, fieldRow, connection }) => [
    ...fieldRow.map(describeField),
    connection && describeSlot(name, connection),
  ]);
  return [`${block.type}:`, kind, ...parts].filter(Boolean).join(" ");
}

/** A type that no slot asks for is as good as any. */
function typeOfValue({ check_ }: Connection): string {
  const [type = "any"] = check_ ?? [];
  return ["Number", "String", "Boolean"].includes(type) ? type : "any";
}

function describeField(field: Field): string {
  if (field instanceof FieldImage) return `*${field.getValue().replace(/^.*\/|\.svg$/g, "")}*`;
  if (field instanceof FieldVerticalSeparator) return "|";
  return field.name ? `[${field.name}]` : field.getText();
}

function describeSlot(name: string, { type, check_ }: Connection): string {
  if (type === NEXT_STATEMENT) return `{${name}}`;
  return check_?.join() === "Boolean" ? `<${name}>` : `(${name})`;
}
