import { finishEditing, type Project, projectName, workspaceToXmlString } from "./project";
import { state } from "./state";
import { showToast } from "./toasts";
import { addSiteProgram, keepForReload, markPlace } from "./visit";

const XML_KEY = "rovanelapp.last_xml";
const NAME_KEY = "rovanelapp.last_name";
const AUTOSAVE_MS = 5000;
const LOSS_TOAST_MS = 8000;

/** When this window last opened or stored a project: what it showed, whether that was all, and the tablet's copy. */
let settled = { program: "", isWhole: false, copy: "" };
let isLossTold = false;

export function startAutosave(): void {
  setInterval(autosave, AUTOSAVE_MS);
  // Web views skip one or the other, and an app that is swiped away gives only the last notice.
  addEventListener("beforeunload", saveBeforeLeaving);
  addEventListener("pagehide", saveBeforeLeaving);
  document.addEventListener("visibilitychange", () => {
    if (document.hidden) saveBeforeLeaving();
  });
}

function saveBeforeLeaving(): void {
  try {
    if (state.workspace) finishEditing(state.workspace);
  } finally {
    autosave();
  }
}

function autosave(): void {
  if (!state.isReadonly) markPlace();
  if (!mayStore()) return;
  const project = { text: workspaceToXmlString(), name: projectName() };
  keepForReload(project);
  const copy = readCopy();
  if (project.text === copy.text && project.name === copy.name) return;
  if (!store(project) && state.workspace?.getTopBlocks().length) tellThatNothingIsStored();
}

/** For the green button, which also gives the project to the site around the editor. */
export function storeSavedProject(project: Project): void {
  addSiteProgram(programIn(project.text));
  // Whoever presses it means this program, whatever another window has stored since.
  settled.copy = readCopy().text;
  if (!mayStore()) return;
  keepForReload(project);
  store(project);
}

/**
 * The tablet's copy may be the only one of somebody's work. It is left alone
 * - until the editor has opened a project, and while a block is in the hand,
 * - by a page that only shows a program,
 * - while this window lacks blocks that could not be opened, or what another window has stored since, until somebody
 *   changes the program here.
 */
function mayStore(): boolean {
  if (!state.workspace || state.workspace.isDragging() || state.isReadonly) return false;
  return (settled.isWhole && !isCopyNewer()) || isChanged();
}

/** Whether another window has stored a project since. */
export function isCopyNewer(): boolean {
  return !["", settled.copy].includes(readCopy().text);
}

/** Whether somebody has changed the program since. */
export function isChanged(): boolean {
  return presentProgram() !== settled.program;
}

export function presentProgram(): string {
  return programIn(workspaceToXmlString());
}

/** Without the places of its rows, which the view moves too, and without ids, which some texts leave to the editor. */
function programIn(text: string): string {
  return text.replace(/ (id|x|y)="[^"]*"/g, "");
}

/** @param isWhole Whether the editor shows all that it was to open. */
export function settle(isWhole = settled.isWhole): void {
  settled = { program: presentProgram(), isWhole, copy: readCopy().text };
}

export function readCopy(): Project {
  try {
    return { text: localStorage.getItem(XML_KEY) ?? "", name: localStorage.getItem(NAME_KEY) ?? "" };
  } catch {
    return { text: "", name: "" };
  }
}

/** False on a tablet without room or right to store anything. */
function store(project: Project): boolean {
  try {
    localStorage.setItem(XML_KEY, project.text);
    localStorage.setItem(NAME_KEY, project.name);
  } catch {
    return false;
  }
  settle(true);
  return true;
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
