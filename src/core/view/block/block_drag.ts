import type { Coordinate } from "../../base/coordinate";
import { Tessary } from "../../base/tessary";
import type { BlockSvg } from "./block_svg";

// The steps of a drag. In between only the drag surface moves: the connections stay where the drag began, and the
// search for a place to snap adds the way that the pointer has gone.

/** The stack keeps its place on the screen. */
export function moveToDragSurface(block: BlockSvg): void {
  const surface = block.workspace?.blockDragSurface_;
  if (!surface || !block.useDragSurface_) return;
  const { x, y } = block.getRelativeToSurfaceXY();
  block.clearTransformAttributes_();
  surface.translateSurface(x, y);
  surface.setBlocksAndShow(block.svgGroup_);
}

export function moveDuringDrag(block: BlockSvg, { x, y }: Coordinate): void {
  if (block.useDragSurface_) block.workspace.blockDragSurface_?.translateSurface(x, y);
  else block.translate(x, y);
}

export function moveOffDragSurface(block: BlockSvg, { x, y }: Coordinate): void {
  if (!block.useDragSurface_) return;
  block.translate(x, y);
  block.workspace.blockDragSurface_?.clearAndHide(block.workspace.getCanvas());
}

/** Marks the whole stack as dragged, so that nothing connects to it meanwhile. */
export function setDragging(block: BlockSvg, adding: boolean): void {
  Tessary.draggingConnections_ = [];
  for (const each of block.getDescendants(false)) {
    if (adding) Tessary.draggingConnections_.push(...each.getConnections_(true));
    each.svgGroup_.classList.toggle("tessaryDragging", adding);
  }
}
