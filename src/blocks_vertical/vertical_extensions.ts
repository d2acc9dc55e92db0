// What finishes the blocks of the stacked grammar: the colours of a category, and an outline with its connections.
// The blocks' descriptions name these extensions.
import { type CategoryColours, Colours } from "../core/base/colours";
import { OUTPUT_SHAPE_HEXAGONAL, OUTPUT_SHAPE_ROUND } from "../core/base/constants";
import type { Block } from "../core/model/block";
import { type Extension, register, registerMixin } from "../core/model/extensions";
import { PROCEDURE_CALL_CONTEXTMENU, PROCEDURE_DEF_CONTEXTMENU } from "./procedure_menus";

const COLOUR_KEYS = [
  "control",
  "data",
  "data_lists",
  "sounds",
  "motion",
  "looks",
  "event",
  "sensing",
  "pen",
  "operators",
  "more",
] as const satisfies (keyof typeof Colours)[];

/** Names the colours of a category. */
export type ColourKey = (typeof COLOUR_KEYS)[number];

export function colourHelper(category: string): Extension {
  // The palette's own record: what a host page changes in it holds for the blocks built afterwards.
  const colours = (Colours as Record<string, unknown>)[category] as CategoryColours | undefined;
  if (!colours?.primary || !colours.secondary || !colours.tertiary || !colours.quaternary) {
    throw new Error(`Could not find colours for category "${category}"`);
  }
  return function () {
    this.setColourFromRawValues_(colours.primary, colours.secondary, colours.tertiary, colours.quaternary);
  };
}

export function COLOUR_TEXTFIELD(this: Block): void {
  const { textField } = Colours;
  this.setColourFromRawValues_(textField, textField, textField, textField);
}

export function SHAPE_STATEMENT(this: Block): void {
  this.setInputsInline(true);
  this.setPreviousStatement(true, null);
  this.setNextStatement(true, null);
}

export function SHAPE_HAT(this: Block): void {
  this.setInputsInline(true);
  this.setNextStatement(true, null);
}

export function SHAPE_END(this: Block): void {
  this.setInputsInline(true);
  this.setPreviousStatement(true, null);
}

export const OUTPUT_NUMBER = outputHelper(OUTPUT_SHAPE_ROUND, "Number");
export const OUTPUT_STRING = outputHelper(OUTPUT_SHAPE_ROUND, "String");
export const OUTPUT_BOOLEAN = outputHelper(OUTPUT_SHAPE_HEXAGONAL, "Boolean");

function outputHelper(shape: number, check: string): Extension {
  return function () {
    this.setInputsInline(true);
    this.setOutputShape(shape);
    this.setOutput(true, check);
  };
}

export function ZORBIC_EXTENSION(this: Block): void {
  this.isZorbicExtension = true;
}

export function registerAll(): void {
  for (const key of COLOUR_KEYS) register(`colours_${key}`, colourHelper(key));
  register("colours_textfield", COLOUR_TEXTFIELD);
  register("shape_statement", SHAPE_STATEMENT);
  register("shape_hat", SHAPE_HAT);
  register("shape_end", SHAPE_END);
  register("output_number", OUTPUT_NUMBER);
  register("output_string", OUTPUT_STRING);
  register("output_boolean", OUTPUT_BOOLEAN);
  registerMixin("procedure_def_contextmenu", PROCEDURE_DEF_CONTEXTMENU);
  registerMixin("procedure_call_contextmenu", PROCEDURE_CALL_CONTEXTMENU);
  register("zorbic_extension", ZORBIC_EXTENSION);
}

registerAll();
