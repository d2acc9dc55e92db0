import type { Gesture } from "../gestures/gesture";
import { LONGPRESS } from "./constants";

/** What a handler of `bindEventWithChecks_` receives: a mouse event, or one finger of a touch event. */
export interface PointerLikeEvent {
  type: string;
  target: EventTarget | null;
  clientX: number;
  clientY: number;
  button?: number;
  ctrlKey?: boolean;
  altKey?: boolean;
  shiftKey?: boolean;
  metaKey?: boolean;
  changedTouches?: ArrayLike<Touch>;
  preventDefault(): void;
  stopPropagation(): void;
}

/** The touch events that are bound beside each mouse event; empty where the device knows no touch. */
export const TOUCH_MAP: Readonly<Record<string, readonly string[]>> =
  "ontouchstart" in globalThis || navigator.maxTouchPoints > 0
    ? { mousedown: ["touchstart"], mousemove: ["touchmove"], mouseup: ["touchend", "touchcancel"] }
    : {};

type Identifier = number | "mouse";

/** The one pointer that the editor follows: a finger (0 is a valid one), the mouse, or none. */
let touchIdentifier_: Identifier | null = null;
let longPid_: ReturnType<typeof setTimeout> | 0 = 0;

/** Arms the long press, which stands in for the right button. */
export function longStart_(event: PointerLikeEvent, gesture?: Gesture | null): void {
  longStop_();
  const touch = event.changedTouches?.[0];
  if (!touch || event.changedTouches?.length !== 1) return;
  longPid_ = setTimeout(() => {
    event.button = 2;
    event.clientX = touch.clientX;
    event.clientY = touch.clientY;
    gesture?.handleRightClick(event);
  }, LONGPRESS);
}

export function longStop_(): void {
  if (longPid_) clearTimeout(longPid_);
  longPid_ = 0;
}

export function getTouchIdentifierFromEvent(event: Pick<PointerLikeEvent, "changedTouches">): Identifier {
  return event.changedTouches?.[0]?.identifier ?? "mouse";
}

/** Whether the event belongs to the followed pointer; a press is followed while no other one is. */
export function checkTouchIdentifier(event: Pick<PointerLikeEvent, "type" | "changedTouches">): boolean {
  const identifier = getTouchIdentifierFromEvent(event);
  if (touchIdentifier_ !== null) return touchIdentifier_ === identifier;
  if (event.type !== "mousedown" && event.type !== "touchstart") return false;
  touchIdentifier_ = identifier;
  return true;
}

export function shouldHandleEvent(event: PointerLikeEvent): boolean {
  return !isMouseOrTouchEvent(event) || checkTouchIdentifier(event);
}

export function clearTouchIdentifier(): void {
  touchIdentifier_ = null;
}

/** The latest touch start that was looked at: the handlers of one event all see the same event. */
let latestTouchStart: Event | null = null;

/**
 * Whether the end of the followed touch got lost: another touch begins, and the followed finger is no longer on
 * the screen. Without this no later touch would ever be accepted.
 */
export function isFollowedTouchLost(event: Event): boolean {
  if (event.type !== "touchstart" || event === latestTouchStart) return false;
  latestTouchStart = event;
  if (typeof touchIdentifier_ !== "number") return false;
  const { touches, changedTouches } = event as TouchEvent;
  const isFollowed = (touch: Touch) => touch.identifier === touchIdentifier_;
  return Array.from(changedTouches).some(isFollowed) || !Array.from(touches).some(isFollowed);
}

export function isMouseOrTouchEvent(event: Pick<Event, "type">): boolean {
  return /^(mouse|touch)/.test(event.type);
}

/** Gives a touch event the position of its finger, as a mouse event has it. */
export function setClientFromTouch(event: PointerLikeEvent): void {
  const touch = event.changedTouches?.[0];
  if (!touch || !event.type.startsWith("touch")) return;
  event.clientX = touch.clientX;
  event.clientY = touch.clientY;
}

/** One event for each finger that a touch event reports; any other event is its own single piece. */
export function splitEventByTouches(event: Event): PointerLikeEvent[] {
  const { changedTouches } = event as Partial<TouchEvent>;
  if (!changedTouches) return [event as unknown as PointerLikeEvent];
  return Array.from(changedTouches, (touch) => ({
    type: event.type,
    target: event.target,
    changedTouches: [touch],
    clientX: 0,
    clientY: 0,
    preventDefault: () => {
      if (event.cancelable) event.preventDefault();
    },
    stopPropagation: () => event.stopPropagation(),
  }));
}
