import { onceForAll } from "../core/base/once_for_all";
import * as Events from "../core/model/events";
import type { WorkspaceSvg } from "../core/view/workspace_svg";

const BUTTONS = "#savefileMobile, #floatingLoadBtn, #floatingReleaseBtn";
/** Pixels of a stack's first block that a finger needs to pick it up. */
const GRIP = 20;
const GAP = 8;

/**
 * Moves stacks out from under the floating buttons: nobody could see or reach them there, and they would still drive
 * the robot.
 */
export function keepStacksUncovered(workspace: WorkspaceSvg): void {
  const buttons = [...document.querySelectorAll(BUTTONS)];
  const check = onceForAll(() => {
    if (!workspace.isDragging()) uncoverStacks(workspace, buttons);
  });
  workspace.addChangeListener(check);
  // Buttons appear and grow, and a tablet that is turned brings them to other places.
  const observer = new ResizeObserver(check);
  for (const element of [document.body, ...buttons]) observer.observe(element);
}

function uncoverStacks(workspace: WorkspaceSvg, buttons: Element[]): void {
  const covers = buttons.map((button) => button.getBoundingClientRect());
  const stacks = workspace.getTopBlocks().map((block) => {
    const place = block.svgPath_.getBoundingClientRect();
    return { block, place, cover: covers.find((cover) => isOutOfReach(place, cover)) };
  });
  // Undo would otherwise stop at these moves for ever, as each undone one is made again.
  Events.withoutUndo(() => {
    for (const { block, place, cover } of stacks) {
      if (cover) block.moveBy((cover.left - GAP - place.right) / workspace.scale, 0);
    }
  });
}

function isOutOfReach(place: DOMRect, cover: DOMRect): boolean {
  return (
    place.left > cover.left - GRIP &&
    place.right < cover.right + GRIP &&
    place.top > cover.top - GRIP &&
    place.bottom < cover.bottom + GRIP
  );
}
