import { DELETE_AREA_TRASH, type DeleteArea } from "../base/constants";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";

// How the workspace shows, whatever is dragged, that a drop would delete it.

/** Milliseconds between a drop on the trash can and the closing of its lid. */
const TRASH_CLOSE_DELAY = 100;

/** The class of the toolbox during the drag, which chooses the pointer there. */
export function toolboxStyle(dragged: { isDeletable(): boolean }): string {
  return dragged.isDeletable() ? "tessaryToolboxDelete" : "tessaryToolboxGrab";
}

/** Opens the trash can for what a drop into it would delete. */
export function showOnTrashcan(
  { trashcan }: WorkspaceSvg,
  wouldDelete: boolean,
  deleteArea: DeleteArea,
): void {
  if (!wouldDelete) trashcan?.setOpen_(false);
  else if (deleteArea === DELETE_AREA_TRASH) trashcan?.setOpen_(true);
}

/** After the drop; when something was deleted, the lid stays open for a moment. */
export function closeTrashcan({ trashcan }: WorkspaceSvg, hasDeleted: boolean): void {
  if (!hasDeleted) trashcan?.close();
  else if (trashcan) setTimeout(() => trashcan.close(), TRASH_CLOSE_DELAY);
}
