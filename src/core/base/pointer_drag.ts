import { type BindData, bindEventWithChecks_, unbindEvent_ } from "./bind_events";
import { checkTouchIdentifier, clearTouchIdentifier, type PointerLikeEvent } from "./touch";

/** What a pointer drags without a gesture: the handle of a scrollbar, the corner of a bubble. */
interface PointerDrag {
  /** Ends the drag when it goes. */
  owner: object;
  move(event: PointerLikeEvent): void;
  /** Called once, whatever ended the drag. */
  onEnd(): void;
}

/** The one of the whole page. */
let current: (PointerDrag & { bindings: BindData }) | null = null;

/** Follows the pointer until it is released, wherever that is. */
export function startPointerDrag(press: PointerLikeEvent, drag: PointerDrag): void {
  endLostPointerDrag(press);
  const move = (event: PointerLikeEvent) => {
    // A finger keeps its target to the end, so this is another one and the end of the first got lost.
    if (event.changedTouches && event.target !== press.target) endPointerDragOf(drag.owner);
    else drag.move(event);
  };
  const bindings = [
    ...bindEventWithChecks_(document, "mousemove", null, move),
    ...bindEventWithChecks_(document, "mouseup", null, () => endPointerDragOf(drag.owner)),
  ];
  current = { ...drag, bindings };
}

/** Does nothing while something else is dragged. */
export function endPointerDragOf(owner: object): void {
  if (current?.owner !== owner) return;
  const { bindings, onEnd } = current;
  current = null;
  clearTouchIdentifier();
  unbindEvent_(bindings);
  onEnd();
}

/** For each press that begins something: what was still dragged then has lost its release. */
export function endLostPointerDrag(press: PointerLikeEvent): void {
  if (current) endPointerDragOf(current.owner);
  // What ended has forgotten its pointer, and that is the one of this press.
  checkTouchIdentifier(press);
}
