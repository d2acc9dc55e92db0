// What the context menus of custom procedures have beyond those of other blocks.
import type { Block } from "../core/model/block";
import { makeEditOption } from "../core/model/procedures";
import type { MenuOption } from "../core/widgets/context_menu";

const EDIT_MENU = {
  customContextMenu(this: Block, options: MenuOption[]): void {
    options.push(makeEditOption(this));
  },
};

export const PROCEDURE_DEF_CONTEXTMENU = EDIT_MENU;
export const PROCEDURE_CALL_CONTEXTMENU = EDIT_MENU;
