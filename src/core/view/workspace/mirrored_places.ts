import * as Events from "../../model/events";
import type { WorkspaceSvg } from "./workspace_svg";

/**
 * Changes how wide the workspace is: its view or its scale. Right to left, places count from the right edge, so the
 * content goes along with that. This is no edit, and undo finds each place again.
 * @param viewFollows Keeps on the screen where it is what a zoom with scrollbars has put there.
 */
export function changeWidth(workspace: WorkspaceSvg, change: () => void, viewFollows = false): void {
  if (!workspace.RTL) {
    change();
    return;
  }
  // What is dragged would stay behind.
  workspace.cancelCurrentGesture();
  workspace.withoutResizes(() => {
    const before = workspace.getWidth();
    change();
    const dx = workspace.getWidth() - before;
    if (!dx) return;
    shiftContent(workspace, dx);
    if (viewFollows) workspace.scrollX -= dx * workspace.scale;
  });
}

function shiftContent(workspace: WorkspaceSvg, dx: number): void {
  const comments = workspace.getTopComments();
  const places = comments.map((comment) => comment.getXY());
  Events.withoutEvents(() => {
    for (const block of workspace.getTopBlocks()) block.moveBy(dx, 0);
    comments.forEach((comment, index) => {
      comment.moveTo(places[index].x + dx, places[index].y);
    });
  });
}
