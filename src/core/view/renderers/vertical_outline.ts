// The fixed pieces of the outlines that the stacked grammar draws. All but `TOP_LEFT_CORNER` go on from wherever the
// outline stands.
import { OUTPUT_SHAPE_HEXAGONAL, OUTPUT_SHAPE_ROUND } from "../../base/constants";
import { sizes } from "../../base/sizes";
import { DEFINE_HAT_LEFT_EAR_UP, DEFINE_HAT_RIGHT_EAR_UP, LEFT_EAR_UP, RIGHT_EAR_UP } from "./cat_face";
import { NOTCH_WIDTH } from "./vertical_sizes";

/** Commands and numbers of a path. */
export type Steps = (string | number)[];

export const TOP_LEFT_CORNER_START = "m 0,4";
export const TOP_LEFT_CORNER = "A 4,4 0 0,1 4,0";
export const TOP_RIGHT_CORNER = "a 4,4 0 0,1 4,4";
export const BOTTOM_RIGHT_CORNER = "a 4,4 0 0,1 -4,4";
export const BOTTOM_LEFT_CORNER = "a 4,4 0 0,1 -4,-4";
const INNER_TOP_LEFT_CORNER = "a 4,4 0 0,0 -4,4";
const INNER_BOTTOM_LEFT_CORNER = "a 4,4 0 0,0 4,4";

/** `NOTCH_PATH_LEFT` of the sizes from right to left, below a block or above a mouth. */
export const NOTCH_PATH_RIGHT =
  "c -2,0 -3,1 -4,2 l -4,4 c -1,1 -2,2 -4,2 h -12 c -2,0 -3,-1 -4,-2 l -4,-4 c -1,-1 -2,-2 -4,-2";

export const START_HAT_PATH = "c 25,-22 71,-22 96,0";
export const TOP_LEFT_CORNER_DEFINE_HAT = "a 20,20 0 0,1 20,-20";
/** The hats of the cat theme, a head with its ears up. */
export const CAT_HAT_PATH = `c2.6,-2.3 5.5,-4.3 8.5,-6.2${LEFT_EAR_UP}c8.4,-1.3 17,-1.3 25.4,0${RIGHT_EAR_UP}c3,1.8 5.9,3.9 8.5,6.1`;
export const CAT_DEFINE_HAT_PATH = DEFINE_HAT_LEFT_EAR_UP + DEFINE_HAT_RIGHT_EAR_UP;
export const TOP_RIGHT_CORNER_DEFINE_HAT = "a 20,20 0 0,1 20,20";

/** Between the notch and the corner inside a mouth. */
const STATEMENT_INPUT_INNER_SPACE = 8;

interface InputShape {
  path: string;
  /** For style rules and outside tools. */
  argType: string;
  /** The room that it takes in its row. */
  width: number;
}

const INPUT_SHAPE_HEXAGONAL = "M 16,0 h 16 l 16,16 l -16,16 h -16 l -16,-16 z";
const INPUT_SHAPE_ROUND = "M 16,0 h 16 a 16,16 0 0,1 0,32 h -16 a 16,16 0 0,1 0,-32 z";
const INPUT_SHAPE_SQUARE = [
  TOP_LEFT_CORNER_START,
  TOP_LEFT_CORNER,
  "h 40",
  TOP_RIGHT_CORNER,
  "v 24",
  BOTTOM_RIGHT_CORNER,
  "h -40",
  BOTTOM_LEFT_CORNER,
  "z",
].join(" ");

/** Of an empty slot for values. */
export function getInputShapeInfo_(shape: number): InputShape {
  if (shape === OUTPUT_SHAPE_HEXAGONAL) return { path: INPUT_SHAPE_HEXAGONAL, argType: "boolean", width: 48 };
  if (shape === OUTPUT_SHAPE_ROUND) return { path: INPUT_SHAPE_ROUND, argType: "round", width: 48 };
  return { path: INPUT_SHAPE_SQUARE, argType: "square", width: 40 };
}

/** Down the end side of a value, and up its start side. */
export function drawEdgeShape(steps: Steps, shape: number, halfHeight: number, isUp: boolean): void {
  const w = isUp ? -halfHeight : halfHeight;
  if (shape === OUTPUT_SHAPE_ROUND) steps.push(`a ${halfHeight},${halfHeight} 0 0,1 0,${2 * w}`);
  else steps.push(`l ${w},${w} l ${-w},${w}`);
}

/** Where the notch in the bar above a mouth ends, whose inner wall stands at this edge. */
export function endOfNotchAbove(statementEdge: number): number {
  return statementEdge + NOTCH_WIDTH + STATEMENT_INPUT_INNER_SPACE + 2 * sizes.CORNER_RADIUS;
}

/**
 * A mouth, from the end edge of the bar above it to where its inner wall meets the bar below.
 * @param statementEdge Where that wall stands.
 */
export function drawStatementInputFromTopRight_(
  steps: Steps,
  statementEdge: number,
  { height, statementNotchAtBottom }: { height: number; statementNotchAtBottom: boolean },
): void {
  const inner = STATEMENT_INPUT_INNER_SPACE;
  steps.push(BOTTOM_RIGHT_CORNER, "H", endOfNotchAbove(statementEdge), NOTCH_PATH_RIGHT);
  steps.push("h", -inner, INNER_TOP_LEFT_CORNER);
  steps.push("v", height - 2 * sizes.CORNER_RADIUS, INNER_BOTTOM_LEFT_CORNER);
  if (statementNotchAtBottom) steps.push("h", inner, sizes.NOTCH_PATH_LEFT);
}
