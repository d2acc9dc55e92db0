import { ignoringFailure } from "../core/base/waiting";
import { finishEditing, type Project, projectName, workspaceToXmlString } from "./project";
import { state } from "./state";
import { showToast } from "./toasts";

const XML_KEY = "rovanelapp.last_xml";
const NAME_KEY = "rovanelapp.last_name";
/** In this window, until the editor is left: a page that is thrown away can't take it back. */
const OPEN_KEY = "rovanelapp.open";
/** In the state of the editor's entry in the history. */
const VISIT_MARK = "rovanelapp.visited";
const AUTOSAVE_MS = 5000;
const LOSS_TOAST_MS = 8000;

/** When this window last opened or stored a project: what it showed, whether that was all, and the tablet's copy. */
let settled = { program: "", isWhole: false, copy: "" };
/** What a reload may bring from a site with accounts: what it sent first, and what the green button gave it since. */
let sitePrograms: string[] = [];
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
  if (sitePrograms.length) ignoringFailure(markVisit);
  if (!mayStore()) return;
  const project = { text: workspaceToXmlString(), name: projectName() };
  const copy = readCopy();
  if (project.text === copy.text && project.name === copy.name) return;
  if (!store(project) && state.workspace?.getTopBlocks().length) tellThatNothingIsStored();
}

/** For the green button, which also gives the project to the site around the editor. */
export function storeSavedProject(project: Project): void {
  sitePrograms.push(programIn(project.text));
  // Whoever presses it means this program, whatever another window has stored since.
  settled.copy = readCopy().text;
  if (mayStore()) store(project);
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
  return programIn(workspaceToXmlString()) !== settled.program;
}

/** Without the places of its rows, which the view moves too, and without ids, which some texts leave to the editor. */
function programIn(text: string): string {
  return text.replace(/ (id|x|y)="[^"]*"/g, "");
}

/** @param isWhole Whether the editor shows all that it was to open. */
export function settle(isWhole = settled.isWhole): void {
  settled = { program: programIn(workspaceToXmlString()), isWhole, copy: readCopy().text };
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
  keepForReload(project);
  try {
    localStorage.setItem(XML_KEY, project.text);
    localStorage.setItem(NAME_KEY, project.name);
  } catch {
    return false;
  }
  settle(true);
  return true;
}

/** In this window, for this page: the site may have one for each of a pupil's projects. */
function keepForReload(project: Project): void {
  if (!sitePrograms.length) return;
  ignoringFailure(() => sessionStorage.setItem(reloadKey(), JSON.stringify({ ...project, sitePrograms })));
}

/** What was made of the site's project, which has just been opened, before a reload. Null where it is another one. */
export function takeUpChanges(): Project | null {
  sitePrograms = [settled.program];
  try {
    // Perhaps by the next pupil, who may begin with the same project.
    if (isOpenedAnew()) sessionStorage.removeItem(reloadKey());
    ignoringFailure(beginVisit);
    const kept = JSON.parse(sessionStorage.getItem(reloadKey()) ?? "null");
    if (!kept?.sitePrograms.includes(settled.program)) return null;
    sitePrograms = kept.sitePrograms;
    return kept;
  } catch {
    return null;
  }
}

/**
 * All else goes on with a visit: a reload, the way back, and a page that the browser had thrown away for want of memory.
 * Safari calls that one new, too, but its place in the history is marked, and it was never left.
 */
function isOpenedAnew(): boolean {
  const wasThrownAway = history.state?.[VISIT_MARK] && sessionStorage.getItem(OPEN_KEY);
  // Its successor is missing in Safari 15.0.
  return performance.navigation.type === PerformanceNavigation.TYPE_NAVIGATE && !wasThrownAway;
}

function beginVisit(): void {
  sessionStorage.setItem(OPEN_KEY, "1");
  addEventListener("pagehide", ({ persisted }) => {
    // Else the page may come back as it is.
    if (!persisted) sessionStorage.removeItem(OPEN_KEY);
  });
}

/** Not only once: a link to "#" in the page around the editor leads to a place without the mark. */
function markVisit(): void {
  if (!history.state?.[VISIT_MARK]) history.replaceState({ ...history.state, [VISIT_MARK]: true }, "");
}

function reloadKey(): string {
  return `rovanelapp.changes ${location.pathname}${location.search}`;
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
