import "../core/fields/field_image";
import { Colours } from "../core/base/colours";
import { Categories, OUTPUT_SHAPE_ROUND } from "../core/base/constants";
import { mediaFile } from "../core/base/tessary";
import type { ArgumentJson, BlockJson } from "../core/model/block_json";
import { type BlockDefinition, Blocks } from "../core/model/blocks";

/** Defines a block by a description, made anew for each block: it holds the texts and colours of that moment. */
export function defineBlock(type: string, describe: () => BlockJson, members: BlockDefinition = {}): void {
  Blocks[type] = {
    ...members,
    init() {
      this.jsonInit(describe());
    },
  };
}

/** The connections of a block that fits anywhere in a stack. */
export const STATEMENT = { previousStatement: null, nextStatement: null } satisfies BlockJson;

export type CategoryKey = keyof typeof Categories & keyof typeof Colours;

export function categoryStyle(key: CategoryKey): BlockJson {
  const { primary, secondary, tertiary, quaternary } = Colours[key];
  return {
    category: Categories[key],
    colour: primary,
    colourSecondary: secondary,
    colourTertiary: tertiary,
    colourQuaternary: quaternary,
  };
}

/** A rounded block around one field. */
export function valueBlock(field: ArgumentJson, output: string): BlockJson {
  return { message0: "%1", args0: [field], output, outputShape: OUTPUT_SHAPE_ROUND };
}

/** White, as a text that can be edited. */
export function textFieldColours(): BlockJson {
  const colour = Colours.textField;
  return { colour, colourSecondary: colour, colourTertiary: colour, colourQuaternary: colour };
}

/** A picture from the media folder, its side in pixels. */
export function picture(file: string, alt: string, { size = 40, mirrored = false } = {}): ArgumentJson {
  return {
    type: "field_image",
    // Read once the block is built: a page names its media folder later than the library loads.
    get src() {
      return mediaFile(file);
    },
    width: size,
    height: size,
    alt,
    // Where the program runs from right to left.
    flip_rtl: mirrored,
  };
}

export function numberInput(name: string): ArgumentJson {
  return { type: "input_value", name, check: "Number" };
}
