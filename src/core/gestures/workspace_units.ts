import { Coordinate } from "../base/coordinate";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";

/** How far a pointer's travel moves something on the workspace. */
export function pixelsToWorkspaceUnits(pixels: Coordinate, workspace: WorkspaceSvg): Coordinate {
  // A mutator's own scale stays 1: it is shown at the zoom of the workspace it belongs to.
  const parentScale = workspace.isMutator ? (workspace.options.parentWorkspace?.scale ?? 1) : 1;
  const scale = workspace.scale * parentScale;
  return new Coordinate(pixels.x / scale, pixels.y / scale);
}
