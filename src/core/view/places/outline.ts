import type { Coordinate } from "../../base/coordinate";
import { type Edges, moveEdges } from "../../base/rect";
import { Size } from "../../base/size";
import type { BlockSvg } from "../block/block_svg";
import { cornerOf, edgesOf, shapeOfStack } from "./room";

/** Two things that are no farther apart look like one, in workspace units. */
const LOOKS_LIKE_ONE = 10;

/** Where a stack lies. */
export interface Outline {
  edges: Edges;
  /** Without the numbers that hang below a row: between them one sees what lies behind. */
  body: Edges;
  blocks: readonly Edges[];
}

export function outlineOf(stack: BlockSvg): Outline {
  const { keepsRowsWhole, RTL } = stack.workspace;
  const isRow = keepsRowsWhole && !RTL;
  const edges = edgesOf(shapeOfStack(stack), cornerOf(stack));
  // A default value may lie alone until it leaves.
  const visible = stack.getDescendants(false).filter((block) => block === stack || !block.isShadow());
  const blocks = visible.map((block) => {
    // Large blocks have notches in other grammars, in which small ones lie in plain view: there only the corners count.
    const size = isRow ? new Size(block.width, block.height) : new Size(0, 0);
    return edgesOf({ size, rise: 0 }, block.getRelativeToSurfaceXY());
  });
  return { edges, body: isRow ? { ...edges, bottom: blocks[0].bottom } : blocks[0], blocks };
}

export function moveOutline({ edges, body, blocks }: Outline, way: Coordinate): Outline {
  return {
    edges: moveEdges(edges, way),
    body: moveEdges(body, way),
    blocks: blocks.map((block) => moveEdges(block, way)),
  };
}

/** Whether one would hide a block of the other, whichever lies in front: a tap brings a stack there. */
export function doHide(first: Outline, second: Outline): boolean {
  return hides(first, second) || hides(second, first);
}

function hides({ body }: Outline, { blocks }: Outline): boolean {
  return blocks.some(
    ({ left, top, right, bottom }) =>
      left >= body.left - LOOKS_LIKE_ONE &&
      top >= body.top - LOOKS_LIKE_ONE &&
      right <= body.right + LOOKS_LIKE_ONE &&
      bottom <= body.bottom + LOOKS_LIKE_ONE,
  );
}

export function looksLikeOne(place: Coordinate, other: Coordinate): boolean {
  return Math.abs(place.x - other.x) <= LOOKS_LIKE_ONE && Math.abs(place.y - other.y) <= LOOKS_LIKE_ONE;
}
