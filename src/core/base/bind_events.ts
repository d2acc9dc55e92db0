import { preventDefault } from "./page";
import * as Touch from "./touch";

/** One listener; a binding returns the list of those it installed. */
export type BindData = [target: EventTarget, name: string, listener: (event: Event) => void][];

/** Any function of one event: the caller knows which kind of event it bound. */
type EventHandler = (event: never) => void;

// Not passive: a drag has to keep the page from scrolling and zooming under the finger.
const OPTIONS = { passive: false };

function listen(target: EventTarget, name: string, listener: (event: Event) => void): BindData[number] {
  target.addEventListener(name, listener, OPTIONS);
  return [target, name, listener];
}

/**
 * Binds a pointer handler to a mouse event and its touch equivalents. A touch event reaches the handler as one
 * event for each finger, and only from the pointer that began the current gesture.
 * @param noCaptureIdentifier Let the events of every pointer through.
 * @param noPreventDefault Leave a handled touch event its default action.
 */
export function bindEventWithChecks_(
  target: EventTarget,
  name: string,
  receiver: object | null,
  handler: EventHandler,
  noCaptureIdentifier = false,
  noPreventDefault = false,
): BindData {
  const deliver = (event: Event): boolean => {
    endLostTouch(event);
    let handled = false;
    for (const piece of Touch.splitEventByTouches(event)) {
      if (!noCaptureIdentifier && !Touch.shouldHandleEvent(piece)) continue;
      Touch.setClientFromTouch(piece);
      handler.call(receiver, piece as never);
      handled = true;
    }
    return handled;
  };
  const bindData = [listen(target, name, deliver)];
  Touch.TOUCH_MAP[name]?.forEach((touchName) => {
    const deliverTouch = (event: Event) => {
      if (deliver(event) && !noPreventDefault) preventDefault(event);
    };
    bindData.push(listen(target, touchName, deliverTouch));
  });
  return bindData;
}

/** Tells whoever still follows a finger that it is gone: a gesture, a scrollbar, the corner of a bubble. */
function endLostTouch(event: Event): void {
  const touch = Touch.findLostTouch(event);
  if (!touch) return;
  document.dispatchEvent(Object.assign(new Event("touchcancel"), { changedTouches: [touch] }));
  Touch.clearTouchIdentifier();
}

/** Binds a handler to an event and its touch equivalents as they come: no pointer is filtered out. */
export function bindEvent_(
  target: EventTarget,
  name: string,
  receiver: object | null,
  handler: EventHandler,
): BindData {
  const deliver = (event: Event) => handler.call(receiver, event as never);
  const bindData = [listen(target, name, deliver)];
  Touch.TOUCH_MAP[name]?.forEach((touchName) => {
    const deliverTouch = (event: Event) => {
      const { changedTouches } = event as TouchEvent;
      if (changedTouches.length === 1) {
        const { clientX, clientY } = changedTouches[0];
        Object.assign(event, { clientX, clientY });
      }
      deliver(event);
      preventDefault(event);
    };
    bindData.push(listen(target, touchName, deliverTouch));
  });
  return bindData;
}

/** Removes all listeners of a binding and empties its list. */
export function unbindEvent_(bindData: BindData): ((event: Event) => void) | undefined {
  let first: ((event: Event) => void) | undefined;
  for (let bound = bindData.pop(); bound; bound = bindData.pop()) {
    const [target, name, listener] = bound;
    target.removeEventListener(name, listener);
    first = listener;
  }
  return first;
}
