import "../core/fields/field_textinput";
import { defineBlock, textFieldColours, valueBlock } from "./definitions";

defineBlock("text", () => ({
  ...valueBlock({ type: "field_input", name: "TEXT" }, "String"),
  ...textFieldColours(),
}));
