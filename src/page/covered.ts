import * as Events from "../core/model/events";
import type { WorkspaceSvg } from "../core/view/workspace/workspace_svg";

const BUTTONS = "#savefileMobile, #floatingLoadBtn, #floatingReleaseBtn";

/** Keeps stacks and notes out from under the floating buttons, also when one appears or grows. */
export function keepUncovered(workspace: WorkspaceSvg): void {
  workspace.covers = [...document.querySelectorAll(BUTTONS)];
  // With each event the editor looks after what lies out of reach.
  const observer = new ResizeObserver(() => workspace.fireChangeListener(new Events.Ui()));
  for (const element of [document.body, ...workspace.covers]) observer.observe(element);
}
