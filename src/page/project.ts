import * as Events from "../core/model/events";
import * as Xml from "../core/model/xml";
import { uncoverAll } from "../core/view/places/free_place";
import type { WorkspaceSvg } from "../core/view/workspace/workspace_svg";
import { hideChaff } from "../core/widgets/chaff";
import { find, inputText } from "./elements";
import { state } from "./state";

const DEFAULT_NAME = "Mi Robot Explorador";

export interface Project {
  text: string;
  name: string;
}

export function workspaceToXmlString(): string {
  return state.workspace ? Xml.domToText(Xml.workspaceToDom(state.workspace)) : "<xml></xml>";
}

/** As it stands in its field. */
export function projectName(): string {
  return inputText("projectName") || DEFAULT_NAME;
}

export function trimmedProjectName(): string {
  return projectName().trim() || DEFAULT_NAME;
}

export function setProjectName(name: string): void {
  const field = find<HTMLInputElement>("projectName");
  if (field) field.value = name;
}

/** A block in the hand lands where it is, and a number that is being typed counts. */
export function finishEditing(workspace: WorkspaceSvg): void {
  workspace.cancelCurrentGesture();
  hideChaff();
}

/** One step to undo. A project that can't be built leaves the program as it was. */
export function replaceProject(workspace: WorkspaceSvg, xml: Element): void {
  finishEditing(workspace);
  const before = workspaceToXmlString();
  Events.inNewGroup(() => {
    try {
      Xml.clearWorkspaceAndLoadFromXml(xml, workspace);
      refuseLoss(xml, workspace);
      uncoverAll(workspace);
    } catch (failure) {
      Xml.clearWorkspaceAndLoadFromXml(Xml.textToDom(before), workspace);
      throw failure;
    }
  });
}

/** For a project that was just built: blocks in a slot that this version lacks are left out without an error. */
export function refuseLoss(xml: Element, workspace: WorkspaceSvg): void {
  const blocks = workspace.getAllBlocks().filter((block) => !block.isShadow());
  if (blocks.length < xml.querySelectorAll("block").length) throw new Error("Some blocks have no slot.");
}
