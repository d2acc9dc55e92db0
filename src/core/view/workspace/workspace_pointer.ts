import { Coordinate } from "../../base/coordinate";
import type { ClientPosition } from "../../base/touch";
import { mouseToSvg } from "../../base/utils";
import type { WorkspaceSvg } from "./workspace_svg";

export function pointerInSvg(workspace: WorkspaceSvg, event: ClientPosition): DOMPoint {
  return mouseToSvg(event, workspace.getParentSvg(), workspace.getInverseScreenCTM());
}

/** Remembers how far a point of something, in workspace units, lies from the pointer that takes hold of it. */
export function startDrag(workspace: WorkspaceSvg, event: ClientPosition, point: Coordinate): void {
  workspace.dragDeltaXY_ = Coordinate.difference(point, pointerInWorkspace(workspace, event));
}

/** Where that point is now. Holds as long as the workspace neither scrolls nor zooms. */
export function moveDrag(workspace: WorkspaceSvg, event: ClientPosition): Coordinate {
  return Coordinate.sum(workspace.dragDeltaXY_ ?? new Coordinate(), pointerInWorkspace(workspace, event));
}

function pointerInWorkspace(workspace: WorkspaceSvg, event: ClientPosition): Coordinate {
  const { x, y } = pointerInSvg(workspace, event);
  return new Coordinate(x / workspace.scale, y / workspace.scale);
}
