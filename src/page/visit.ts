// In a site with accounts a reload shows what the site sends. What a pupil has changed since comes back on top of it while
// the visit goes on, but not to the next pupil, who may begin with the same project.
import { ignoringFailure } from "../core/base/waiting";
import type { Project } from "./project";

/** Names the changes in the window's storage, and in the state that the history keeps for the page's place. */
const CHANGES = "rovanelapp.changes";
/** In the window's storage while the editor is open: how long the history is. It stays there where a page ends unheard. */
const OPEN = "rovanelapp.open";
/** Letters, of up to two bytes each. Where the state takes more than 64 KB, Chrome restores neither it nor the mark. */
const MOST_IN_HISTORY = 30_000;

/** Digests of what a reload may bring from the site: what it sent first, and what the green button gave it since. */
let sitePrograms: number[] = [];
/** What was made of them, with these digests, as it is stored. */
let changes = "null";
/** Browsers hide a page after they have left it. It is stored once more then, but no longer open. */
let isLeft = false;

export function watchVisit(): void {
  addEventListener("pagehide", () => {
    isLeft = true;
    ignoringFailure(() => sessionStorage.removeItem(OPEN));
  });
  // The page may come back as it was left.
  addEventListener("pageshow", () => {
    isLeft = false;
    if (sitePrograms.length) noteOpen();
  });
}

export function addSiteProgram(program: string): void {
  sitePrograms.push(digestOf(program));
}

export function keepForReload(project: Project): void {
  if (!sitePrograms.length) return;
  changes = JSON.stringify({ ...project, sitePrograms });
  keepChanges();
}

/** What the same visit has made of the site's program, which has just been opened. Null where the site sent another one. */
export function takeUpChanges(siteProgram: string): Project | null {
  const program = digestOf(siteProgram);
  sitePrograms = [program];
  try {
    if (goesOn()) changes = storedInWindow(windowKey()) ?? history.state?.[CHANGES] ?? changes;
    // Or those of a former pupil would still be there at the next reload.
    keepChanges();
    const kept = JSON.parse(changes);
    if (!kept?.sitePrograms.includes(program)) return null;
    sitePrograms = kept.sitePrograms;
    return kept;
  } catch {
    return null;
  }
}

/**
 * Whether this page continues a visit: by a reload, on the way back, or in a closed tab that opens again. The browser
 * doesn't call it new then, and one of three signs is enough, since each may get lost:
 * - the mark of its place in the history, which some sites take away,
 * - the state of that place, which some sites replace by their own,
 * - the note that the editor is open, which stays after a crash. There Chrome loses the other two.
 * Without any it counts as the next pupil's reload, whose first try found no network.
 *
 * Safari also calls a page new that it had thrown away for want of memory. That one needs both state and note. The next
 * pupil's seldom has them: it made the history longer, or replaced the old page there, mostly with its state.
 */
function goesOn(): boolean {
  const hasMark = history.scrollRestoration === "manual";
  const hasState = Boolean(history.state?.[CHANGES]);
  const wasNeverLeft = storedInWindow(OPEN) === String(history.length);
  return isCalledNew() ? hasState && wasNeverLeft && !isChrome() : hasMark || hasState || wasNeverLeft;
}

function isCalledNew(): boolean {
  const [visit] = performance.getEntriesByType("navigation") as PerformanceNavigationTiming[];
  // Safari 15.0 has only the second one, which is wrong for some pages in Chrome and Firefox.
  return visit
    ? visit.type === "navigate"
    : performance.navigation.type === PerformanceNavigation.TYPE_NAVIGATE;
}

/** What it calls new is new, also where state and note are there: a link to the same address leaves both. */
function isChrome(): boolean {
  return "wasDiscarded" in document;
}

/** In both places: Android forgets what a window has stored when it ends the browser. */
function keepChanges(): void {
  // First the old ones go: where there is no room for the new ones, those in the history count.
  ignoringFailure(() => sessionStorage.removeItem(windowKey()));
  ignoringFailure(() => sessionStorage.setItem(windowKey(), changes));
  markPlace();
}

/**
 * Again and again, also while nothing is stored: a link to "#" in the page around the editor makes the history longer, and
 * leads to a place without a mark.
 */
export function markPlace(): void {
  if (!sitePrograms.length) return;
  if (!isLeft) noteOpen();
  // A mark beside the state: many sites write their own with each page that opens.
  history.scrollRestoration = "manual";
  const fitting = changes.length < MOST_IN_HISTORY ? changes : "null";
  if (history.state?.[CHANGES] === fitting) return;
  ignoringFailure(() => history.replaceState({ ...history.state, [CHANGES]: fitting }, ""));
}

/** Null also where the page may not store anything: its changes are in the history then. */
function storedInWindow(key: string): string | null {
  try {
    return sessionStorage.getItem(key);
  } catch {
    return null;
  }
}

function noteOpen(): void {
  ignoringFailure(() => sessionStorage.setItem(OPEN, String(history.length)));
}

/** Instead of the program: each press of the green button adds one. */
function digestOf(program: string): number {
  let digest = 0;
  for (const letter of program) digest = (Math.imul(digest, 31) + (letter.codePointAt(0) ?? 0)) | 0;
  return digest;
}

/** For this page: the site may have one for each of a pupil's projects. */
function windowKey(): string {
  return `${CHANGES} ${location.pathname}${location.search}`;
}
