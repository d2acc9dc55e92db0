import { DELETE_AREA_NONE, DELETE_AREA_TOOLBOX, type DeleteArea, SNAP_RADIUS } from "../base/constants";
import type { Coordinate } from "../base/coordinate";
import { Tessary } from "../base/tessary";
import type { BlockSvg } from "../view/block/block_svg";
import type { RenderedConnection } from "../view/block/rendered_connection";
import { connectDropped, findAvailableConnections, findCandidate } from "./drag_connections";

/**
 * A simpler preview of a drop than the insertion markers, with the same operations: a line at the connection that the
 * dragged stack would join, while all other blocks stay where they are. No editor here uses it; a host page may.
 */
export class DraggedConnectionManager {
  private readonly topBlock_: BlockSvg;
  private readonly availableConnections_: RenderedConnection[];
  private closestConnection_: RenderedConnection | null = null;
  private localConnection_: RenderedConnection | null = null;
  private highlightedConnection_: RenderedConnection | null = null;
  private wouldDeleteBlock_ = false;

  constructor(block: BlockSvg) {
    Tessary.selected = block;
    this.topBlock_ = block;
    this.availableConnections_ = findAvailableConnections(block);
  }

  dispose(): void {
    this.setHighlighted_(null);
    this.closestConnection_ = null;
    this.localConnection_ = null;
  }

  wouldDeleteBlock(): boolean {
    return this.wouldDeleteBlock_;
  }

  wouldConnectBlock(): boolean {
    return this.closestConnection_ !== null;
  }

  /** Makes the connection that is previewed. */
  applyConnections(): void {
    if (!this.localConnection_ || !this.closestConnection_) return;
    connectDropped(this.topBlock_, this.localConnection_, this.closestConnection_);
    this.setHighlighted_(null);
  }

  /**
   * One step of the drag.
   * @param dxy How far the stack is from where it was, in workspace units.
   * @param isOutside The pointer has left the editor: a release there connects nothing.
   */
  update(dxy: Coordinate, deleteArea: DeleteArea, isOutside: boolean): void {
    const { closest, local } = findCandidate(this.availableConnections_, SNAP_RADIUS, dxy);
    this.closestConnection_ = isOutside ? null : closest;
    this.localConnection_ = local;
    this.wouldDeleteBlock_ = this.shouldDelete_(deleteArea);
    this.setHighlighted_(this.wouldDeleteBlock_ ? null : this.closestConnection_);
  }

  private shouldDelete_(deleteArea: DeleteArea): boolean {
    const wouldConnect = this.closestConnection_ !== null && deleteArea !== DELETE_AREA_TOOLBOX;
    if (deleteArea === DELETE_AREA_NONE || wouldConnect) return false;
    return !this.topBlock_.getParent() && this.topBlock_.isDeletable();
  }

  private setHighlighted_(connection: RenderedConnection | null): void {
    if (connection === this.highlightedConnection_) return;
    this.highlightedConnection_?.unhighlight();
    connection?.highlight();
    this.highlightedConnection_ = connection;
  }
}
