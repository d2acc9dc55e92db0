import { now } from "../base/clock";
import { CURRENT_CONNECTION_PREFERENCE, SNAP_RADIUS } from "../base/constants";
import { Coordinate } from "../base/coordinate";
import { clamp } from "../base/utils";
import type { RenderedConnection } from "../view/block/rendered_connection";
import type { Candidate } from "./drag_connections";

/** Milliseconds until a hand follows what the eyes have seen. */
export const REACTION_TIME = 300;

/** How the previews of one drag came and went: by that the next one is judged, so that none flickers under the hand. */
export class PreviewHistory {
  /** Where the previewed connection is drawn since the marker moved the blocks; in the databases it stays where it was. */
  drawnXY = new Coordinate();
  /** How far the stack was at the last change, and when that was. */
  private changedAt = new Coordinate();
  private changedSince = 0;
  /** What the preview before this one would have joined. */
  private left: RenderedConnection | null = null;

  /** Another preview comes, or none. */
  change(left: RenderedConnection | null, dxy: Coordinate): void {
    this.left = left;
    this.changedAt = dxy;
    this.changedSince = now();
  }

  /** Whether the hand has had time to follow the last change. */
  isSeen(): boolean {
    return now() - this.changedSince >= REACTION_TIME;
  }

  /** Whether what was found takes the place of what is previewed. */
  isBetter(
    candidate: Candidate,
    local: RenderedConnection,
    closest: RenderedConnection,
    dxy: Coordinate,
  ): boolean {
    const distance = this.distanceToPreview(local, closest, dxy);
    if (!candidate.closest) return distance > SNAP_RADIUS;
    if (candidate.closest === closest && candidate.local === local) return false;
    if (candidate.radius <= distance - CURRENT_CONNECTION_PREFERENCE) return true;
    // The places of one program lie so close together that the nearest has to count.
    if (candidate.radius > distance - 1 || !isSameProgram(candidate.closest, closest)) return false;
    // A hand that goes straight never comes back to a place, but one that trembles between two does: it would see the
    // preview jump back and forth.
    const comesBack = candidate.closest === this.left;
    return !comesBack || Coordinate.distance(dxy, this.changedAt) >= CURRENT_CONNECTION_PREFERENCE;
  }

  /**
   * A marker that wraps a row moves it, often exactly to where the next place was. A hand that has seen this follows,
   * to lay its block on the marker; a quick one is on its way to that next place.
   */
  private distanceToPreview(local: RenderedConnection, closest: RenderedConnection, dxy: Coordinate): number {
    const place = new Coordinate(local.x_ + dxy.x, local.y_ + dxy.y);
    const restingXY = new Coordinate(closest.x_, closest.y_);
    if (this.isSeen()) {
      const distance = distanceToLine(place, restingXY, this.drawnXY);
      if (distance < CURRENT_CONNECTION_PREFERENCE) return distance;
    }
    return Coordinate.distance(place, restingXY);
  }
}

function distanceToLine(point: Coordinate, start: Coordinate, end: Coordinate): number {
  const line = Coordinate.difference(end, start);
  const way = Coordinate.difference(point, start);
  const part = (way.x * line.x + way.y * line.y) / (line.x ** 2 + line.y ** 2 || 1);
  return Coordinate.distance(way, line.scale(clamp(part, 0, 1)));
}

function isSameProgram(first: RenderedConnection, second: RenderedConnection): boolean {
  return first.sourceBlock_.getRootBlock() === second.sourceBlock_.getRootBlock();
}
