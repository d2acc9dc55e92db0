// In a site with accounts a reload shows what the site sends. What a pupil has changed since is kept in this window, and
// comes back on top of it.
import { ignoringFailure } from "../core/base/waiting";
import type { Project } from "./project";

/** In this window, until the editor is left: a page that is thrown away can't take it back. */
const OPEN_KEY = "rovanelapp.open";
/** In the state of the editor's entry in the history. */
const VISIT_MARK = "rovanelapp.visited";

/** What a reload may bring from the site: what it sent first, and what the green button gave it since. */
let sitePrograms: string[] = [];

export function addSiteProgram(program: string): void {
  sitePrograms.push(program);
}

export function keepForReload(project: Project): void {
  if (!sitePrograms.length) return;
  ignoringFailure(() => sessionStorage.setItem(reloadKey(), JSON.stringify({ ...project, sitePrograms })));
}

/** What was made of the site's program, which has just been opened, before a reload. Null where it is another one. */
export function takeUpChanges(siteProgram: string): Project | null {
  sitePrograms = [siteProgram];
  try {
    // Perhaps by the next pupil, who may begin with the same project.
    if (isOpenedAnew()) sessionStorage.removeItem(reloadKey());
    ignoringFailure(beginVisit);
    const kept = JSON.parse(sessionStorage.getItem(reloadKey()) ?? "null");
    if (!kept?.sitePrograms.includes(siteProgram)) return null;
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
export function markVisit(): void {
  if (!sitePrograms.length) return;
  ignoringFailure(() => {
    if (!history.state?.[VISIT_MARK]) history.replaceState({ ...history.state, [VISIT_MARK]: true }, "");
  });
}

/** For this page: the site may have one for each of a pupil's projects. */
function reloadKey(): string {
  return `rovanelapp.changes ${location.pathname}${location.search}`;
}
