import * as Events from "../model/events";
import type { VariableModel } from "../model/variable_model";
import * as Variables from "../model/variables";
import type { Workspace } from "../model/workspace";
import type { Field, FieldValue } from "./field";

/** A field whose value is the id of a variable. */
interface VariableField extends Field {
  variable_: VariableModel | null;
  /** Without it, every type is. */
  typeIsAllowed_?(type: string): boolean;
}

/** For a field that comes onto a block without a variable. */
export function setFirstVariable(
  field: VariableField,
  findOrMake: (workspace: Workspace) => VariableModel,
): void {
  const block = field.sourceBlock_;
  if (field.variable_ || !block) return;
  const variable = findOrMake(block.workspace);
  // Undoing a change from no variable at all would fail.
  Events.withoutEvents(() => field.setValue(variable.getId()));
}

export function setVariable(field: VariableField, id: FieldValue): void {
  if (id == null || !field.sourceBlock_) return;
  const variable = Variables.needVariable(field.sourceBlock_.workspace, String(id));
  if (field.typeIsAllowed_?.(variable.type) === false) {
    throw new Error(`Variable type doesn't match this field!  Type was ${variable.type}`);
  }
  field.recordChange_(field.variable_?.getId() ?? null, variable.getId());
  field.variable_ = variable;
  field.setText(variable.name);
}
