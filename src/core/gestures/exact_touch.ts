import { preventDefault } from "../base/utils";

/**
 * Browsers move a touch to something near that looks easier to hit: a finger on the thin bar of a loop would pull out
 * the block inside. Of two blocks the one exactly under the finger counts.
 * @param editor What the listener is bound to, on the event's way down.
 */
export function aimExactly(editor: Element, event: TouchEvent): void {
  const { touches, targetTouches, changedTouches } = event;
  const { clientX, clientY } = changedTouches[0];
  const hit = document.elementFromPoint(clientX, clientY);
  const block = blockOf(hit);
  if (!hit || !block || !editor.contains(hit) || block === blockOf(event.target as Element)) return;
  event.stopPropagation();
  const exact = new TouchEvent(event.type, {
    ...{ bubbles: true, cancelable: true, composed: true, view: window },
    // The lists as they are: all browsers take them, and Safari nothing else.
    ...({ touches, targetTouches, changedTouches } as unknown as TouchEventInit),
  });
  if (!hit.dispatchEvent(exact)) preventDefault(event);
}

function blockOf(element: Element | null): Element | null {
  return element?.closest(".tessaryDraggable") ?? null;
}
