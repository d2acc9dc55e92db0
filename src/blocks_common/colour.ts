import "../core/fields/field_colour_slider";
import { defineBlock, valueBlock } from "./definitions";

export function randomColour(): string {
  const rgb = Math.floor(Math.random() * 2 ** 24);
  return `#${rgb.toString(16).padStart(6, "0")}`;
}

// Its field gives the block its colours.
defineBlock("colour_picker", () =>
  valueBlock({ type: "field_colour_slider", name: "COLOUR", colour: randomColour() }, "Colour"),
);
