/*
 * Records on the workspace where the drawing, the trash can and the palette lie in the browser
 * window, and tests pointer positions against these records. The tests measure nothing anew, so
 * both recording functions have to run before them, and again once something has moved.
 * `isWhereRecorded` compares the drawing alone.
 */
import { DELETE_AREA_NONE, DELETE_AREA_TOOLBOX, DELETE_AREA_TRASH, type DeleteArea } from "../base/constants";
import { Coordinate } from "../base/coordinate";
import { Rect } from "../base/rect";
import type { ClientPosition } from "../base/touch";
import type { WorkspaceSvg } from "./workspace_svg";

export function recordBlocksArea(workspace: WorkspaceSvg): void {
  workspace.blocksArea_ = measureDrawing(workspace);
}

function measureDrawing(workspace: WorkspaceSvg): Rect | null {
  const box = workspace.getParentSvg()?.getBoundingClientRect();
  return box ? new Rect(box.left, box.top, box.width, box.height) : null;
}

/** Whether the drawing still lies on the screen where it was when its areas were recorded. */
export function isWhereRecorded(workspace: WorkspaceSvg): boolean {
  return Rect.equals(measureDrawing(workspace), workspace.blocksArea_);
}

export function recordDeleteAreas(workspace: WorkspaceSvg): void {
  // The toolbox counts only when the workspace has no flyout of its own.
  const palette = workspace.flyout_ ?? workspace.toolbox_;
  workspace.deleteAreaTrash_ = workspace.trashcan?.getClientRect() ?? null;
  workspace.deleteAreaToolbox_ = palette?.getClientRect() ?? null;
}

export function isDeleteArea(workspace: WorkspaceSvg, event: ClientPosition): DeleteArea {
  const point = new Coordinate(event.clientX, event.clientY);
  // Where the two areas overlap, the trash can wins.
  if (workspace.deleteAreaTrash_?.contains(point)) return DELETE_AREA_TRASH;
  if (workspace.deleteAreaToolbox_?.contains(point)) return DELETE_AREA_TOOLBOX;
  return DELETE_AREA_NONE;
}

export function isInsideBlocksArea(workspace: WorkspaceSvg, event: ClientPosition): boolean {
  // A delete area counts as inside even where it reaches beyond the drawing.
  if (isDeleteArea(workspace, event) !== DELETE_AREA_NONE) return true;
  return workspace.blocksArea_?.contains(new Coordinate(event.clientX, event.clientY)) ?? false;
}
