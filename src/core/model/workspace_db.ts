import type { Workspace } from "./workspace";

/** Every workspace that is not disposed, by its id. Apart from the class, so that events can find theirs. */
export const workspaces = new Map<string, Workspace>();

export function getWorkspaceById(id: string | null | undefined): Workspace | null {
  return workspaces.get(id ?? "") ?? null;
}
