import * as Events from "../core/model/events";
import * as Xml from "../core/model/xml";
import { uncoverAll } from "../core/view/places/free_place";
import type { WorkspaceSvg } from "../core/view/workspace/workspace_svg";
import { inputText } from "./elements";
import { type Project, refuseLoss, replaceProject, setProjectName } from "./project";
import { state } from "./state";
import { isChanged, isCopyNewer, presentProgram, readCopy, settle } from "./store_project";
import { showToast } from "./toasts";
import { takeUpChanges } from "./visit";

const MISSING_TOAST_MS = 8000;
/** Milliseconds: the window that is left for this one stores its last changes at the same time. */
const AFTER_RETURN = 500;

/** The one of the site around the editor, else the one that was last worked on at this tablet. */
export function openLastProject(workspace: WorkspaceSvg): void {
  const siteProject = inputText("code_xml");
  if (isEmpty(siteProject)) openCopy(workspace);
  else openSiteProject(workspace, siteProject);
}

function openCopy(workspace: WorkspaceSvg): void {
  const { text, name } = readCopy();
  if (text && name) setProjectName(name);
  settle(isEmpty(text) || openText(text, workspace));
  uncoverOpenedRows(workspace);
  document.addEventListener("visibilitychange", () => {
    if (!document.hidden) setTimeout(() => openNewerCopy(workspace), AFTER_RETURN);
  });
}

/** What another window has stored since this one was left: the next change here would be stored over it. */
function openNewerCopy(workspace: WorkspaceSvg): void {
  if (state.isReadonly || workspace.isDragging() || !isCopyNewer() || isChanged()) return;
  const copy = readCopy();
  // Where all was deleted there, the program that is seen here counts, and is stored again.
  if (!/<(block|comment)/.test(copy.text)) {
    settle(true);
    return;
  }
  const isOpen = replaceBy(copy, workspace);
  // An undo is then a change, and stored.
  settle(isOpen);
  if (isOpen) showToast("info", "Tu último programa", "Lo hiciste en otra ventana.");
}

function openSiteProject(workspace: WorkspaceSvg, text: string): void {
  const isWhole = openText(text, workspace);
  settle(isWhole);
  if (!isWhole) state.sitePart = presentProgram();
  const changes = takeUpChanges(presentProgram());
  uncoverOpenedRows(workspace);
  if (!changes || state.isReadonly) return;
  if (!replaceBy(changes, workspace)) settle(false);
  // Where only places differ, the first undo would seem to do nothing.
  if (!isChanged()) workspace.clearUndo();
}

/** They may have been stored under each other: in a small view full of rows, or before a drop had come to rest. */
function uncoverOpenedRows(workspace: WorkspaceSvg): void {
  Events.withoutUndo(() => uncoverAll(workspace));
}

/** In one step to undo. False when it can't be built: then all stays as it was. */
function replaceBy({ text, name }: Project, workspace: WorkspaceSvg): boolean {
  try {
    replaceProject(workspace, Xml.textToDom(text));
    setProjectName(name);
    return true;
  } catch (failure) {
    console.warn(failure);
    return false;
  }
}

/** False when something is missing that may come back with the next version of the page. */
function openText(text: string, workspace: WorkspaceSvg): boolean {
  let xml: Element | null = null;
  try {
    xml = Xml.textToDom(text);
    Xml.domToWorkspace(xml, workspace);
    refuseLoss(xml, workspace);
    return true;
  } catch (failure) {
    console.warn("Could not load saved XML:", failure);
    if (xml) openReadableParts(xml, workspace);
    showToast(
      "warning",
      "Faltan bloques",
      "No se pudo abrir todo tu programa. Avisa a tu profe antes de cambiar algo.",
      MISSING_TOAST_MS,
    );
    // A copy that is no project at all is no loss.
    return !xml && text === readCopy().text;
  } finally {
    // The first undo would otherwise take the whole project away.
    workspace.clearUndo();
  }
}

/** One by one: a row that can't be built would otherwise take along those that follow it. */
function openReadableParts(xml: Element, workspace: WorkspaceSvg): void {
  workspace.clear();
  for (const part of [...xml.children]) {
    xml.replaceChildren(part);
    try {
      Xml.domToWorkspace(xml, workspace);
    } catch {
      // The project as a whole has already failed, and the user is told so.
    }
  }
}

function isEmpty(project: string): boolean {
  return ["", "<xml></xml>"].includes(project.trim());
}
