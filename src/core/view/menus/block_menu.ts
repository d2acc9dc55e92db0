import type { PointerLikeEvent } from "../../base/touch";
import { isProcedureDefinition } from "../../model/procedures";
import type { BlockSvg } from "../block/block_svg";
import * as ContextMenu from "./context_menu_options";

export function showBlockContextMenu(block: BlockSvg, event: PointerLikeEvent): void {
  const { workspace } = block;
  if (!workspace || workspace.options.readOnly || !block.contextMenu) return;
  const parent = block.getParent();
  const canChange = block.isDeletable() && block.isMovable() && !block.isInFlyout;
  if (!canChange && block.isShadow() && parent) {
    parent.showContextMenu_(event);
    return;
  }
  const options: ContextMenu.MenuOption[] = [];
  if (canChange) {
    // A second definition would have no calls.
    if (!isProcedureDefinition(block)) options.push(ContextMenu.blockDuplicateOption(block, event));
    if (block.isEditable() && workspace.options.comments) options.push(ContextMenu.blockCommentOption(block));
    options.push(ContextMenu.blockDeleteOption(block));
  }
  block.customContextMenu?.(options);
  ContextMenu.show(event, options, block.RTL);
  // After the menu is open, which clears it: the block's disposal closes its menu.
  ContextMenu.setCurrentBlock(block);
}

/** In a palette nothing can be copied or deleted: a block there has only the lines that it brings itself. */
export function hasPaletteMenu(block: BlockSvg): boolean {
  const options: ContextMenu.MenuOption[] = [];
  if (block.contextMenu) block.customContextMenu?.(options);
  return options.length > 0;
}
