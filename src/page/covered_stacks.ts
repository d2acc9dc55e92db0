import { keepReachable, type WayBack } from "../core/view/reachable";
import type { WorkspaceSvg } from "../core/view/workspace_svg";

const BUTTONS = "#savefileMobile, #floatingLoadBtn, #floatingReleaseBtn";
/** Pixels of a stack's first block that a finger needs to pick it up. */
const GRIP = 20;
const GAP = 8;

/** Moves stacks out from under the floating buttons, to their left. */
export function keepStacksUncovered(workspace: WorkspaceSvg): void {
  const buttons = [...document.querySelectorAll(BUTTONS)];
  keepReachable(workspace, [document.body, ...buttons], () => findCovered(workspace, buttons));
}

function findCovered(workspace: WorkspaceSvg, buttons: Element[]): WayBack[] {
  const covers = buttons.map((button) => button.getBoundingClientRect());
  return workspace.getTopBlocks().flatMap((block) => {
    const place = block.svgPath_.getBoundingClientRect();
    const cover = covers.find((rect) => isOutOfReach(place, rect));
    return cover ? { item: block, dx: (cover.left - GAP - place.right) / workspace.scale, dy: 0 } : [];
  });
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
