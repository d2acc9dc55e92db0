import { ignoringFailure } from "../core/base/waiting";
import * as Xml from "../core/model/xml";
import type { WorkspaceSvg } from "../core/view/workspace/workspace_svg";
import { replaceProject, workspaceToXmlString } from "./project";

// With a reload, too, a site with accounts sends the project that it has stored, without what was changed since.

/** Belongs to this window: the next pupil at this tablet may begin with the same project. */
const KEY = "rovanelapp.changes";

interface Changes {
  siteProjects: string[];
  project: string;
}

/** What the site sent, and what the green button gave back to it since. A reload brings one of them. */
let siteProjects: string[] = [];
/** The site's project as the editor writes it. */
let unchanged = "";

/** To be called when the site's project is open. One undo shows that one again. */
export function reopenChanges(workspace: WorkspaceSvg, siteProject: string): void {
  siteProjects = [siteProject];
  unchanged = workspaceToXmlString();
  ignoringFailure(() => {
    const changes: Changes | null = JSON.parse(sessionStorage.getItem(KEY) ?? "null");
    sessionStorage.removeItem(KEY);
    const [visit] = performance.getEntriesByType("navigation") as PerformanceNavigationTiming[];
    if (visit?.type !== "reload" || !changes?.siteProjects.includes(siteProject)) return;
    siteProjects = changes.siteProjects;
    if (changes.project !== siteProject) replaceProject(workspace, Xml.textToDom(changes.project));
  });
}

/** Also of a project of the tablet's own: after the green button the site may send that one. */
export function keepChanges(project: string): void {
  ignoringFailure(() => {
    if (project === unchanged) sessionStorage.removeItem(KEY);
    else sessionStorage.setItem(KEY, JSON.stringify({ siteProjects, project } satisfies Changes));
  });
}

export function giveBack(project: string): void {
  siteProjects = [siteProjects[0] ?? "", project];
  keepChanges(project);
}
