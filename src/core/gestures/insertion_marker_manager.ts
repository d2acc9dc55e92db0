import { now } from "../base/clock";
import {
  CONNECTING_SNAP_RADIUS,
  DELETE_AREA_NONE,
  DELETE_AREA_TOOLBOX,
  type DeleteArea,
  NEXT_STATEMENT,
  OUTPUT_VALUE,
  PREVIOUS_STATEMENT,
  SNAP_RADIUS,
} from "../base/constants";
import { Coordinate } from "../base/coordinate";
import { Tessary } from "../base/tessary";
import { Connection } from "../model/connection";
import * as Events from "../model/events";
import type { BlockSvg } from "../view/block/block_svg";
import { keepPlaces, type RenderedConnection } from "../view/block/rendered_connection";
import { moveDrawingsOnce, placeConnections } from "../view/renderers/block_drawing";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";
import {
  type Candidate,
  connectDropped,
  findAvailableConnections,
  findCandidate,
  findLastOnStack,
} from "./drag_connections";
import { PreviewHistory, REACTION_TIME } from "./preview_history";

/**
 * Shows where a dragged stack would go, and joins it there. The preview is either a marker, a translucent copy of a
 * dragged block that is really connected so that the others make room, or a glow on the block that would be replaced.
 * Markers are no part of the program: events are off whenever they change.
 */
export class InsertionMarkerManager {
  private readonly topBlock_: BlockSvg;
  private readonly workspace_: WorkspaceSvg;

  /** The free end of the stack, unless it belongs to the top block. */
  private readonly lastOnStack_: RenderedConnection | null;
  /** Made once and hidden between previews. The last one stands for the block that has the free end. */
  private readonly firstMarker_: BlockSvg;
  private readonly lastMarker_: BlockSvg | null;
  private readonly availableConnections_: RenderedConnection[];

  // Both are set while a preview is shown.
  private closestConnection_: RenderedConnection | null = null;
  private localConnection_: RenderedConnection | null = null;
  /** The marker's connection that is joined, when the preview is a marker. */
  private markerConnection_: RenderedConnection | null = null;
  /** The block that glows, when the preview is a glow. */
  private highlightedBlock_: BlockSvg | null = null;
  private readonly history_ = new PreviewHistory();

  /** Where the stack was taken out, while the places there are still those of before. */
  private leftBlock_: BlockSvg | null = null;
  /** When the program first closed up behind the stack: until then a marker kept its place open. */
  private closedSince_ = Number.POSITIVE_INFINITY;

  private wouldDeleteBlock_ = false;

  /** To be made before the block is lifted out of its parent. */
  constructor(block: BlockSvg) {
    Tessary.selected = block;
    this.topBlock_ = block;
    this.workspace_ = block.workspace;
    this.firstMarker_ = this.createMarkerBlock_(block);
    this.availableConnections_ = findAvailableConnections(block);
    this.lastOnStack_ = findLastOnStack(block);
    try {
      this.lastMarker_ = this.lastOnStack_ && this.createMarkerBlock_(this.lastOnStack_.sourceBlock_);
    } catch (failure) {
      disposeMarker(this.firstMarker_);
      throw failure;
    }
  }

  dispose(): void {
    // Still shown after a drop that failed; the marker would take the blocks that hang on it along.
    this.changePreview_(() => this.hidePreview_());
    this.followDrawings();
    Events.withoutEvents(() => {
      this.firstMarker_.dispose(false);
      this.lastMarker_?.dispose(false);
    });
  }

  /**
   * Takes the stack out of its program. A loop closes behind it, and would pull the places after it away from a hand that
   * goes there already.
   */
  liftBlock(): void {
    const parent = this.topBlock_.getParent();
    if (this.topBlock_.getSurroundParent()) this.leftBlock_ = parent;
    this.history_.change(null, new Coordinate());
    keepPlaces(() => this.topBlock_.unplug(false));
  }

  /** Searches from now on where everything is drawn; to be called while no preview is shown. */
  followDrawings(): void {
    const program = this.leftBlock_?.getRootBlock();
    this.leftBlock_ = null;
    if (program?.workspace) placeConnections(program);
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
    this.changePreview_(() => this.hidePreview_());
    connectDropped(this.topBlock_, local, closest);
  }

  /**
   * One step of the drag.
   * @param dxy How far the stack is from where it was, in workspace units.
   */
  update(dxy: Coordinate, deleteArea: DeleteArea): void {
    if (!this.closestConnection_ && this.history_.isSeen()) this.followDrawings();
    // A preview lets go a little later than it came, or it would come and go at the edge of its reach.
    const reach = this.closestConnection_ ? CONNECTING_SNAP_RADIUS : SNAP_RADIUS;
    const candidate = findCandidate(this.availableConnections_, reach, dxy);
    this.wouldDeleteBlock_ = this.shouldDelete_(candidate, deleteArea);
    if (!this.shouldUpdatePreviews_(candidate, dxy)) return;
    this.changePreview_(() => {
      const left = this.closestConnection_;
      this.hidePreview_();
      this.history_.change(left, dxy);
      if (left) this.closedSince_ = Math.min(this.closedSince_, now());
      if (this.wouldDeleteBlock_) return;
      // A hand that takes its time goes to where it sees its goal now.
      const isSlow = this.leftBlock_ && now() - this.closedSince_ >= 1.5 * REACTION_TIME;
      if (isSlow) this.followDrawings();
      this.maybeShowPreview_(isSlow ? findCandidate(this.availableConnections_, reach, dxy) : candidate);
    });
  }

  /** Neither the program nor the places that the search knows may change with it. */
  private changePreview_(change: () => void): void {
    Events.withoutEvents(() => keepPlaces(() => moveDrawingsOnce(change)));
  }

  private createMarkerBlock_(source: BlockSvg): BlockSvg {
    return Events.withoutEvents(() => {
      const marker = this.workspace_.newBlock(source.type);
      try {
        marker.setInsertionMarker(true, source.width);
        // A block whose shape depends on its mutation needs a marker of the same shape.
        const mutation = source.mutationToDom?.();
        if (mutation) marker.domToMutation?.(mutation);
        marker.initSvg();
        marker.setConnectionsHidden(true);
        return marker;
      } catch (failure) {
        disposeMarker(marker);
        throw failure;
      }
    });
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
    if (!local || !closest) return !!candidate.closest && !this.wouldDeleteBlock_;
    return this.wouldDeleteBlock_ || this.history_.isBetter(candidate, local, closest, dxy);
  }

  private maybeShowPreview_({ closest, local }: Candidate): void {
    if (!closest || !local || closest.sourceBlock_.isInsertionMarker()) return;
    this.closestConnection_ = closest;
    this.localConnection_ = local;
    if (this.shouldReplace_(local, closest)) this.highlightBlock_(local, closest);
    else this.connectMarker_(local, closest);
    this.history_.drawnXY = closest.getDrawnPlace();
  }

  private hidePreview_(): void {
    if (this.highlightedBlock_) this.unhighlightBlock_(this.highlightedBlock_);
    else if (this.markerConnection_) this.disconnectMarker_(this.markerConnection_);
    this.closestConnection_ = null;
    this.localConnection_ = null;
  }

  private shouldReplace_(local: RenderedConnection, closest: RenderedConnection): boolean {
    if (local.type === OUTPUT_VALUE) return true;
    if (local.type !== PREVIOUS_STATEMENT || !closest.isConnected()) return false;
    // What hangs there is pushed out unless it can follow the stack.
    const end = this.topBlock_.lastConnectionInStack();
    return end?.canConnectWithReason_(closest.targetConnection) !== Connection.CAN_CONNECT;
  }

  private highlightBlock_(local: RenderedConnection, closest: RenderedConnection): void {
    const replaced = closest.targetBlock() as BlockSvg | null;
    if (replaced) {
      replaced.highlightForReplacement(true);
      this.highlightedBlock_ = replaced;
    } else if (local.type === OUTPUT_VALUE) {
      this.highlightedBlock_ = closest.sourceBlock_;
      this.highlightedBlock_.highlightShapeForInput(closest, true);
    }
  }

  private unhighlightBlock_(block: BlockSvg): void {
    // Before anything can fail: a glow that can't end would keep the markers in the program.
    this.highlightedBlock_ = null;
    const closest = this.closestConnection_;
    // A program may have taken the block or its slot away in the meantime.
    if (closest && block.getInputWithConnection(closest)) block.highlightShapeForInput(closest, false);
    else block.highlightForReplacement(false);
  }

  private connectMarker_(local: RenderedConnection, closest: RenderedConnection): void {
    const marker = (local === this.lastOnStack_ && this.lastMarker_) || this.firstMarker_;
    const connection = marker.getMatchingConnection(local.sourceBlock_, local) as RenderedConnection;
    // On its own first, so that it knows where in it its connections are.
    marker.render();
    marker.getSvgRoot().setAttribute("visibility", "visible");
    marker.positionNewBlock(marker, connection, closest);
    // First, so that a marker whose drawing fails is taken out again without the blocks below it.
    this.markerConnection_ = connection;
    connection.connect(closest);
  }

  /** Takes the marker out again and leaves the blocks as they were before it came. */
  private disconnectMarker_(connection: RenderedConnection): void {
    const marker = connection.sourceBlock_;
    const isNext = connection === marker.nextConnection;
    const before = marker.previousConnection?.targetConnection ?? null;
    if (isNext && !before) {
      connection.targetBlock()?.unplug(false);
    } else if (connection.type === NEXT_STATEMENT && !isNext) {
      // The marker's mouth holds a stack, which goes back to where it hung.
      const wrapped = connection.targetConnection;
      wrapped?.sourceBlock_.unplug(false);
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

/** A marker that stayed would be a block of the program that nobody sees. */
function disposeMarker(marker: BlockSvg): void {
  Events.withoutEvents(() => marker.dispose(false));
}
