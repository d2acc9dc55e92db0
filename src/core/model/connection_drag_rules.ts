import { INPUT_VALUE, OUTPUT_VALUE, PREVIOUS_STATEMENT } from "../base/constants";
import { Tessary } from "../base/tessary";
import type { Block } from "./block";
import { Connection } from "./connection";
import { behindMarkers } from "./insertion_markers";

/** Whether a dragged connection may be offered a candidate on the workspace. */
export function isAllowedByDragRules(dragged: Connection, candidate: Connection): boolean {
  if (candidate.getSourceBlock().isInsertionMarker()) return false;
  if (dragged.canConnectWithReason_(candidate) !== Connection.CAN_CONNECT) return false;
  if (candidate.type === PREVIOUS_STATEMENT) return dragged.canConnectToPrevious_(candidate);
  // A dragged block takes no block of the workspace into its inputs; that block has to be dragged instead.
  if (candidate.type === OUTPUT_VALUE) return false;
  const isAllowed =
    candidate.type === INPUT_VALUE ? isReplaceable(candidate) : isAllowedBelow(dragged, candidate);
  return isAllowed && !Tessary.draggingConnections_.includes(candidate);
}

function isReplaceable(input: Connection): boolean {
  const block = input.targetBlock();
  return !block || block.isMovable() || block.isShadow();
}

/** The dragged block would hang below the candidate, on top of what hangs there now. */
function isAllowedBelow(dragged: Connection, candidate: Connection): boolean {
  const inTheWay = behindMarkers(candidate.targetBlock());
  if (!inTheWay || inTheWay.isShadow()) return true;
  const draggedBlock = dragged.getSourceBlock();
  const firstStatement = draggedBlock.getFirstStatementConnection();
  // An empty c-shaped block in the middle of a stack wraps the blocks below it instead.
  if (firstStatement && !firstStatement.isConnected()) return false;
  // A block that ends its stack would push the rest out; it may only replace another such block.
  return !!draggedBlock.nextConnection || !inTheWay.nextConnection;
}

/** The dragged connection would take the candidate's stack below it, or into its statement input. */
export function isAllowedOnPrevious(dragged: Connection, candidate: Connection): boolean {
  if (dragged.isConnected() || Tessary.draggingConnections_.includes(candidate)) return false;
  // A default value stays where it is.
  if (candidate.getSourceBlock().isShadow()) return false;
  const block = dragged.getSourceBlock();
  const isFirstStatement = dragged === block.getFirstStatementConnection();
  if (isFirstStatement && block.previousConnection) return fitsAbove(block, candidate);
  return (isFirstStatement || dragged === block.nextConnection) && isTopOfStack(candidate);
}

/** A block that wraps a stack takes its place, so it has to fit there. */
function fitsAbove(wrapper: Block, candidate: Connection): boolean {
  const above = connectionAbove(candidate);
  return !above || wrapper.previousConnection?.canConnectWithReason_(above) === Connection.CAN_CONNECT;
}

function isTopOfStack(previous: Connection): boolean {
  return !connectionAbove(previous);
}

/** What the stack hangs on, an insertion marker between them left out. */
function connectionAbove(previous: Connection): Connection | null {
  const above = previous.targetConnection;
  if (!above?.getSourceBlock().isInsertionMarker()) return above;
  return above.getSourceBlock().previousConnection?.targetConnection ?? null;
}
