// In a site with accounts a reload shows what the site sends. What a pupil has changed since comes back on top of it while
// the visit goes on, but not to the next pupil, who may begin with the same project.
import { ignoringFailure } from "../core/base/waiting";
import type { Project } from "./project";

/** In the history, in the state of the page's place. */
const CHANGES = "rovanelapp.changes";
/** In this window, until the editor is left: a page that is thrown away can't take it back. */
const OPEN = "rovanelapp.open";

/** What a reload may bring from the site: what it sent first, and what the green button gave it since. */
let sitePrograms: string[] = [];
/** What was made of them, and they, as text. */
let changes = "null";

export function addSiteProgram(program: string): void {
  // From now on the site has a project, though it may have sent none.
  if (!sitePrograms.length) ignoringFailure(noteWhileOpen);
  sitePrograms.push(program);
}

export function keepForReload(project: Project): void {
  if (!sitePrograms.length) return;
  changes = JSON.stringify({ ...project, sitePrograms });
  keepChanges();
}

/** What was made of the site's program, which has just been opened, before a reload. Null where it is another one. */
export function takeUpChanges(siteProgram: string): Project | null {
  sitePrograms = [siteProgram];
  try {
    if (goesOn()) changes = sessionStorage.getItem(windowKey()) ?? history.state?.[CHANGES] ?? changes;
    keepChanges();
    ignoringFailure(noteWhileOpen);
    const kept = JSON.parse(changes);
    if (!kept?.sitePrograms.includes(siteProgram)) return null;
    sitePrograms = kept.sitePrograms;
    return kept;
  } catch {
    return null;
  }
}

/**
 * Whether this page continues a visit. One that the browser calls new doesn't; a reload, the way back and a closed tab that
 * opens again do. But
 * - Safari calls a page new, too, that it had thrown away. There the editor was never left, and the place in the history
 *   holds changes. A link to the same address leaves them there as well.
 * - A reload may follow upon the next pupil's first try, which found no network. Then the place has no mark. Chrome loses the
 *   mark with a page that crashed, but there the editor was never left.
 */
function goesOn(): boolean {
  const wasNeverLeft = sessionStorage.getItem(OPEN) !== null;
  return isCalledNew()
    ? wasNeverLeft && Boolean(history.state?.[CHANGES])
    : wasNeverLeft || history.scrollRestoration === "manual";
}

function isCalledNew(): boolean {
  const [visit] = performance.getEntriesByType("navigation") as PerformanceNavigationTiming[];
  // Safari 15.0 has only the second one, which is wrong for some pages in Chrome and Firefox.
  return visit
    ? visit.type === "navigate"
    : performance.navigation.type === PerformanceNavigation.TYPE_NAVIGATE;
}

function noteWhileOpen(): void {
  const note = () => sessionStorage.setItem(OPEN, "1");
  addEventListener("pagehide", () => sessionStorage.removeItem(OPEN));
  // Also when the page comes back as it was left.
  addEventListener("pageshow", note);
  note();
}

/** In both places: Android forgets what a window has stored when it ends the browser. */
function keepChanges(): void {
  // First the old ones go: where there is no room for the new ones, those in the history count.
  ignoringFailure(() => sessionStorage.removeItem(windowKey()));
  ignoringFailure(() => sessionStorage.setItem(windowKey(), changes));
  // The mark of the place. Its state is none: many sites write their own with each page that opens.
  history.scrollRestoration = "manual";
  // Again after a link to "#" in the page around the editor: it leads to a place without them.
  if (history.state?.[CHANGES] === changes) return;
  ignoringFailure(() => history.replaceState({ ...history.state, [CHANGES]: changes }, ""));
}

/** For this page: the site may have one for each of a pupil's projects. */
function windowKey(): string {
  return `${CHANGES} ${location.pathname}${location.search}`;
}
