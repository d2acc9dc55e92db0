import { Tessary } from "../../base/tessary";
import * as Events from "../../model/events";

/** A block or a comment. */
type Selectable = NonNullable<typeof Tessary.selected>;

/** Makes an item the selected one in place of any other. One change of the selection is one event. */
export function selectItem(item: Selectable): void {
  const previous = Tessary.selected;
  if (previous === item) return;
  if (previous) Events.withoutEvents(() => previous.unselect());
  fireSelected(item, previous?.id ?? null, item.id);
  Tessary.selected = item;
  item.addSelect();
}

export function unselectItem(item: Selectable): void {
  if (Tessary.selected !== item) return;
  fireSelected(item, item.id, null);
  Tessary.selected = null;
  item.removeSelect();
}

function fireSelected(item: Selectable, oldId: string | null, newId: string | null): void {
  const event = new Events.Ui(null, "selected", oldId, newId);
  event.workspaceId = item.workspace?.id ?? null;
  Events.fire(event);
}
