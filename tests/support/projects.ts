import type { Block } from "../../src/core/model/block";
import * as Events from "../../src/core/model/events";
import { Workspace } from "../../src/core/model/workspace";
import * as Xml from "../../src/core/model/xml";

/** Reads blocks, variables and comments into a workspace. Returns the ids of the new top blocks. */
export function load(workspace: Workspace, ...parts: string[]): string[] {
  return Xml.domToWorkspace(Xml.textToDom(`<xml>${parts.join("")}</xml>`), workspace);
}

/** A workspace without a drawing that holds this project. */
export function workspaceFrom(project: string): Workspace {
  const workspace = new Workspace();
  load(workspace, project);
  return workspace;
}

/** The project's text, without its root. */
export function textOf(workspace: Workspace): string {
  return withoutRoot(Xml.workspaceToDom(workspace));
}

/** The same text as the writer would give it. */
export function normalised(project: string): string {
  return withoutRoot(Xml.textToDom(`<xml>${project}</xml>`));
}

function withoutRoot(xml: Element): string {
  return [...xml.children].map((child) => Xml.domToText(child)).join("");
}

/** A drawn workspace gives drawn blocks. */
export function find<B extends Block>(workspace: { getBlockById(id: string): B | null }, id: string): B {
  const block = workspace.getBlockById(id);
  if (!block) throw new Error(`No block ${id}`);
  return block;
}

/** Waits until the listeners have had every event fired so far. */
export function flush(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, 0));
}

/** Lets everything run that was set to happen at once, and in a second round what that has set. */
export async function settle(milliseconds = 20): Promise<void> {
  for (let round = 0; round < 2; round++) {
    await new Promise((resolve) => setTimeout(resolve, milliseconds / 2));
  }
}

/** Everything that the workspace's listeners get from now on. */
export function listen(workspace: Workspace): Events.Abstract[] {
  const events: Events.Abstract[] = [];
  workspace.addChangeListener((event) => events.push(event));
  return events;
}

/** Nothing that a failed action may leave behind. */
export function isQuiet(): boolean {
  return Events.getGroup() === "" && Events.isEnabled() && Events.recordUndo;
}
