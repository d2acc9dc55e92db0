// What the context menus of custom procedures have beyond those of other blocks.
import { message } from "../core/base/msg";
import type { Block } from "../core/model/block";
import { deleteDefinition, isProcedureDefinition, makeEditOption } from "../core/model/procedures";
import type { MenuOption } from "../core/widgets/context_menu";

/** A definition can't be copied, and goes only when nothing calls it. */
export const PROCEDURE_DEF_CONTEXTMENU = {
  customContextMenu(this: Block, options: MenuOption[]): void {
    options.push(makeEditOption(this));
    if (!isProcedureDefinition(this)) return;
    for (const option of options) {
      if (option.text === message("DELETE_BLOCK")) option.callback = () => deleteDefinition(this);
    }
    const duplicate = options.findIndex(({ text }) => text === message("DUPLICATE"));
    if (duplicate !== -1) options.splice(duplicate, 1);
  },
};

export const PROCEDURE_CALL_CONTEXTMENU = {
  customContextMenu(this: Block, options: MenuOption[]): void {
    options.push(makeEditOption(this));
  },
};
