const GRID_UNIT = 4;

/**
 * The sizes of the active renderer, in workspace units. From the start they are those of the horizontal grammar;
 * another renderer installs its own. Read a size where it is used, never keep it.
 */
export const sizes = {
  GRID_UNIT,
  SEP_SPACE_X: 3 * GRID_UNIT,
  SEP_SPACE_Y: 3 * GRID_UNIT,
  /** Least height of a c-block's bay, and the gap between tidied stacks. */
  MIN_BLOCK_Y: 16 * GRID_UNIT,
  CORNER_RADIUS: GRID_UNIT,
  /** Depth of a notch. */
  NOTCH_WIDTH: 2 * GRID_UNIT,
  /** The notch from left to right, relative to its start. */
  NOTCH_PATH_LEFT: "c 2,0 3,1 4,2 l 4,4 c 1,1 2,2 4,2 h 12 c 2,0 3,-1 4,-2 l 4,-4 c 1,-1 2,-2 4,-2",
  /** How far hats rise above their blocks. Here they don't: the renderer rounds the block itself, by `HAT_RADIUS`. */
  START_HAT_HEIGHT: 0,

  FIELD_HEIGHT: 8 * GRID_UNIT,
  FIELD_WIDTH: 12 * GRID_UNIT,
  FIELD_TOP_PADDING: 0.25 * GRID_UNIT,
  EDITABLE_FIELD_PADDING: 0,
  BOX_FIELD_PADDING: 2 * GRID_UNIT,
  DROPDOWN_ARROW_PADDING: 2 * GRID_UNIT,
  ICON_SEPARATOR_HEIGHT: 10 * GRID_UNIT,
  IMAGE_FIELD_WIDTH: 10 * GRID_UNIT,
  IMAGE_FIELD_HEIGHT: 10 * GRID_UNIT,
  NUMBER_FIELD_CORNER_RADIUS: 4 * GRID_UNIT,
  TEXT_FIELD_CORNER_RADIUS: GRID_UNIT,
  FIELD_DEFAULT_CORNER_RADIUS: 4 * GRID_UNIT,
  /** From a block's bottom edge to the top of the number slot below it. */
  FIELD_Y_OFFSET: -2 * GRID_UNIT,
  /** Characters of the longest text that a field shows whole. */
  MAX_DISPLAY_LENGTH: 4,

  // The text editor over a field.
  FIELD_WIDTH_MIN_EDIT: 13 * GRID_UNIT,
  FIELD_WIDTH_MAX_EDIT: 24 * GRID_UNIT,
  FIELD_HEIGHT_MAX_EDIT: 10 * GRID_UNIT,
  /** Points, before and after its opening animation. */
  FIELD_TEXTINPUT_FONTSIZE_INITIAL: 12,
  FIELD_TEXTINPUT_FONTSIZE_FINAL: 14,
  /** The editor is as wide as the whole text, not as the text that the block shows. */
  FIELD_TEXTINPUT_EXPAND_PAST_TRUNCATION: true,
  FIELD_TEXTINPUT_ANIMATE_POSITIONING: true,
};

/** Puts a renderer's sizes in force. A getter stays a getter, for a size that depends on the theme. */
export function installSizes(values: Partial<typeof sizes>): void {
  Object.defineProperties(sizes, Object.getOwnPropertyDescriptors(values));
}
