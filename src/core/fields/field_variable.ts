import { assert } from "../base/assert";
import {
  BROADCAST_MESSAGE_VARIABLE_TYPE,
  DELETE_VARIABLE_ID,
  LIST_VARIABLE_TYPE,
  NEW_BROADCAST_MESSAGE_ID,
  RENAME_VARIABLE_ID,
} from "../base/constants";
import { fillMessage, message } from "../base/msg";
import { replaceMessageReferences } from "../base/utils";
import type { Block } from "../model/block";
import { VariableModel } from "../model/variable_model";
import * as Variables from "../model/variables";
import type { Workspace } from "../model/workspace";
import type { Menu, MenuItem } from "../widgets/menu";
import { Field, type FieldJson, type FieldValidator, type FieldValue } from "./field";
import { FieldDropdown } from "./field_dropdown";
import type { Option } from "./option_menu";
import { setFirstVariable, setVariable } from "./variable_value";

/** A variable, chosen from a menu of those of the allowed types. Its value is the variable's id. */
export class FieldVariable extends FieldDropdown {
  variable_: VariableModel | null = null;
  readonly defaultVariableName: string;
  readonly defaultType_: string;

  /** @param variableTypes Undefined allows plain variables only, null those of every type. */
  constructor(
    varname?: string | null,
    validator?: FieldValidator | null,
    readonly variableTypes?: string[] | null,
  ) {
    super(FieldVariable.dropdownCreate, validator);
    this.defaultVariableName = varname ?? "";
    this.defaultType_ = variableTypes?.length === 1 ? variableTypes[0] : "";
    this.maxDisplayLength = Number.POSITIVE_INFINITY;
    this.argType_ = ["variable"];
  }

  /** It has no variable, and so no options, before it is on a block. */
  protected override setFirstValue_(): void {}

  static override fromJson(json: FieldJson): FieldVariable {
    const name = replaceMessageReferences(json.variable) as string | undefined;
    return new FieldVariable(name, null, json.variableTypes as string[] | null | undefined);
  }

  override init(): void {
    if (this.fieldGroup_) return;
    super.init();
    this.initModel();
  }

  /** Finds or makes the first variable. */
  override initModel(): void {
    setFirstVariable(
      this,
      (workspace) =>
        this.initFlyoutBroadcast_(workspace) ??
        Variables.getOrCreateVariablePackage(workspace, null, this.defaultVariableName, this.defaultType_),
    );
  }

  /** A palette offers a message that exists, rather than a new one. */
  initFlyoutBroadcast_(workspace: Workspace): VariableModel | undefined {
    if (!workspace.isFlyout || this.defaultType_ !== BROADCAST_MESSAGE_VARIABLE_TYPE) return undefined;
    return workspace.getVariablesOfType(BROADCAST_MESSAGE_VARIABLE_TYPE).sort(VariableModel.compareByName)[0];
  }

  override setSourceBlock(block: Block): void {
    assert(!block.isShadow(), "Variable fields are not allowed to exist on shadow blocks.");
    super.setSourceBlock(block);
  }

  override getValue(): string | null {
    return this.variable_?.getId() ?? null;
  }

  override getText(): string {
    return this.variable_?.name ?? "";
  }

  override getVariable(): VariableModel | null {
    return this.variable_;
  }

  override setValue(newId: FieldValue): void {
    setVariable(this, newId);
    this.value_ = this.getValue() ?? "";
  }

  typeIsAllowed_(type: string): boolean {
    return this.getVariableTypes_().includes(type);
  }

  getVariableTypes_(): string[] {
    if (this.variableTypes === null && this.sourceBlock_)
      return this.sourceBlock_.workspace.getVariableTypes();
    const types = this.variableTypes ?? [""];
    if (!types.length)
      throw new Error(`'variableTypes' of field variable ${this.getText()} was an empty list`);
    return types;
  }

  static dropdownCreate(field: Field): Option[] {
    const { variable_: variable, defaultType_, sourceBlock_ } = field as FieldVariable;
    if (!variable)
      throw new Error("Tried to call dropdownCreate on a variable field with no variable selected.");
    const variables = sourceBlock_ ? (field as FieldVariable).choices_(sourceBlock_.workspace) : [];
    const options = variables.map((choice): Option => [choice.name, choice.getId()]);
    if (defaultType_ === BROADCAST_MESSAGE_VARIABLE_TYPE) {
      return [[message("NEW_BROADCAST_MESSAGE"), NEW_BROADCAST_MESSAGE_ID], ...options];
    }
    const kind = defaultType_ === LIST_VARIABLE_TYPE ? "LIST" : "VARIABLE";
    options.push([message(`RENAME_${kind}`), RENAME_VARIABLE_ID]);
    const deleteText = message(`DELETE_${kind}`);
    if (deleteText) options.push([fillMessage(deleteText, variable.name), DELETE_VARIABLE_ID]);
    return options;
  }

  private choices_(workspace: Workspace): VariableModel[] {
    const potential = workspace.getPotentialVariableMap();
    return this.getVariableTypes_()
      .flatMap((type) => [
        ...workspace.getVariablesOfType(type),
        ...(potential?.getVariablesOfType(type) ?? []),
      ])
      .sort(VariableModel.compareByName);
  }

  override onItemSelected(_menu: Menu, item: MenuItem): void {
    const id = item.value as string;
    const workspace = this.sourceBlock_?.workspace;
    if (!workspace || !this.variable_) return;
    if (id === RENAME_VARIABLE_ID) {
      Variables.renameVariable(workspace, this.variable_);
    } else if (id === DELETE_VARIABLE_ID) {
      workspace.deleteVariableById(this.variable_.getId());
    } else if (id === NEW_BROADCAST_MESSAGE_ID) {
      const choose = (newId?: string | null) => {
        if (newId && this.sourceBlock_) this.setValue(newId);
      };
      Variables.createVariable(workspace, choose, BROADCAST_MESSAGE_VARIABLE_TYPE);
    } else {
      this.setValue(id);
    }
  }

  override referencesVariables(): boolean {
    return true;
  }
}

Field.register("field_variable", FieldVariable);
