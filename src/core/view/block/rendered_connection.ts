import { INPUT_VALUE, NEXT_STATEMENT, SNAP_RADIUS } from "../../base/constants";
import { Coordinate } from "../../base/coordinate";
import { sizes } from "../../base/sizes";
import { Tessary } from "../../base/tessary";
import { createSvgElement } from "../../base/utils";
import { Connection } from "../../model/connection";
import { uncoverBlocks } from "../places/free_place";
import { placeConnections } from "../renderers/block_drawing";
import type { BlockSvg } from "./block_svg";

let arePlacesKept = false;

/**
 * Lets a preview move the drawings alone, and take them back. The connections keep their places in the databases, as the
 * dragged ones do: a hand goes on to where it saw its goal, however the preview has pushed the blocks about since.
 */
export function keepPlaces(change: () => void): void {
  const wereKept = arePlacesKept;
  arePlacesKept = true;
  try {
    change();
  } finally {
    arePlacesKept = wereKept;
  }
}

/**
 * The connection of a drawn block. It has a place on the surface, which the workspace's connection databases
 * follow, and a fixed offset in its block, by which attached blocks are put in place.
 */
export class RenderedConnection extends Connection {
  declare sourceBlock_: BlockSvg;
  declare targetConnection: RenderedConnection | null;
  readonly offsetInBlock_ = new Coordinate();

  override targetBlock(): BlockSvg | null {
    return super.targetBlock() as BlockSvg | null;
  }

  /** Where it is drawn now, which a preview may have changed. */
  getDrawnPlace(): Coordinate {
    return Coordinate.sum(this.sourceBlock_.getRelativeToSurfaceXY(), this.offsetInBlock_);
  }

  /** The only way to move a connection, also while places are kept: the databases are sorted by y. */
  moveTo(x: number, y: number): void {
    if (this.inDB_) {
      if (x === this.x_ && y === this.y_) return;
      this.db_?.removeConnection_(this);
    }
    this.x_ = x;
    this.y_ = y;
    if (!this.hidden_) this.db_?.addConnection(this);
  }

  /** Follows what its block does, unless places are kept. */
  moveBy(dx: number, dy: number): void {
    if (!arePlacesKept) this.moveTo(this.x_ + dx, this.y_ + dy);
  }

  /** Sets the offset from the block's top corner; a connection that has its place already moves along. */
  setOffsetInBlock(x: number, y: number): void {
    const dx = x - this.offsetInBlock_.x;
    const dy = y - this.offsetInBlock_.y;
    if (!dx && !dy) return;
    this.offsetInBlock_.translate(dx, dy);
    if (this.sourceBlock_.connectionsPlaced_) this.moveBy(dx, dy);
  }

  moveToOffset(blockXY: Coordinate): void {
    this.moveTo(blockXY.x + this.offsetInBlock_.x, blockXY.y + this.offsetInBlock_.y);
  }

  /** Moves the attached block so that its connection lies exactly on this one. */
  tighten_(): void {
    const target = this.targetConnection;
    if (!target) return;
    const child = target.sourceBlock_;
    const place = Coordinate.difference(this.offsetInBlock_, target.offsetInBlock_);
    const dx = place.x - child.translation_.x;
    const dy = place.y - child.translation_.y;
    if (!dx && !dy) return;
    if (!child.getSvgRoot()) throw new Error("block is not rendered.");
    child.translate(place.x, place.y);
    child.moveConnections_(dx, dy);
  }

  /** The closest connection that this one, moved by dxy, may connect to. */
  closest(maxLimit: number, dxy: Coordinate): { connection: RenderedConnection | null; radius: number } {
    const found = this.dbOpposite_?.searchForClosest(this, maxLimit, dxy);
    return {
      connection: (found?.connection ?? null) as RenderedConnection | null,
      radius: found?.radius ?? maxLimit,
    };
  }

  override isConnectionAllowed(candidate: Connection, maxRadius = Number.POSITIVE_INFINITY): boolean {
    return this.distanceFrom(candidate) <= maxRadius && super.isConnectionAllowed(candidate);
  }

  override neighbours_(maxLimit: number): RenderedConnection[] {
    return (this.dbOpposite_?.getNeighbours(this, maxLimit) ?? []) as RenderedConnection[];
  }

  /** Moves this connection's stack, or else the other one, so that the two don't look connected. */
  override bumpAwayFrom_(staticConnection: RenderedConnection): void {
    if (this.sourceBlock_.workspace?.isDragging()) return;
    let root = this.sourceBlock_.getRootBlock();
    if (root.isInFlyout) return;
    let dx = staticConnection.x_ + SNAP_RADIUS - this.x_;
    let dy = staticConnection.y_ + SNAP_RADIUS - this.y_;
    if (!root.isMovable()) {
      root = staticConnection.sourceBlock_.getRootBlock();
      if (!root.isMovable()) return;
      dx = SNAP_RADIUS;
      dy = -SNAP_RADIUS;
    }
    const isSelected = Tessary.selected === root;
    if (!isSelected) root.addSelect();
    root.moveBy(root.RTL ? -dx : dx, dy);
    if (!isSelected) root.removeSelect();
    uncoverBlocks(root);
  }

  /** Takes the connection out of the search, or back into it. */
  setHidden(hidden: boolean): void {
    this.hidden_ = hidden;
    if (hidden && this.inDB_) this.db_?.removeConnection_(this);
    else if (!hidden && !this.inDB_) this.db_?.addConnection(this);
  }

  /** Hides all connections below this one, and closes the bubbles of the blocks there. */
  hideAll(): void {
    this.setHidden(true);
    for (const block of this.targetBlock()?.getDescendants(false) ?? []) {
      for (const connection of block.getConnections_(true)) connection.setHidden(true);
      for (const icon of block.getIcons()) icon.hideWithBlock();
    }
  }

  /**
   * Shows all connections below this one, except inside collapsed blocks.
   * @returns The blocks to render: only the last ones, since each renders its parents.
   */
  unhideAll(): BlockSvg[] {
    this.setHidden(false);
    if (this.type !== INPUT_VALUE && this.type !== NEXT_STATEMENT) return [];
    const block = this.targetBlock();
    if (!block) return [];
    const below = block.isCollapsed() ? block.getOwnConnections_() : block.getConnections_(true);
    const toRender = below.flatMap((connection) => connection.unhideAll());
    return toRender.length ? toRender : [block];
  }

  override connect_(childConnection: RenderedConnection): void {
    super.connect_(childConnection);
    const parent = this.sourceBlock_;
    const child = childConnection.sourceBlock_;
    if (parent.rendered) parent.updateDisabled();
    if (child.rendered) child.updateDisabled();
    if (!parent.rendered || !child.rendered) return;
    if (this.type === NEXT_STATEMENT) child.render();
    else parent.render();
  }

  override disconnectInternal_(parentBlock: BlockSvg, childBlock: BlockSvg): void {
    super.disconnectInternal_(parentBlock, childBlock);
    if (parentBlock.rendered) parentBlock.render();
    if (childBlock.rendered) {
      childBlock.updateDisabled();
      childBlock.render();
    }
  }

  override respawnShadow_(): void {
    super.respawnShadow_();
    const shadow = this.targetBlock();
    // A new block has no place yet that could be kept.
    if (shadow) placeConnections(shadow);
  }

  override onCheckChanged_(): void {
    if (!this.targetConnection || this.checkType_(this.targetConnection)) return;
    super.onCheckChanged_();
    this.sourceBlock_.bumpNeighbours_();
  }

  /** Marks this connection; one is marked at a time. */
  highlight(): void {
    const { x, y } = this.sourceBlock_.getRelativeToSurfaceXY();
    const mirror = this.sourceBlock_.RTL ? " scale(-1 1)" : "";
    Connection.highlightedPath_ = createSvgElement(
      "path",
      {
        class: "tessaryHighlightedConnectionPath",
        d: `m -20,0 h 5 ${sizes.NOTCH_PATH_LEFT} h 5`,
        transform: `translate(${this.x_ - x},${this.y_ - y})${mirror}`,
      },
      this.sourceBlock_.getSvgRoot(),
    );
  }

  unhighlight(): void {
    Connection.highlightedPath_?.remove();
    Connection.highlightedPath_ = null;
  }
}
