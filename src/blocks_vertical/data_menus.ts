/*
 * Adds entries to the context menus of variable and list reporters and carries out what is chosen
 * there. One builder turns a small description (field, variable type, message keys) into a mixin;
 * two mixins are made this way and registered by name when the module loads. Opening a menu only
 * pushes options. The work waits in callbacks, which look the field up again on the click and so
 * act on the variable it holds by then.
 */
import { LIST_VARIABLE_TYPE, SCALAR_VARIABLE_TYPE } from "../core/base/constants";
import { fillMessage, message } from "../core/base/msg";
import type { FieldVariableGetter } from "../core/fields/field_variable_getter";
import type { Block } from "../core/model/block";
import { registerMixin } from "../core/model/extensions";
import { VariableModel } from "../core/model/variable_model";
import * as Variables from "../core/model/variables";
import type { MenuOption } from "../core/widgets/context_menu";

interface VariableKind {
  fieldName: string;
  type: string;
  renameKey: string;
  deleteKey: string;
}

/** What the context menu of a variable's reporter adds: in a palette to manage the variable, else to show another. */
function variableMenu({ fieldName, type, renameKey, deleteKey }: VariableKind) {
  return {
    customContextMenu(this: Block, options: MenuOption[]): void {
      const { workspace } = this;
      if (!workspace || this.isCollapsed()) return;
      // Without the field the name is empty. The menu is still filled, but its callbacks then find
      // no field and change nothing.
      const currentName = this.getField(fieldName)?.getText() ?? "";
      if (this.isInFlyout) {
        options.push(
          {
            enabled: true,
            text: message(renameKey),
            callback: RENAME_OPTION_CALLBACK_FACTORY(this, fieldName),
          },
          {
            enabled: true,
            text: fillMessage(message(deleteKey), currentName),
            callback: DELETE_OPTION_CALLBACK_FACTORY(this, fieldName),
          },
        );
        return;
      }
      for (const variable of workspace.getVariablesOfType(type).sort(VariableModel.compareByName)) {
        // Leaves out the variable already shown, going by its name: with a, b and c in the
        // workspace and b on the block, the menu offers a and c.
        if (variable.name === currentName) continue;
        const callback = VARIABLE_OPTION_CALLBACK_FACTORY(this, variable.getId(), fieldName);
        options.push({ enabled: true, text: variable.name, callback });
      }
    },
  };
}

export const CUSTOM_CONTEXT_MENU_GET_VARIABLE_MIXIN = variableMenu({
  fieldName: "VARIABLE",
  type: SCALAR_VARIABLE_TYPE,
  renameKey: "RENAME_VARIABLE",
  deleteKey: "DELETE_VARIABLE",
});

export const CUSTOM_CONTEXT_MENU_GET_LIST_MIXIN = variableMenu({
  fieldName: "LIST",
  type: LIST_VARIABLE_TYPE,
  renameKey: "RENAME_LIST",
  deleteKey: "DELETE_LIST",
});

/** Makes the block show another variable. */
export function VARIABLE_OPTION_CALLBACK_FACTORY(block: Block, id: string, fieldName: string): () => void {
  return () => {
    const field = block.getField(fieldName);
    if (field) field.setValue(id);
    else console.log("Tried to get a variable field on the wrong type of block.");
  };
}

export function RENAME_OPTION_CALLBACK_FACTORY(block: Block, fieldName: string): () => void {
  return () => {
    const variable = variableOf(block, fieldName);
    // With no workspace or no variable at the time of the click, nothing happens.
    if (block.workspace && variable) Variables.renameVariable(block.workspace, variable);
  };
}

export function DELETE_OPTION_CALLBACK_FACTORY(block: Block, fieldName: string): () => void {
  return () => {
    const variable = variableOf(block, fieldName);
    if (variable) block.workspace?.deleteVariableById(variable.getId());
  };
}

function variableOf(block: Block, fieldName: string): VariableModel | null {
  // The cast is not checked at run time, so fieldName must name a variable field. A missing field,
  // or one without a variable, gives null.
  return (block.getField(fieldName) as FieldVariableGetter | null)?.getVariable() ?? null;
}

registerMixin("contextMenu_getVariableBlock", CUSTOM_CONTEXT_MENU_GET_VARIABLE_MIXIN);
registerMixin("contextMenu_getListBlock", CUSTOM_CONTEXT_MENU_GET_LIST_MIXIN);
