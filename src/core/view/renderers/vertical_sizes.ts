// The sizes of the stacked grammar, in workspace units. Those that other rooms read too are in `sizes`.
import {
  OUTPUT_SHAPE_HEXAGONAL,
  OUTPUT_SHAPE_ROUND,
  OUTPUT_SHAPE_SQUARE,
  Themes,
} from "../../base/constants";
import { installSizes } from "../../base/sizes";
import { Tessary } from "../../base/tessary";

/** Least width of a block in a stack, of a value, and of a value that is typed in. */
export const MIN_BLOCK_X = 64;
export const MIN_BLOCK_X_OUTPUT = 48;
export const MIN_BLOCK_X_SHADOW_OUTPUT = 40;
export const MIN_BLOCK_X_WITH_STATEMENT = 160;
/** The hat's curve and a corner. */
export const MIN_BLOCK_X_HAT = 100;

/** Least height of a value's row, and of a value that is typed in. */
export const MIN_BLOCK_Y_REPORTER = 40;
export const MIN_BLOCK_Y_SINGLE_FIELD_OUTPUT = 32;
/** Add-ons have an icon, which needs more room. */
export const EXTENSION_ROOM_Y = 8;
/** Least height of a mouth, and from its top to the middle of the texts beside it. */
export const MIN_STATEMENT_INPUT_HEIGHT = 24;
/** Height of the bar below a mouth. */
export const EXTRA_STATEMENT_ROW_Y = 32;

/** From the start edge of a block or a mouth to its connection. */
export const NOTCH_WIDTH = 32;
export const NOTCH_HEIGHT = 8;
/** From there to where its notch begins. */
export const NOTCH_START_PADDING = 12;
/** Least width of the bar beside a mouth. */
export const STATEMENT_INPUT_EDGE_WIDTH = 16;
/** Clear of the notch above: what can be edited, and slots. */
export const INPUT_AND_FIELD_MIN_X = 48;
/** Around the block in a slot. */
export const INLINE_PADDING_Y = 4;

export const DEFINE_HAT_CORNER_RADIUS = 20;
/** From a procedure's signature to the side of its definition. */
export const DEFINE_BLOCK_PADDING_RIGHT = 8;

/**
 * The room at the start and the end of a value: by its own outline, then by what lies there: a field, or a value
 * or slot that is hexagonal, round or square.
 */
export const SHAPE_IN_SHAPE_PADDING: Readonly<Record<number, readonly number[]>> = {
  [OUTPUT_SHAPE_HEXAGONAL]: [20, 8, 20, 20],
  [OUTPUT_SHAPE_ROUND]: [12, 12, 4, 8],
  [OUTPUT_SHAPE_SQUARE]: [8, 8, 8, 8],
};

export function installVerticalSizes(): void {
  installSizes({
    SEP_SPACE_X: 8,
    SEP_SPACE_Y: 8,
    MIN_BLOCK_Y: 48,
    get START_HAT_HEIGHT() {
      return Tessary.theme === Themes.CAT_BLOCKS ? 31 : 16;
    },
    FIELD_WIDTH: 24,
    FIELD_TOP_PADDING: 2,
    EDITABLE_FIELD_PADDING: 6,
    FIELD_Y_OFFSET: 0,
    MAX_DISPLAY_LENGTH: Number.POSITIVE_INFINITY,
    FIELD_WIDTH_MIN_EDIT: 32,
    FIELD_WIDTH_MAX_EDIT: Number.POSITIVE_INFINITY,
    FIELD_HEIGHT_MAX_EDIT: 32,
    FIELD_TEXTINPUT_FONTSIZE_FINAL: 12,
    FIELD_TEXTINPUT_EXPAND_PAST_TRUNCATION: false,
    FIELD_TEXTINPUT_ANIMATE_POSITIONING: false,
  });
}
