// In a site with accounts a reload shows what the site sends. What a pupil has changed since comes back on top of it while
// the visit goes on, but not to the next pupil, who may begin with the same project.
import { ignoringFailure } from "../core/base/waiting";
import type { Project } from "./project";

/** In the history, in the state of the page's place. */
const CHANGES = "rovanelapp.changes";
/** In this window, until the editor is left: how long the history is. A page that is thrown away can't take it back. */
const OPEN = "rovanelapp.open";
/** Letters, of up to two bytes. Chrome restores a place without its state and its mark where these take more than 64 KB. */
const MOST_IN_HISTORY = 30_000;

/** What a reload may bring from the site: what it sent first, and what the green button gave it since. */
let sitePrograms: number[] = [];
/** What was made of them, and they, as text. */
let changes = "null";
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

/** What was made of the site's program, which has just been opened, before a reload. Null where it is another one. */
export function takeUpChanges(siteProgram: string): Project | null {
  const program = digestOf(siteProgram);
  sitePrograms = [program];
  try {
    if (goesOn()) changes = storedInWindow(windowKey()) ?? history.state?.[CHANGES] ?? changes;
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
 * Whether this page continues a visit: by a reload, on the way back, or in a closed tab that opens again. Its place in the
 * history is marked then. A reload without the mark follows upon the next pupil's first try, which found no network. But
 * - Chrome loses the mark when a page crashes. Then the editor was never left.
 * - Safari calls a page new that it had thrown away. Then the place has its state, and the editor was never left. A login page
 *   that was sent there in its stead, and leads on by location.replace, leaves the mark, but not the state.
 */
function goesOn(): boolean {
  const hasState = Boolean(history.state?.[CHANGES]);
  // Else the next pupil's pages have made the history longer.
  const wasNeverLeft = storedInWindow(OPEN) === String(history.length);
  if (isCalledNew()) return hasState && wasNeverLeft && !isChrome();
  return history.scrollRestoration === "manual" || hasState || wasNeverLeft;
}

function isCalledNew(): boolean {
  const [visit] = performance.getEntriesByType("navigation") as PerformanceNavigationTiming[];
  // Safari 15.0 has only the second one, which is wrong for some pages in Chrome and Firefox.
  return visit
    ? visit.type === "navigate"
    : performance.navigation.type === PerformanceNavigation.TYPE_NAVIGATE;
}

/** What it calls new is new, though a link to the same address leaves the mark there. */
function isChrome(): boolean {
  return "wasDiscarded" in document;
}

/** In both places: Android forgets what a window has stored when it ends the browser. */
function keepChanges(): void {
  // First the old ones go: where there is no room for the new ones, those in the history count.
  ignoringFailure(() => sessionStorage.removeItem(windowKey()));
  ignoringFailure(() => sessionStorage.setItem(windowKey(), changes));
  // Each time: a link to "#" in the page around the editor makes the history longer, and leads to a place without a mark.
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
