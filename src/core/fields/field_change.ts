import * as Events from "../model/events";
import type { Field } from "../model/field";

/** Records a change of a field's value. A field without a block changes unnoticed. */
export function fireFieldChange(
  field: Field,
  oldValue: Events.EventValue,
  newValue: Events.EventValue,
): void {
  if (!field.sourceBlock_ || !Events.isEnabled()) return;
  Events.fire(new Events.BlockChange(field.sourceBlock_, "field", field.name, oldValue, newValue));
}
