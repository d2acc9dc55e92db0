import { SNAP_RADIUS } from "../../base/constants";
import { makers } from "../../base/makers";
import { fillMessage, message } from "../../base/msg";
import type { PointerLikeEvent } from "../../base/touch";
import { windowBox } from "../../base/utils";
import type { WorkspaceCommentSvg } from "../../bubbles/workspace_comment_svg";
import type { ZorbicBlockComment } from "../../bubbles/zorbic_block_comment";
import { getFollowingBlock } from "../../model/block_tree";
import * as Events from "../../model/events";
import { buildBlock } from "../../model/new_block";
import { WorkspaceComment } from "../../model/workspace_comment";
import * as Xml from "../../model/xml";
import type { MenuOption } from "../../widgets/context_menu";
import type { BlockSvg } from "../block/block_svg";
import type { WorkspaceSvg } from "../workspace/workspace_svg";
import { duplicateAndDragCallback } from "./block_duplicate";
import { deleteItem, duplicate_ } from "./clipboard";

// Host pages know the menu and what can stand in it under one name.
export * from "../../widgets/context_menu";

/** Milliseconds between two blocks that collapse or expand. */
const COLLAPSE_STAGGER = 10;

/** @param event What opened the menu: with a mouse the copy then hangs on the pointer. */
export function blockDuplicateOption(block: BlockSvg, event: PointerLikeEvent): MenuOption {
  return { text: message("DUPLICATE"), enabled: true, callback: duplicateAndDragCallback(block, event) };
}

export function blockCommentOption(block: BlockSvg): MenuOption {
  // The block may push others aside.
  const setComment = (text: string | null) => Events.inNewGroup(() => block.setCommentText(text));
  if (block.comment) {
    return { text: message("REMOVE_COMMENT"), enabled: true, callback: () => setComment(null) };
  }
  const addComment = () => {
    setComment("");
    block.comment?.focus();
  };
  return { text: message("ADD_COMMENT"), enabled: true, callback: addComment };
}

/** Deletes the block and what is inside it; the blocks after it stay, except those of a definition. */
export function blockDeleteOption(block: BlockSvg): MenuOption {
  const next = getFollowingBlock(block);
  const count = countBlocks(block) - (next ? countBlocks(next) : 0);
  return {
    text: count === 1 ? message("DELETE_BLOCK") : fillMessage(message("DELETE_X_BLOCKS"), count),
    enabled: true,
    callback: () => deleteItem(block),
  };
}

function countBlocks(block: BlockSvg): number {
  return block.getDescendants(false, true).length;
}

export function blockHelpOption(block: BlockSvg): MenuOption {
  const { helpUrl } = block;
  const url = typeof helpUrl === "function" ? helpUrl() : helpUrl;
  return { text: message("HELP"), enabled: !!url, callback: () => block.showHelp_() };
}

export function wsUndoOption(workspace: WorkspaceSvg): MenuOption {
  return { text: message("UNDO"), enabled: workspace.hasUndoStack(), callback: () => workspace.undo(false) };
}

export function wsRedoOption(workspace: WorkspaceSvg): MenuOption {
  return { text: message("REDO"), enabled: workspace.hasRedoStack(), callback: () => workspace.undo(true) };
}

export function wsCleanupOption(workspace: WorkspaceSvg, numTopBlocks: number): MenuOption {
  return { text: message("CLEAN_UP"), enabled: numTopBlocks > 1, callback: () => workspace.cleanUp() };
}

export function wsCollapseOption(hasExpandedBlocks: boolean, topBlocks: readonly BlockSvg[]): MenuOption {
  return {
    text: message("COLLAPSE_ALL"),
    enabled: hasExpandedBlocks,
    callback: () => toggleCollapseFn_(topBlocks, true),
  };
}

export function wsExpandOption(hasCollapsedBlocks: boolean, topBlocks: readonly BlockSvg[]): MenuOption {
  return {
    text: message("EXPAND_ALL"),
    enabled: hasCollapsedBlocks,
    callback: () => toggleCollapseFn_(topBlocks, false),
  };
}

/** Collapses or expands the blocks of all stacks, one after the other; by then some may be gone. */
export function toggleCollapseFn_(topBlocks: readonly BlockSvg[], shouldCollapse: boolean): void {
  let delay = 0;
  const toggle = (block: BlockSvg) => {
    Events.laterInGroup(delay, () => block.workspace && block.setCollapsed(shouldCollapse));
    delay += COLLAPSE_STAGGER;
  };
  Events.inNewGroup(() => {
    for (const topBlock of topBlocks) {
      for (let block: BlockSvg | null = topBlock; block; block = block.getNextBlock()) toggle(block);
    }
  });
}

export function commentDeleteOption(comment: WorkspaceCommentSvg | ZorbicBlockComment): MenuOption {
  return {
    text: message("DELETE"),
    enabled: true,
    callback: () => Events.inNewGroup(() => comment.dispose()),
  };
}

export function commentDuplicateOption(comment: WorkspaceCommentSvg): MenuOption {
  return { text: message("DUPLICATE"), enabled: true, callback: () => duplicate_(comment) };
}

/** @param event What opened the menu: the comment appears there. */
export function workspaceCommentOption(workspace: WorkspaceSvg, event: PointerLikeEvent): MenuOption {
  const addComment = () => {
    const comment = Events.withoutEvents(() => createCommentAt(workspace, event));
    WorkspaceComment.fireCreateEvent(comment);
  };
  return { text: message("ADD_COMMENT"), enabled: true, callback: addComment };
}

function createCommentAt(workspace: WorkspaceSvg, event: PointerLikeEvent): WorkspaceCommentSvg {
  const comment = makers.emptyWorkspaceComment(workspace);
  const editor = windowBox(workspace.getInjectionDiv());
  const origin = workspace.getOriginOffsetInPixels();
  const zoom = workspace.getPageZoom();
  comment.moveBy(
    ((event.clientX - editor.left) / zoom - origin.x) / workspace.scale,
    ((event.clientY - editor.top) / zoom - origin.y) / workspace.scale,
  );
  if (workspace.rendered) {
    comment.initSvg();
    comment.select();
  }
  return comment;
}

/** For a block's own menu lines: a callback that builds another block beside it. */
export function callbackFactory(block: BlockSvg, xml: Element): () => void {
  return () => {
    const newBlock = buildBlock(block.workspace, () => {
      const built = Xml.domToBlock(xml, block.workspace) as BlockSvg;
      const { x, y } = block.getRelativeToSurfaceXY();
      built.moveBy(x + (block.RTL ? -SNAP_RADIUS : SNAP_RADIUS), y + 2 * SNAP_RADIUS);
      return built;
    });
    newBlock.select();
  };
}
