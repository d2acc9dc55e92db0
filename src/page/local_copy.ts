import * as Xml from "../core/model/xml";
import type { WorkspaceSvg } from "../core/view/workspace/workspace_svg";
import { inputText } from "./elements";
import { finishEditing, projectName, replaceProject, setProjectName, workspaceToXmlString } from "./project";
import { giveBack, keepChanges, reopenChanges } from "./reload";
import { state } from "./state";
import { showToast } from "./toasts";

const XML_KEY = "rovanelapp.last_xml";
const NAME_KEY = "rovanelapp.last_name";
const AUTOSAVE_MS = 5000;
const LOSS_TOAST_MS = 8000;
/** Milliseconds: the window that is left for this one stores its last changes at the same time. */
const AFTER_RETURN = 500;

/** What this window stored last, by its key. */
const stored = new Map<string, string>();
/** Whether the editor lacks blocks of the project that it was started with. */
let isProjectIncomplete = false;
let isFromHost = false;
let isLossTold = false;

export function startAutosave(): void {
  setInterval(autosave, AUTOSAVE_MS);
  // Web views skip one or the other, and an app that is swiped away gives only the last notice.
  addEventListener("beforeunload", saveBeforeLeaving);
  addEventListener("pagehide", saveBeforeLeaving);
  document.addEventListener("visibilitychange", () => {
    if (document.hidden) saveBeforeLeaving();
    else setTimeout(openNewerProject, AFTER_RETURN);
  });
}

/** What another window has stored since this one was left: the next change here would be stored over it. */
function openNewerProject(): void {
  const { workspace } = state;
  const newer = read(XML_KEY);
  const last = stored.get(XML_KEY);
  if (!workspace || isFromHost || !mayStore() || newer === last || !newer.includes("<block")) return;
  if (workspace.isDragging() || workspaceToXmlString() !== last) return;
  try {
    replaceProject(workspace, Xml.textToDom(newer));
    setProjectName(read(NAME_KEY));
    // An undo is then a change, and stored.
    stored.set(XML_KEY, newer);
    showToast("info", "Tu último programa", "Lo hiciste en otra ventana.");
  } catch (failure) {
    console.warn(failure);
  }
}

function autosave(): void {
  const { workspace } = state;
  if (!workspace || workspace.isDragging() || !mayStore()) return;
  const text = workspaceToXmlString();
  const name = projectName();
  const isStored = text === stored.get(XML_KEY) && name === stored.get(NAME_KEY);
  // Another window of the page may have stored newer work since.
  if (isStored && read(XML_KEY)) return;
  keepChanges(text);
  if (write(XML_KEY, text)) write(NAME_KEY, name);
  else if (workspace.getTopBlocks().length) tellThatNothingIsStored();
}

function saveBeforeLeaving(): void {
  try {
    if (state.workspace) finishEditing(state.workspace);
  } finally {
    autosave();
  }
}

export function keepLocalCopy(text: string, name: string): void {
  if (!mayStore()) return;
  giveBack(text);
  write(XML_KEY, text);
  write(NAME_KEY, name);
}

function mayStore(): boolean {
  return !state.isReadonly && !isProjectIncomplete;
}

/** False on a tablet without room or right to store anything. */
function write(key: string, text: string): boolean {
  try {
    localStorage.setItem(key, text);
    stored.set(key, text);
    return true;
  } catch {
    return false;
  }
}

/** Once is enough, but not while nobody looks. */
function tellThatNothingIsStored(): void {
  if (isLossTold || document.hidden) return;
  isLossTold = true;
  showToast(
    "warning",
    "No cierres esta página",
    "Este tablet no puede guardar tu programa. Cárgalo al robot: él lo recuerda.",
    LOSS_TOAST_MS,
  );
}

function read(key: string): string {
  try {
    return localStorage.getItem(key) ?? "";
  } catch {
    return "";
  }
}

/** Opens the host page's project, else the one that was last worked on. */
export function restoreProject(workspace: WorkspaceSvg): void {
  const hostProject = inputText("code_xml");
  isFromHost = !isEmpty(hostProject);
  const text = isFromHost ? hostProject : readStoredProject();
  if (isEmpty(text)) return;
  let xml: Element | null = null;
  try {
    xml = Xml.textToDom(text);
    Xml.domToWorkspace(xml, workspace);
  } catch (failure) {
    console.warn("Could not load saved XML:", failure);
    if (xml) openReadableParts(xml, workspace);
    showToast(
      "warning",
      "Faltan bloques",
      "No se pudo abrir todo tu programa. Avisa a tu profe antes de cambiar algo.",
      LOSS_TOAST_MS,
    );
    // Stored text that is no project at all is no loss.
    if (isFromHost || xml) keepStoredProject(workspace);
  } finally {
    // The first undo would otherwise take the whole project away.
    workspace.clearUndo();
  }
  if (isFromHost && !state.isReadonly) reopenChanges(workspace, hostProject);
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

function readStoredProject(): string {
  const text = read(XML_KEY);
  const name = read(NAME_KEY);
  if (text && name) setProjectName(name);
  return text;
}

function isEmpty(project: string): boolean {
  return ["", "<xml></xml>"].includes(project.trim());
}

/** Until the user's first change: what could not be shown now may come back with the next version of the page. */
function keepStoredProject(workspace: WorkspaceSvg): void {
  isProjectIncomplete = true;
  const listener = workspace.addChangeListener((event) => {
    if (!event.recordUndo) return;
    isProjectIncomplete = false;
    workspace.removeChangeListener(listener);
  });
}
