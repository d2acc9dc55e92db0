import {
  CONNECTING_SNAP_RADIUS,
  CURRENT_CONNECTION_PREFERENCE,
  DELETE_AREA_NONE,
  DELETE_AREA_TOOLBOX,
  type DeleteArea,
  INPUT_VALUE,
  NEXT_STATEMENT,
  OUTPUT_VALUE,
  PREVIOUS_STATEMENT,
  SNAP_RADIUS,
} from "../base/constants";
import type { Coordinate } from "../base/coordinate";
import { Tessary } from "../base/tessary";
import * as Events from "../model/events";
import { connectionUiEffect } from "../view/block_animations";
import type { BlockSvg } from "../view/block_svg";
import type { RenderedConnection } from "../view/rendered_connection";
import type { WorkspaceSvg } from "../view/workspace_svg";

/** The nearest connection found, and the connection of the dragged stack that would join it. */
interface Candidate {
  closest: RenderedConnection | null;
  local: RenderedConnection | null;
  /** Their distance in workspace units. */
  radius: number;
}

/**
 * Shows where a dragged stack would go, and joins it there. The preview is either a marker, a translucent copy of a
 * dragged block that is really connected so that the others make room, or a glow on the block that would be replaced.
 * Markers are no part of the program: events are off whenever they change.
 */
export class InsertionMarkerManager {
  private readonly topBlock_: BlockSvg;
  private readonly workspace_: WorkspaceSvg;

  /** The free end of the stack, unless it belongs to the top block. */
  private lastOnStack_: RenderedConnection | null = null;
  /** Made once and hidden between previews. The last one stands for the block that has the free end. */
  private readonly firstMarker_: BlockSvg;
  private lastMarker_: BlockSvg | null = null;
  private readonly availableConnections_: RenderedConnection[];

  // Both are set while a preview is shown.
  private closestConnection_: RenderedConnection | null = null;
  private localConnection_: RenderedConnection | null = null;
  /** The marker's connection that is joined, when the preview is a marker. */
  private markerConnection_: RenderedConnection | null = null;
  /** The block that glows, when the preview is a glow. */
  private highlightedBlock_: BlockSvg | null = null;

  private wouldDeleteBlock_ = false;

  /** To be made before the block is lifted out of its parent. */
  constructor(block: BlockSvg) {
    Tessary.selected = block;
    this.topBlock_ = block;
    this.workspace_ = block.workspace;
    this.firstMarker_ = this.createMarkerBlock_(block);
    this.availableConnections_ = this.initAvailableConnections_();
  }

  dispose(): void {
    Events.withoutEvents(() => {
      this.firstMarker_.dispose(false);
      this.lastMarker_?.dispose(false);
    });
  }

  wouldDeleteBlock(): boolean {
    return this.wouldDeleteBlock_;
  }

  wouldConnectBlock(): boolean {
    return this.closestConnection_ !== null;
  }

  /** Makes the connection that is previewed. */
  applyConnections(): void {
    const local = this.localConnection_;
    const closest = this.closestConnection_;
    if (!local || !closest) return;
    Events.withoutEvents(() => this.hidePreview_());
    local.connect(closest);
    if (!this.topBlock_.rendered) return;
    const inferior = local.isSuperior() ? closest : local;
    connectionUiEffect(inferior.getSourceBlock());
    this.topBlock_.getRootBlock().bringToFront();
  }

  /**
   * One step of the drag.
   * @param dxy How far the stack is from where it was, in workspace units.
   */
  update(dxy: Coordinate, deleteArea: DeleteArea): void {
    const candidate = this.getCandidate_(dxy);
    this.wouldDeleteBlock_ = this.shouldDelete_(candidate, deleteArea);
    if (!this.shouldUpdatePreviews_(candidate, dxy)) return;
    Events.withoutEvents(() => {
      this.hidePreview_();
      if (!this.wouldDeleteBlock_) this.maybeShowPreview_(candidate);
    });
  }

  private createMarkerBlock_(source: BlockSvg): BlockSvg {
    return Events.withoutEvents(() => {
      const marker = this.workspace_.newBlock(source.type);
      marker.setInsertionMarker(true, source.width);
      // A block whose shape depends on its mutation needs a marker of the same shape.
      const mutation = source.mutationToDom?.();
      if (mutation) marker.domToMutation?.(mutation);
      marker.initSvg();
      return marker;
    });
  }

  private initAvailableConnections_(): RenderedConnection[] {
    const available = this.topBlock_.getConnections_(false);
    const last = this.topBlock_.lastConnectionInStack() as RenderedConnection | null;
    if (last && last !== this.topBlock_.nextConnection) {
      this.lastOnStack_ = last;
      this.lastMarker_ = this.createMarkerBlock_(last.getSourceBlock());
      return [...available, last];
    }
    return available;
  }

  private getCandidate_(dxy: Coordinate): Candidate {
    // While a preview is shown the reach is longer: its marker may have moved the blocks around it.
    const startRadius = this.closestConnection_ ? CONNECTING_SNAP_RADIUS : SNAP_RADIUS;
    const candidate: Candidate = { closest: null, local: null, radius: startRadius };
    for (const local of this.availableConnections_) {
      const { connection, radius } = local.closest(candidate.radius, dxy);
      if (connection) Object.assign(candidate, { closest: connection, local, radius });
    }
    return candidate;
  }

  /** A connection in reach wins over the trash can, but not over the palette. */
  private shouldDelete_(candidate: Candidate, deleteArea: DeleteArea): boolean {
    if (deleteArea === DELETE_AREA_NONE) return false;
    if (candidate.closest && deleteArea !== DELETE_AREA_TOOLBOX) return false;
    return !this.topBlock_.getParent() && this.topBlock_.isDeletable();
  }

  private shouldUpdatePreviews_(candidate: Candidate, dxy: Coordinate): boolean {
    const local = this.localConnection_;
    const closest = this.closestConnection_;
    const isShown = !!local && !!closest;
    if (this.wouldDeleteBlock_ || !candidate.closest) return isShown;
    if (!isShown) return true;
    if (candidate.local?.type === OUTPUT_VALUE)
      return candidate.closest !== closest || candidate.local !== local;
    if (candidate.closest === closest) return false;
    // The marker would jump back and forth between two targets at about the same distance.
    const currentDistance = Math.hypot(local.x_ + dxy.x - closest.x_, local.y_ + dxy.y - closest.y_);
    return candidate.radius <= currentDistance - CURRENT_CONNECTION_PREFERENCE;
  }

  private maybeShowPreview_({ closest, local }: Candidate): void {
    if (!closest || !local || closest.getSourceBlock().isInsertionMarker()) return;
    this.closestConnection_ = closest;
    this.localConnection_ = local;
    if (this.shouldReplace_(local, closest)) this.highlightBlock_(local, closest);
    else this.connectMarker_(local, closest);
  }

  private hidePreview_(): void {
    if (this.highlightedBlock_) this.unhighlightBlock_(this.highlightedBlock_);
    else if (this.markerConnection_) this.disconnectMarker_(this.markerConnection_);
    this.closestConnection_ = null;
    this.localConnection_ = null;
  }

  private shouldReplace_(local: RenderedConnection, closest: RenderedConnection): boolean {
    if (local.type === OUTPUT_VALUE) return true;
    const wrapsTarget = local === local.getSourceBlock().getFirstStatementConnection();
    if (wrapsTarget) return false;
    return !this.topBlock_.nextConnection && local.type === PREVIOUS_STATEMENT && closest.isConnected();
  }

  private highlightBlock_(local: RenderedConnection, closest: RenderedConnection): void {
    const replaced = closest.targetBlock() as BlockSvg | null;
    if (replaced) {
      replaced.highlightForReplacement(true);
      this.highlightedBlock_ = replaced;
    } else if (local.type === OUTPUT_VALUE) {
      this.highlightedBlock_ = closest.getSourceBlock();
      this.highlightedBlock_.highlightShapeForInput(closest, true);
    }
  }

  private unhighlightBlock_(block: BlockSvg): void {
    const closest = this.closestConnection_;
    if (closest?.type === INPUT_VALUE && !closest.isConnected()) block.highlightShapeForInput(closest, false);
    else block.highlightForReplacement(false);
    this.highlightedBlock_ = null;
  }

  private connectMarker_(local: RenderedConnection, closest: RenderedConnection): void {
    const marker = (local === this.lastOnStack_ && this.lastMarker_) || this.firstMarker_;
    const connection = marker.getMatchingConnection(local.getSourceBlock(), local) as RenderedConnection;
    // On its own first, so that its connections have their places.
    marker.rendered = true;
    marker.render();
    marker.getSvgRoot().setAttribute("visibility", "visible");
    marker.positionNewBlock(marker, connection, closest);
    connection.connect(closest);
    this.markerConnection_ = connection;
  }

  /** Takes the marker out again and leaves the blocks as they were before it came. */
  private disconnectMarker_(connection: RenderedConnection): void {
    const marker = connection.getSourceBlock();
    const isNext = connection === marker.nextConnection;
    const before = marker.previousConnection?.targetConnection ?? null;
    if (isNext && !before) {
      connection.targetBlock()?.unplug(false);
    } else if (connection.type === NEXT_STATEMENT && !isNext) {
      // The marker's mouth holds a stack, which goes back to where it hung.
      const wrapped = connection.targetConnection;
      wrapped?.getSourceBlock().unplug(false);
      marker.unplug(true);
      if (wrapped) before?.connect(wrapped);
    } else {
      marker.unplug(true);
    }
    if (connection.targetConnection) {
      throw new Error("markerConnection_ still connected at the end of disconnectInsertionMarker");
    }
    this.markerConnection_ = null;
    marker.getSvgRoot().setAttribute("visibility", "hidden");
  }
}
