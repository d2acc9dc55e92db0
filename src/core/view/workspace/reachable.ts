import { onceForAll } from "../../base/once_for_all";
import * as Events from "../../model/events";
import type { WorkspaceSvg } from "./workspace_svg";

/** Workspace units; a shorter way is a rounding error, and moving by it would never end. */
const SHORTEST_MOVE = 0.01;

/** A stack or a block's note, and its way back to where a hand can reach it, in workspace units. */
export interface WayBack {
  item: { moveBy(dx: number, dy: number): void };
  dx: number;
  dy: number;
}

/**
 * Moves things back that nobody could see or take hold of any more: a lost stack would still drive the robot.
 * @param findLost Measures all of them before the first one moves.
 */
export function keepReachable(workspace: WorkspaceSvg, findLost: () => readonly WayBack[]): void {
  const check = onceForAll(() => {
    if (workspace.rendered && !workspace.isDragging()) bringBack(findLost());
  });
  workspace.addChangeListener(check);
  // A tablet that is turned leaves things out of reach too.
  new ResizeObserver(check).observe(workspace.getParentSvg());
}

function bringBack(ways: readonly WayBack[]): void {
  // Undo would otherwise stop at these moves for ever, as each undone one is made again.
  Events.withoutUndo(() => {
    for (const { item, dx, dy } of ways) {
      if (Math.abs(dx) >= SHORTEST_MOVE || Math.abs(dy) >= SHORTEST_MOVE) item.moveBy(dx, dy);
    }
  });
}
