import {
  DELETE_AREA_NONE,
  DELETE_AREA_TOOLBOX,
  DELETE_AREA_TRASH,
  type DeleteArea,
} from "../../base/constants";
import { Coordinate } from "../../base/coordinate";
import { BIG_NUM, Rect } from "../../base/rect";
import type { ClientPosition } from "../../base/touch";
import { windowBox } from "../../base/utils";
import type { WorkspaceSvg } from "./workspace_svg";

export function recordBlocksArea(workspace: WorkspaceSvg): void {
  const area = measureDrawing(workspace);
  workspace.blocksArea_ = area;
  workspace.dropArea_ = area && extendBeyondWindow(area);
}

/**
 * A finger at the edge of the screen may be reported past it, and nothing there could take a block: where the drawing
 * reaches the window's edge, a drop beyond it belongs to the workspace.
 */
function extendBeyondWindow({ left, top, width, height }: Rect): Rect {
  const right = left + width < window.innerWidth ? left + width : BIG_NUM;
  const bottom = top + height < window.innerHeight ? top + height : BIG_NUM;
  const farLeft = left > 0 ? left : -BIG_NUM;
  const farTop = top > 0 ? top : -BIG_NUM;
  return new Rect(farLeft, farTop, right - farLeft, bottom - farTop);
}

function measureDrawing(workspace: WorkspaceSvg): Rect | null {
  const svg = workspace.getParentSvg();
  if (!svg) return null;
  const { left, top, width, height } = windowBox(svg);
  return new Rect(left, top, width, height);
}

/** Whether the drawing still lies on the screen where it was when its areas were recorded. */
export function isWhereRecorded(workspace: WorkspaceSvg): boolean {
  return Rect.equals(measureDrawing(workspace), workspace.blocksArea_);
}

export function recordDeleteAreas(workspace: WorkspaceSvg): void {
  const palette = workspace.flyout_ ?? workspace.toolbox_;
  workspace.deleteAreaTrash_ = workspace.trashcan?.getClientRect() ?? null;
  workspace.deleteAreaToolbox_ = palette?.getClientRect() ?? null;
}

export function isDeleteArea(workspace: WorkspaceSvg, event: ClientPosition): DeleteArea {
  const point = new Coordinate(event.clientX, event.clientY);
  if (workspace.deleteAreaTrash_?.contains(point)) return DELETE_AREA_TRASH;
  if (workspace.deleteAreaToolbox_?.contains(point)) return DELETE_AREA_TOOLBOX;
  return DELETE_AREA_NONE;
}

export function isInsideBlocksArea(workspace: WorkspaceSvg, event: ClientPosition): boolean {
  if (isDeleteArea(workspace, event) !== DELETE_AREA_NONE) return true;
  return workspace.dropArea_?.contains(new Coordinate(event.clientX, event.clientY)) ?? false;
}
