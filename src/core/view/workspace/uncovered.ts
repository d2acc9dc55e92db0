import { Coordinate } from "../../base/coordinate";
import type { Size } from "../../base/size";
import type { WorkspaceSvg } from "./workspace_svg";

/** Pixels of a stack's first block, or of a note's bar, that a finger needs to pick it up. */
const GRIP = 20;
const GAP = 8;

/** The place to the left of what the page lays over a thing, or the given one. */
export type Uncover = (place: Coordinate, size: Size) => Coordinate;

/** What lies on the canvas. The farthest right comes first: what leaves one to its left may come to lie under the next. */
export function findCovers(workspace: WorkspaceSvg): DOMRect[] {
  return workspace.covers.map((cover) => cover.getBoundingClientRect()).sort((a, b) => b.left - a.left);
}

export function uncoverFrom(covers: readonly DOMRect[], workspace: WorkspaceSvg): Uncover {
  if (!covers.length) return (place) => place;
  const { scale } = workspace;
  const origin = workspace.getOriginOffsetInPixels();
  return (start, { width, height }) =>
    covers.reduce((place, cover) => {
      const left = origin.x + place.x * scale;
      const top = origin.y + place.y * scale;
      const box = new DOMRect(left, top, width * scale, height * scale);
      if (!isOutOfReach(box, cover)) return place;
      return new Coordinate(place.x + (cover.left - GAP - box.right) / scale, place.y);
    }, start);
}

function isOutOfReach(place: DOMRect, cover: DOMRect): boolean {
  // On phones the screen ends too soon behind the buttons.
  const right = Math.min(place.right, window.innerWidth);
  const bottom = Math.min(place.bottom, window.innerHeight);
  return (
    place.left > cover.left - GRIP &&
    right < cover.right + GRIP &&
    place.top > cover.top - GRIP &&
    bottom < cover.bottom + GRIP
  );
}
