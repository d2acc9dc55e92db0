import { PROCEDURES_DEFINITION_BLOCK_TYPE } from "../base/constants";
import { fillMessage, message } from "../base/msg";
import { nextName } from "../base/names";
import { Tessary } from "../base/tessary";
import type { Block } from "./block";
import * as Events from "./events";
import { VariableModel } from "./variable_model";
import type { Workspace } from "./workspace";

/** Blocks that define a procedure. The toolkit has only the first; host pages bring others. */
const DEFINITION_TYPES = [PROCEDURES_DEFINITION_BLOCK_TYPE, "procedures_defreturn"];

/** The variables of a workspace. A name is unique within its type, an id within the map. */
export class VariableMap {
  /** By type, in the order of creation. */
  private variableMap_ = new Map<string, VariableModel[]>();

  constructor(readonly workspace: Workspace) {}

  clear(): void {
    this.variableMap_.clear();
  }

  renameVariable(variable: VariableModel, newName: string): void {
    const conflict = this.getVariable(newName, variable.type);
    const blocks = this.workspace.getAllBlocks(false);
    Events.inNewGroup(() => {
      if (!conflict) {
        this.renameVariableAndUses_(variable, newName, blocks);
        return;
      }
      console.warn(
        `Unexpected conflict when attempting to rename variable with name: ${variable.name} and id: ${variable.getId()} to new name: ${newName}. A variable with the new name already exists and has id: ${conflict.getId()}`,
      );
    });
  }

  renameVariableById(id: string, newName: string): void {
    const variable = this.getVariableById(id);
    if (!variable) throw new Error(`Tried to rename a variable that didn't exist. ID: ${id}`);
    this.renameVariable(variable, newName);
  }

  renameVariableAndUses_(variable: VariableModel, newName: string, blocks: readonly Block[]): void {
    Events.fire(new Events.VarRename(variable, newName));
    variable.name = newName;
    for (const block of blocks) block.updateVarName(variable);
  }

  /** Merges the variable into the other one, which takes the new name. */
  renameVariableWithConflict_(
    variable: VariableModel,
    newName: string,
    conflictVar: VariableModel,
    blocks: readonly Block[],
  ): void {
    if (newName !== conflictVar.name) this.renameVariableAndUses_(conflictVar, newName, blocks);
    for (const block of blocks) block.renameVarById(variable.getId(), conflictVar.getId());
    Events.fire(new Events.VarDelete(variable));
    this.remove(variable);
  }

  /** Returns the variable that already has this name or id when there is one. */
  createVariable(
    name: string,
    type?: string | null,
    id?: string | null,
    isLocal?: boolean,
    isCloud?: boolean,
  ): VariableModel {
    const sameName = this.getVariable(name, type);
    if (sameName) {
      if (id && id !== sameName.getId()) {
        console.warn(
          `Variable "${name}" is already in use and its id is "${sameName.getId()}" which conflicts with the passed in id, "${id}".`,
        );
      }
      return sameName;
    }
    const sameId = id ? this.getVariableById(id) : null;
    if (sameId) {
      console.warn(`Variable id, "${id}", is already in use.`);
      return sameId;
    }
    const variable = new VariableModel(this.workspace, name, type, id, isLocal, isCloud);
    const sameType = this.variableMap_.get(variable.type);
    if (sameType) sameType.push(variable);
    else this.variableMap_.set(variable.type, [variable]);
    return variable;
  }

  deleteVariable(variable: VariableModel): void {
    if (this.remove(variable)) Events.fire(new Events.VarDelete(variable));
  }

  private remove(variable: VariableModel): boolean {
    const variables = this.variableMap_.get(variable.type) ?? [];
    const index = variables.findIndex((other) => other.getId() === variable.getId());
    if (index >= 0) variables.splice(index, 1);
    return index >= 0;
  }

  /** Deletes the variable with the blocks that use it; asks first when there are several uses. */
  deleteVariableById(id: string): void {
    const variable = this.getVariableById(id);
    if (!variable) {
      console.warn(`Can't delete non-existent variable: ${id}`);
      return;
    }
    const { name } = variable;
    const uses = this.getVariableUsesById(id);
    const definition = uses.find(({ type }) => DEFINITION_TYPES.includes(type));
    if (definition) {
      const procedure = definition.getFieldValue("NAME") ?? "";
      Tessary.alert(fillMessage(message("CANNOT_DELETE_VARIABLE_PROCEDURE"), name, procedure));
    } else if (uses.length > 1) {
      const question = fillMessage(message("DELETE_VARIABLE_CONFIRMATION"), uses.length, name);
      Tessary.confirm(question, (confirmed) => {
        if (confirmed) this.deleteVariableInternal_(variable, uses);
      });
    } else {
      this.deleteVariableInternal_(variable, uses);
    }
  }

  deleteVariableInternal_(variable: VariableModel, uses: readonly Block[]): void {
    Events.inGroup(() => {
      for (const block of uses) {
        // The menu of a slot can't go, and must not offer what is gone.
        if (block.isShadow()) block.renameVarById(variable.getId(), this.standInFor(variable).getId());
        else block.dispose(true);
      }
      this.deleteVariable(variable);
    });
    // Here, since a host's dialog may answer long after `deleteVariableById`.
    this.workspace.refreshToolboxSelection_();
  }

  private standInFor(variable: VariableModel): VariableModel {
    const { name, type } = variable;
    const others = this.getVariablesOfType(type).filter((other) => other !== variable);
    return others.sort(VariableModel.compareByName)[0] ?? this.createVariable(nextName(name), type);
  }

  getVariable(name: string, type?: string | null): VariableModel | null {
    return this.variableMap_.get(type || "")?.find((variable) => variable.name === name) ?? null;
  }

  getVariableById(id: string): VariableModel | null {
    return this.getAllVariables().find((variable) => variable.getId() === id) ?? null;
  }

  getVariablesOfType(type?: string | null): VariableModel[] {
    return [...(this.variableMap_.get(type || "") ?? [])];
  }

  /** The types that ever had a variable, and always the one of plain variables. */
  getVariableTypes(): string[] {
    return [...new Set([...this.variableMap_.keys(), ""])];
  }

  getAllVariables(): VariableModel[] {
    return [...this.variableMap_.values()].flat();
  }

  /** A block is listed once for each of its fields that refers to the variable. */
  getVariableUsesById(id: string): Block[] {
    return this.workspace.getAllBlocks(false).flatMap((block) =>
      block
        .getVarModels()
        .filter((variable) => variable.getId() === id)
        .map(() => block),
    );
  }
}
