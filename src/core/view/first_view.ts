import * as Events from "../model/events";
import type { WorkspaceSvg } from "./workspace_svg";

/**
 * Fits an editor to the first size that it gets, which may be long after it was filled: its tab was still closed.
 * @param widthBefore The workspace's width by which the places of its content were mirrored.
 */
export function showFirst(workspace: WorkspaceSvg, widthBefore: number): void {
  if (workspace.RTL) shiftContent(workspace, workspace.getWidth() - widthBefore);
  workspace.resize();
  workspace.getFlyout()?.scrollToStart();
}

/** No edit: from the edge where reading begins, everything stays where it was. */
function shiftContent(workspace: WorkspaceSvg, dx: number): void {
  const comments = workspace.getTopComments();
  const places = comments.map((comment) => comment.getXY());
  Events.withoutEvents(() =>
    workspace.withoutResizes(() => {
      for (const block of workspace.getTopBlocks()) block.moveBy(dx, 0);
      comments.forEach((comment, index) => {
        comment.moveTo(places[index].x + dx, places[index].y);
      });
    }),
  );
}
