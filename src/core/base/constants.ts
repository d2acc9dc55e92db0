/** Pixels the pointer travels before a press becomes a drag. */
export const DRAG_RADIUS = 3;
/** The same in a palette, where the direction of the drag has to be clear, and for fingers, which slip while they tap. */
export const FLYOUT_DRAG_RADIUS = 10;
/** Largest distance, in workspace units, at which a dragged connection snaps to another. */
export const SNAP_RADIUS = 48;
/** The same while a connection is already previewed. */
export const CONNECTING_SNAP_RADIUS = 68;
/** By how much the previewed connection counts as closer than it is. */
export const CURRENT_CONNECTION_PREFERENCE = 20;
/** Milliseconds before a block that was pushed off a connection is bumped away. */
export const BUMP_DELAY = 0;
/** Characters of a collapsed block's text. */
export const COLLAPSE_CHARS = 30;
/** Milliseconds a finger rests before its press opens the context menu. */
export const LONGPRESS = 750;
/** Pixels for each line of a mouse wheel that counts in lines. */
export const LINE_SCROLL_MULTIPLIER = 15;
/** Milliseconds after a sound in which no other is played. */
export const SOUND_LIMIT = 100;
export const DRAG_STACK = true;
export const HSV_SATURATION = 0.45;
export const HSV_VALUE = 0.65;
export const SPRITE = { width: 96, height: 124, url: "sprites.png" };

export const SVG_NS = "http://www.w3.org/2000/svg";
export const HTML_NS = "http://www.w3.org/1999/xhtml";
export const XLINK_NS = "http://www.w3.org/1999/xlink";

// Connections and input rows share one number space.
export const INPUT_VALUE = 1;
export const OUTPUT_VALUE = 2;
export const NEXT_STATEMENT = 3;
export const PREVIOUS_STATEMENT = 4;
export const DUMMY_INPUT = 5;

/** For each connection type the type it pairs with. */
export const OPPOSITE_TYPE: Readonly<Record<number, number>> = {
  [INPUT_VALUE]: OUTPUT_VALUE,
  [OUTPUT_VALUE]: INPUT_VALUE,
  [NEXT_STATEMENT]: PREVIOUS_STATEMENT,
  [PREVIOUS_STATEMENT]: NEXT_STATEMENT,
};

export const ALIGN_LEFT = -1;
export const ALIGN_CENTRE = 0;
export const ALIGN_RIGHT = 1;

export const DRAG_NONE = 0;
export const DRAG_STICKY = 1;
export const DRAG_BEGIN = 1;
export const DRAG_FREE = 2;

export const TOOLBOX_AT_TOP = 0;
export const TOOLBOX_AT_BOTTOM = 1;
export const TOOLBOX_AT_LEFT = 2;
export const TOOLBOX_AT_RIGHT = 3;

export const OUTPUT_SHAPE_HEXAGONAL = 1;
export const OUTPUT_SHAPE_ROUND = 2;
export const OUTPUT_SHAPE_SQUARE = 3;

/** The category names that blocks carry; some differ from their keys and from the keys of `Colours`. */
export const Categories = {
  motion: "motion",
  looks: "looks",
  sound: "sounds",
  pen: "pen",
  data: "data",
  dataLists: "data-lists",
  event: "events",
  control: "control",
  sensing: "sensing",
  operators: "operators",
  more: "more",
} as const;

export const DELETE_AREA_NONE = null;
export const DELETE_AREA_TRASH = 1;
export const DELETE_AREA_TOOLBOX = 2;
export type DeleteArea = typeof DELETE_AREA_NONE | typeof DELETE_AREA_TRASH | typeof DELETE_AREA_TOOLBOX;

export const VARIABLE_CATEGORY_NAME = "VARIABLE";
export const PROCEDURE_CATEGORY_NAME = "PROCEDURE";
export const RENAME_VARIABLE_ID = "RENAME_VARIABLE_ID";
export const DELETE_VARIABLE_ID = "DELETE_VARIABLE_ID";
export const NEW_BROADCAST_MESSAGE_ID = "NEW_BROADCAST_MESSAGE_ID";
export const BROADCAST_MESSAGE_VARIABLE_TYPE = "broadcast_msg";
export const LIST_VARIABLE_TYPE = "list";
export const SCALAR_VARIABLE_TYPE = "";
export const PROCEDURES_DEFINITION_BLOCK_TYPE = "procedures_definition";
export const PROCEDURES_PROTOTYPE_BLOCK_TYPE = "procedures_prototype";
export const PROCEDURES_CALL_BLOCK_TYPE = "procedures_call";

export const StatusButtonState = { READY: "ready", NOT_READY: "not ready" } as const;
export const Themes = { CLASSIC: "classic", CAT_BLOCKS: "catblocks" } as const;
export type Theme = (typeof Themes)[keyof typeof Themes];
