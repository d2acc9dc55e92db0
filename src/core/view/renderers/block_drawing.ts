import { darken } from "../../base/colour_math";
import { Coordinate } from "../../base/coordinate";
import { copiesOf, createSvgElement, updateAttribute } from "../../base/utils";
import type { BlockSvg } from "../block/block_svg";

/** A group with an empty outline. */
export const createDrawing = copiesOf(() => {
  const group = createSvgElement("g", {});
  createSvgElement("path", { class: "tessaryPath tessaryBlockBackground", "fill-opacity": 1 }, group);
  return group;
});

/** Puts a new drawing where it belongs. A block that is built together with its parent comes with that one. */
export function insertDrawing(block: BlockSvg): void {
  const parent = block.getParent();
  if (parent && !parent.svgGroup_.parentNode) return;
  gatherDrawings(block);
  (parent?.svgGroup_ ?? block.workspace.getCanvas()).appendChild(block.svgGroup_);
}

/** From the top down: the browser goes through all that is inside a group whenever it is put somewhere. */
function gatherDrawings(block: BlockSvg): void {
  for (const child of block.childBlocks_) {
    if (child.svgGroup_.parentNode) continue;
    block.svgGroup_.appendChild(child.svgGroup_);
    gatherDrawings(child);
  }
}

/**
 * What hangs on an insertion marker is drawn beside it, not inside: so the marker comes and goes alone, however many
 * blocks make room for it.
 */
export function getMarkerAbove(block: BlockSvg): BlockSvg | null {
  return block.parentBlock_?.isInsertionMarker() ? block.parentBlock_ : null;
}

/** The blocks whose drawings are to follow them at the end of `moveDrawingsOnce`. */
let movedBlocks: Set<BlockSvg> | null = null;

/** The browser lays out anew what was taken out of the page in between, even when it comes back. */
export function moveDrawingsOnce(change: () => void): void {
  const blocks = new Set<BlockSvg>();
  movedBlocks = blocks;
  try {
    change();
  } finally {
    movedBlocks = null;
    for (const block of blocks) if (block.workspace) followParent(block);
  }
}

/** Moves the drawing to where it belongs since the block has another parent, or none. */
export function followParent(block: BlockSvg): void {
  if (movedBlocks) {
    movedBlocks.add(block);
    return;
  }
  const beside = block.isInsertionMarker() ? block.childBlocks_ : [];
  for (const child of beside) followParent(child);
  const holder = (getMarkerAbove(block) ?? block).parentBlock_;
  const container = holder?.svgGroup_ ?? block.workspace.getCanvas();
  const group = block.svgGroup_;
  const above = beside[0]?.svgGroup_ ?? null;
  if (above || group.parentNode !== container) container.insertBefore(group, above);
  showTranslation(block);
}

export function showTranslation(block: BlockSvg): void {
  const marker = getMarkerAbove(block);
  const { x, y } = marker ? Coordinate.sum(marker.translation_, block.translation_) : block.translation_;
  block.svgGroup_.setAttribute("transform", `translate(${x},${y})`);
  if (block.isInsertionMarker()) block.childBlocks_.forEach(showTranslation);
}

/** Puts the attached blocks in place, and when the block is new on the surface also all connections. */
export function arrangeBlocks(block: BlockSvg): void {
  for (const { connection } of block.inputList) connection?.tighten_();
  block.nextConnection?.tighten_();
  const isParentPlaced = block.getParent()?.connectionsPlaced_ ?? true;
  if (!block.connectionsPlaced_ && isParentPlaced) placeConnections(block);
}

/** Moves the connections of the whole tree to where the drawing has them. */
export function placeConnections(block: BlockSvg, blockXY = block.getRelativeToSurfaceXY()): void {
  if (!block.rendered) return;
  block.connectionsPlaced_ = true;
  for (const connection of block.getConnections_(false)) connection.moveToOffset(blockXY);
  for (const icon of block.getIcons()) icon.computeIconLocation();
  for (const child of block.childBlocks_)
    placeConnections(child, Coordinate.sum(blockXY, child.translation_));
}

/** Lets the connections of the whole tree follow a move of its drawing. */
export function moveConnections(block: BlockSvg, dx: number, dy: number): void {
  if (!block.rendered || !block.connectionsPlaced_) return;
  for (const connection of block.getConnections_(false)) connection.moveBy(dx, dy);
  for (const icon of block.getIcons()) icon.computeIconLocation();
  for (const child of block.childBlocks_) moveConnections(child, dx, dy);
}

/** Draws each block of a new tree once, after those inside it. */
export function drawTree(top: BlockSvg): void {
  const { workspace } = top;
  const innermostFirst = top.getDescendants(false).reverse();
  // Out of the connection databases while everything moves.
  top.setConnectionsHidden(true);
  for (const block of innermostFirst) block.initSvg();
  for (const block of innermostFirst) block.render(false);
  if (!workspace.isFlyout) showConnectionsLater(innermostFirst);
  top.updateDisabled();
  workspace.resizeContents();
}

/** The blocks of all trees that were drawn since the thread was last free. */
let newBlocks = new Set<BlockSvg | null>();

function showConnectionsLater(blocks: readonly BlockSvg[]): void {
  if (!newBlocks.size) setTimeout(showConnections, 1);
  for (const block of blocks) newBlocks.add(block);
}

/** An undo may have taken the new trees apart since, or put them elsewhere. */
function showConnections(): void {
  const blocks = newBlocks;
  newBlocks = new Set();
  for (const block of blocks) {
    // From the root on, which knows what is inside a collapsed block.
    if (block?.workspace && !blocks.has(block.getParent())) block.getRootBlock().setConnectionsHidden(false);
  }
}

export function setConnectionsHidden(block: BlockSvg, hidden: boolean): void {
  // The rows of a collapsed block stay hidden, with all that hangs in them.
  const isPartial = !hidden && block.isCollapsed();
  const connections = isPartial ? block.getOwnConnections_() : block.getConnections_(true);
  for (const connection of connections) connection.setHidden(hidden);
  for (const child of block.childBlocks_) {
    if (!isPartial || child === block.getNextBlock()) setConnectionsHidden(child, hidden);
  }
}

/** A value in a slot has its outline from the block around it; a loose white one would be white on white. */
export function outlineColour(block: BlockSvg): string {
  const stroke = block.getColourTertiary();
  return block.outputConnection && stroke === block.getColour() ? darken(stroke, 0.2) : stroke;
}

/** Colours the outline, and lets the fields that paint themselves in the block's colours do so anew. */
export function paint(block: BlockSvg, stroke: string, fill: string): void {
  const outline = block.blockFrameElement_;
  outline.setAttribute("stroke", stroke);
  outline.setAttribute("fill", fill);
  updateAttribute(outline, "fill-opacity", block.getOpacity());
  // Keeps the texts.
  for (const field of block.getFields_()) field.setText(null);
}

/** Labels the block for style rules and outside tools. */
export function classify(block: BlockSvg, shapes: string[]): void {
  const group = block.getSvgRoot();
  group.setAttribute("data-shapes", shapes.join(" "));
  const category = block.getCategory();
  if (category) group.setAttribute("data-category", category);
}
