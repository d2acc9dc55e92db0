import { fillMessage, message } from "../../base/msg";
import { sizes } from "../../base/sizes";
import { Tessary } from "../../base/tessary";
import type { PointerLikeEvent } from "../../base/touch";
import * as Events from "../../model/events";
import type { BlockSvg } from "../block/block_svg";
import type { WorkspaceSvg } from "../workspace/workspace_svg";
import * as ContextMenu from "./context_menu_options";

/** Milliseconds between two deletions: each one is seen and heard, and the page stays usable meanwhile. */
const DELETE_STAGGER = 10;

export function showContextMenu(workspace: WorkspaceSvg, event: PointerLikeEvent): void {
  const { readOnly, collapse, comments } = workspace.options;
  if (readOnly || workspace.isFlyout) return;
  const topBlocks = workspace.getTopBlocks(true);
  const options = [ContextMenu.wsUndoOption(workspace), ContextMenu.wsRedoOption(workspace)];
  if (workspace.scrollbar) options.push(ContextMenu.wsCleanupOption(workspace, topBlocks.length));
  if (collapse) {
    const stacked = topBlocks.flatMap(blocksOfStack);
    const hasExpanded = stacked.some((block) => !block.isCollapsed());
    const hasCollapsed = stacked.some((block) => block.isCollapsed());
    options.push(ContextMenu.wsCollapseOption(hasExpanded, topBlocks));
    options.push(ContextMenu.wsExpandOption(hasCollapsed, topBlocks));
  }
  if (comments) options.push(ContextMenu.workspaceCommentOption(workspace, event));
  options.push(deleteAllOption(workspace, topBlocks));
  ContextMenu.show(event, options, workspace.RTL);
}

function blocksOfStack(topBlock: BlockSvg): BlockSvg[] {
  const blocks: BlockSvg[] = [];
  for (let block: BlockSvg | null = topBlock; block; block = block.getNextBlock()) blocks.push(block);
  return blocks;
}

function deleteAllOption(workspace: WorkspaceSvg, topBlocks: BlockSvg[]): ContextMenu.MenuOption {
  const blocks = buildDeleteList(topBlocks);
  const count = blocks.filter((block) => !block.isShadow()).length;
  return {
    text: count === 1 ? message("DELETE_BLOCK") : fillMessage(message("DELETE_X_BLOCKS"), count),
    enabled: count > 0,
    callback: () => {
      workspace.cancelCurrentGesture();
      const deleteAll = () => Events.inNewGroup(() => deleteOneByOne(blocks));
      if (count < 2) {
        deleteAll();
        return;
      }
      Tessary.confirm(fillMessage(message("DELETE_ALL_BLOCKS"), count), (confirmed) => {
        if (confirmed) deleteAll();
      });
    },
  };
}

/** Every deletable block with all that hangs on it; of a block that has to stay, the deletable ones inside it. */
function buildDeleteList(blocks: BlockSvg[]): BlockSvg[] {
  return blocks.flatMap((block) =>
    block.isDeletable() ? block.getDescendants(false) : buildDeleteList(block.getChildren(false)),
  );
}

function deleteOneByOne(blocks: BlockSvg[]): void {
  // The others went with a block that they hung on.
  const next = blocks.findIndex((block) => block.workspace);
  if (next < 0) return;
  Events.laterInGroup(DELETE_STAGGER, () => deleteOneByOne(blocks.slice(next + 1)));
  blocks[next].dispose(false, true);
}

/** Puts all stacks into one column. */
export function cleanUp(workspace: WorkspaceSvg): void {
  const tidy = () => {
    const start = workspace.RTL ? workspace.getWidth() : 0;
    let cursor = 0;
    for (const block of workspace.getTopBlocks(true)) {
      const { x, y } = block.getRelativeToSurfaceXY();
      block.moveBy(start - x, cursor - y);
      block.snapToGrid();
      cursor = block.getRelativeToSurfaceXY().y + block.getHeightWidth().height + sizes.MIN_BLOCK_Y;
    }
  };
  workspace.withoutResizes(() => Events.inNewGroup(tidy));
}
