import "../core/fields/field_angle";
import "../core/fields/field_number";
import type { FieldJson } from "../core/fields/field";
import { defineBlock, textFieldColours, valueBlock } from "./definitions";

const fields: Record<string, FieldJson> = {
  math_number: { type: "field_number", value: "0" },
  math_integer: { type: "field_number", precision: 1 },
  math_whole_number: { type: "field_number", min: 0, precision: 1 },
  math_positive_number: { type: "field_number", min: 0 },
  math_angle: { type: "field_angle", angle: 90 },
};

for (const [type, field] of Object.entries(fields)) {
  defineBlock(type, () => ({ ...valueBlock({ ...field, name: "NUM" }, "Number"), ...textFieldColours() }));
}
