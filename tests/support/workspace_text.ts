import { Workspace } from "../../src/core/model/workspace";
import { flush, listen, load } from "../model/program";

export { textOf } from "../model/program";

/** A workspace without a drawing that holds the given blocks, variables and comments. */
export function workspaceFrom(project: string): Workspace {
  const workspace = new Workspace();
  load(workspace, project);
  return workspace;
}

/** The events that an action causes, one line of JSON for each. */
export async function eventsOf(workspace: Workspace, action: () => void): Promise<string[]> {
  await flush();
  const events = listen(workspace);
  action();
  await flush();
  return events.map((event) => JSON.stringify(event.toJson()));
}
