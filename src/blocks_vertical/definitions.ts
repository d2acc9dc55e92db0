// The words in which the tables of the library describe a block.
import "../core/fields/field_dropdown";
import "../core/fields/field_label";
import "./vertical_extensions";
import { defineBlock } from "../blocks_common/definitions";
import { Colours } from "../core/base/colours";
import { Categories } from "../core/base/constants";
import type { Option } from "../core/fields/option_menu";
import type { ArgumentJson, BlockJson } from "../core/model/block_json";
import type { ColourKey } from "./vertical_extensions";

const CATEGORIES: Record<ColourKey, string> = {
  control: Categories.control,
  data: Categories.data,
  data_lists: Categories.dataLists,
  sounds: Categories.sound,
  motion: Categories.motion,
  looks: Categories.looks,
  event: Categories.event,
  sensing: Categories.sensing,
  pen: Categories.pen,
  operators: Categories.operators,
  more: Categories.more,
};

/** Defines the blocks of a category, in its colours. */
export function defineBlocks(category: ColourKey, blocks: Record<string, BlockJson>): void {
  for (const [type, json] of Object.entries(blocks)) {
    const extensions = [`colours_${category}`, ...(json.extensions ?? [])];
    defineBlock(type, () => ({ category: CATEGORIES[category], ...json, extensions }));
  }
}

/**
 * Defines blocks that are nothing but a menu, each for the slots of another block.
 * @param shade The one of the category's colours that fills them: its second one sets them off from their holder.
 */
export function defineMenus(
  category: ColourKey,
  shade: "primary" | "secondary",
  fields: Record<string, ArgumentJson>,
): void {
  for (const [type, field] of Object.entries(fields)) {
    defineBlock(type, () => {
      const colours = Colours[category];
      return {
        ...described("output_string", "%1", field),
        colour: colours[shade],
        colourSecondary: colours.secondary,
        colourTertiary: colours.tertiary,
        colourQuaternary: colours.quaternary,
      };
    });
  }
}

/** What stands in a gap of a message: a slot for any value, of that name, or something else. */
export type Gap = string | ArgumentJson;

/** An extension that gives a block its outline and its connections. */
export type Shape =
  "shape_statement" | "shape_hat" | "shape_end" | "output_number" | "output_string" | "output_boolean";

export function line(text: string, ...gaps: Gap[]): BlockJson {
  const args0 = gaps.map((gap) => (typeof gap === "string" ? { type: "input_value", name: gap } : gap));
  return { message0: text, args0 };
}

export function described(shape: Shape, text: string, ...gaps: Gap[]): BlockJson {
  return { ...line(text, ...gaps), extensions: [shape] };
}

/** Stands for a message in the language of the moment when the block is built. */
export function translated(key: string): string {
  return `%{TSY_${key}}`;
}

function withMessage(shape: Shape) {
  return (key: string, ...gaps: Gap[]) => described(shape, translated(key), ...gaps);
}

// One for each outline. They take the key of the message, then what stands in its gaps.
export const stack = withMessage("shape_statement");
export const hat = withMessage("shape_hat");
export const cap = withMessage("shape_end");
export const numberReporter = withMessage("output_number");
export const textReporter = withMessage("output_string");
export const booleanReporter = withMessage("output_boolean");

/** The palette shows a check-box beside the block, for watching its value. */
export function watchable(json: BlockJson): BlockJson {
  return { ...json, checkboxInFlyout: true };
}

/** A slot for what is true or false. */
export function condition(name: string): ArgumentJson {
  return { type: "input_value", name, check: "Boolean" };
}

/** A menu. Options come by the keys of their messages, or as pairs where their texts never change. */
export function dropdown(name: string, options: Record<string, string> | Option[]): ArgumentJson {
  return {
    type: "field_dropdown",
    name,
    options: Array.isArray(options) ? options : translatedOptions(options),
  };
}

/** The values stay the same in every language. */
export function translatedOptions(values: Record<string, string>): Option[] {
  return Object.entries(values).map(([key, value]) => [translated(key), value]);
}
