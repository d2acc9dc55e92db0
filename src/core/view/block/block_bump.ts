import { BUMP_DELAY, SNAP_RADIUS } from "../../base/constants";
import * as Events from "../../model/events";
import { uncoverBlocks } from "../places/free_place";
import type { BlockSvg } from "./block_svg";

/** Moves a top block to the grid, when the grid asks for it. Its corner goes to the middle of a grid cell. */
export function snapToGrid(block: BlockSvg): void {
  const { workspace } = block;
  if (!workspace || workspace.isDragging() || block.getParent() || block.isInFlyout) return;
  const grid = workspace.getGrid();
  if (!grid?.shouldSnap()) return;
  const spacing = grid.getSpacing();
  const half = spacing / 2;
  // By whole units: a block that stands at a fraction keeps it.
  const distance = (at: number) => Math.round(Math.round((at - half) / spacing) * spacing + half - at);
  const { x, y } = block.getRelativeToSurfaceXY();
  const dx = distance(x);
  const dy = distance(y);
  if (dx || dy) block.moveBy(dx, dy);
}

/** Pushes apart what lies so close to the block's stack that it looks connected. */
export function bumpNeighbours(block: BlockSvg): void {
  // An undo or redo replays the pushes of its step; a new one would move blocks from where they were.
  if (!Events.recordUndo) return;
  if (!block.workspace || block.workspace.isDragging()) return;
  const root = block.getRootBlock();
  if (!root.isInFlyout) bumpAround(block, root);
}

function bumpAround(block: BlockSvg, root: BlockSvg): void {
  for (const connection of block.getConnections_(false)) {
    const child = connection.isSuperior() ? connection.targetBlock() : null;
    if (child) bumpAround(child, root);
    for (const other of connection.neighbours_(SNAP_RADIUS)) {
      if (connection.isConnected() && other.isConnected()) continue;
      if (other.getSourceBlock().getRootBlock() === root) continue;
      if (connection.isSuperior()) other.bumpAwayFrom_(connection);
      else connection.bumpAwayFrom_(other);
    }
  }
}

/** After a drop: to the grid, away from the neighbours, and to where all is seen. Undo takes it back with the drop. */
export function scheduleSnapAndBump(block: BlockSvg): void {
  Events.laterInGroup(BUMP_DELAY / 2, () => block.snapToGrid());
  Events.laterInGroup(BUMP_DELAY, () => {
    block.bumpNeighbours_();
    if (!block.workspace || block.workspace.isDragging()) return;
    // First: the view may move a row that has grown.
    block.workspace.viewKeeper_?.check();
    uncoverBlocks(block.getRootBlock());
  });
}
