import "../core/fields/field_matrix";
import { defineBlock, valueBlock } from "./definitions";

// The extension comes with the vertical grammar; without it the block can't be built.
defineBlock("matrix", () => ({
  ...valueBlock({ type: "field_matrix", name: "MATRIX" }, "Number"),
  extensions: ["colours_pen"],
}));
