import { Coordinate } from "../core/base/coordinate";
import type { Corners } from "../core/base/rect";
import { findOpenNotes } from "../core/view/workspace/keep_in_view";
import { keepReachable, type WayBack } from "../core/view/workspace/reachable";
import type { WorkspaceSvg } from "../core/view/workspace/workspace_svg";

const BUTTONS = "#savefileMobile, #floatingLoadBtn, #floatingReleaseBtn";
/** Pixels of a stack's first block, or of a note's bar, that a finger needs to pick it up. */
const GRIP = 20;
const GAP = 8;

/** Moves stacks and notes out from under the floating buttons, to their left. */
export function keepUncovered(workspace: WorkspaceSvg): void {
  const buttons = [...document.querySelectorAll(BUTTONS)];
  keepReachable(workspace, [document.body, ...buttons], () => findCovered(workspace, buttons));
}

function findCovered(workspace: WorkspaceSvg, buttons: Element[]): WayBack[] {
  const covers = buttons.map((button) => button.getBoundingClientRect());
  const stacks = workspace
    .getTopBlocks()
    .map((item) => ({ item, place: item.svgPath_.getBoundingClientRect() }));
  const notes = findOpenNotes(workspace).map((item) => ({
    item,
    place: onScreen(workspace, item.getGrip()),
  }));
  const things = [...stacks, ...notes];
  return things.flatMap(({ item, place }) => {
    const cover = covers.find((rect) => isOutOfReach(place, rect));
    if (!cover) return [];
    const { x } = place;
    const others = things.filter((other) => other.item !== item).map((other) => other.place);
    place.x = findPlaceBeside(cover, place, others);
    return { item, dx: (place.x - x) / workspace.scale, dy: 0 };
  });
}

/** Not where another one lies that left the button before: nobody would see that there are two. */
function findPlaceBeside(cover: DOMRect, { y, width }: DOMRect, others: DOMRect[]): number {
  const first = cover.left - GAP - width;
  // The second time between those that lie there.
  for (const start of [first, first - GRIP]) {
    for (let x = start; x > 0; x -= width + GAP) {
      if (!others.some((other) => Math.abs(x - other.x) < GRIP && Math.abs(y - other.y) < GRIP)) return x;
    }
  }
  return first;
}

function onScreen(workspace: WorkspaceSvg, { topLeft, bottomRight }: Corners): DOMRect {
  const { scale } = workspace;
  const { x, y } = workspace.getOriginOffsetInPixels();
  const { x: width, y: height } = Coordinate.difference(bottomRight, topLeft);
  return new DOMRect(x + topLeft.x * scale, y + topLeft.y * scale, width * scale, height * scale);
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
