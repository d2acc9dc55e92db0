import { replaceMessageReferences } from "../base/utils";
import type { VariableModel } from "../model/variable_model";
import * as Variables from "../model/variables";
import { Field, type FieldJson, type FieldValue } from "./field";
import { setFirstVariable, setVariable } from "./variable_value";

/** Shows the name of a variable, like a label. Its value is the variable's id. */
export class FieldVariableGetter extends Field {
  override EDITABLE = false;
  override SERIALIZABLE = true;
  variable_: VariableModel | null = null;

  constructor(
    text: string,
    readonly variableType_ = "",
  ) {
    super(null);
    this.text_ = text;
  }

  static override fromJson(json: FieldJson): FieldVariableGetter {
    const text = replaceMessageReferences(String(json.text ?? ""));
    return new FieldVariableGetter(text, json.variableType as string | undefined);
  }

  override init(): void {
    if (this.fieldGroup_) return;
    super.init();
    this.initModel();
  }

  /** Finds or makes the first variable. */
  override initModel(): void {
    setFirstVariable(this, (workspace) =>
      Variables.getOrCreateVariablePackage(workspace, null, this.text_, this.variableType_),
    );
  }

  override getValue(): string {
    return this.variable_?.getId() ?? "";
  }

  override getText(): string {
    return this.variable_?.name ?? "";
  }

  override getVariable(): VariableModel | null {
    return this.variable_;
  }

  override setValue(newId: FieldValue): void {
    setVariable(this, newId);
  }

  override showEditor_(): void {}

  /** It looks like a label, on every block. */
  override updateEditable(): void {}

  override referencesVariables(): boolean {
    return true;
  }
}

Field.register("field_variable_getter", FieldVariableGetter);
