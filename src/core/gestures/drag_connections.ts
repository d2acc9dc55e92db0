import type { Coordinate } from "../base/coordinate";
import { connectionUiEffect } from "../view/block/block_animations";
import type { BlockSvg } from "../view/block/block_svg";
import type { RenderedConnection } from "../view/block/rendered_connection";

// What the two kinds of drop preview share.

/** The nearest connection found, and the connection of the dragged stack that would join it. */
export interface Candidate {
  closest: RenderedConnection | null;
  local: RenderedConnection | null;
  /** Their distance in workspace units; where nothing was found, how far was searched. */
  radius: number;
}

/** The free end of a stack, unless it belongs to the top block itself. */
export function findLastOnStack(topBlock: BlockSvg): RenderedConnection | null {
  const last = topBlock.lastConnectionInStack() as RenderedConnection | null;
  return last === topBlock.nextConnection ? null : last;
}

/** The connections by which a dragged stack may join another: those of its top block, and its free end. */
export function findAvailableConnections(topBlock: BlockSvg): RenderedConnection[] {
  const last = findLastOnStack(topBlock);
  const ofTopBlock = topBlock.getConnections_(false);
  return last ? [...ofTopBlock, last] : ofTopBlock;
}

/** Searches the connection databases only: nothing is measured. */
export function findCandidate(
  available: readonly RenderedConnection[],
  startRadius: number,
  dxy: Coordinate,
): Candidate {
  const candidate: Candidate = { closest: null, local: null, radius: startRadius };
  for (const local of available) {
    const { connection, radius } = local.closest(candidate.radius, dxy);
    if (connection) Object.assign(candidate, { closest: connection, local, radius });
  }
  return candidate;
}

/** Joins the dragged stack to what it was dropped on, for the ear and the eye as well. */
export function connectDropped(
  topBlock: BlockSvg,
  local: RenderedConnection,
  closest: RenderedConnection,
): void {
  local.connect(closest);
  if (!topBlock.rendered) return;
  const inferior = local.isSuperior() ? closest : local;
  connectionUiEffect(inferior.sourceBlock_);
  topBlock.getRootBlock().bringToFront();
}
