import { Options } from "../options";
import type { WorkspaceSvg } from "./workspace_svg";

/** Draws the palette of the category toolbox anew, after a change of variables or procedures. */
export function refreshToolboxSelection(workspace: WorkspaceSvg): void {
  // A palette's workspace has no toolbox of its own.
  const owner = workspace.toolbox_ ? workspace : workspace.targetWorkspace;
  const toolbox = owner?.toolbox_;
  if (toolbox?.flyout_ && owner?.canRefreshToolbox_()) toolbox.refreshSelection();
}

/** Puts other blocks into the palette, or other categories into the toolbox; neither turns into the other. */
export function updateToolbox(workspace: WorkspaceSvg, newTree: Element | string | null): void {
  const { options, toolbox_: toolbox, flyout_: flyout } = workspace;
  const tree = Options.parseToolboxTree(newTree, options.pathToMedia);
  if (!tree) {
    if (options.languageTree) throw new Error("Can't nullify an existing toolbox.");
    return;
  }
  if (!options.languageTree) throw new Error("Existing toolbox is null.  Can't create new toolbox.");
  if (tree.getElementsByTagName("category").length) {
    if (!toolbox) throw new Error("Existing toolbox has no categories.  Can't change mode.");
    options.languageTree = tree;
    toolbox.populate_(tree);
    toolbox.position();
  } else {
    if (!flyout) throw new Error("Existing toolbox has categories.  Can't change mode.");
    options.languageTree = tree;
    flyout.show(Array.from(tree.childNodes));
  }
}

/** Shows in the palette's category headers whether their extensions are ready. */
export function refreshStatusButtons(workspace: WorkspaceSvg): void {
  for (const button of workspace.getFlyout()?.buttons_ ?? []) {
    if ("refreshStatus" in button) button.refreshStatus();
  }
}
