import "../core/fields/field_note";
import { defineBlock, textFieldColours, valueBlock } from "./definitions";

defineBlock("note", () => ({
  ...valueBlock({ type: "field_note", name: "NOTE", note: 60 }, "Number"),
  ...textFieldColours(),
}));
