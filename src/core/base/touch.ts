import type { Gesture } from "../gestures/gesture";
import { LONGPRESS } from "./constants";
import { preventDefault } from "./page";

/** Where an event happened, in pixels of the window. */
export interface ClientPosition {
  clientX: number;
  clientY: number;
}

/** What a handler of `bindEventWithChecks_` receives: a mouse event, or one finger of a touch event. */
export interface PointerLikeEvent extends ClientPosition {
  type: string;
  target: EventTarget | null;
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
/** The followed finger as it was last seen. */
let followedTouch_: Touch | null = null;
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
  const isPress = event.type === "mousedown" || event.type === "touchstart";
  if (isPress) touchIdentifier_ ??= identifier;
  if (touchIdentifier_ !== identifier) return false;
  followedTouch_ = event.changedTouches?.[0] ?? null;
  return true;
}

export function shouldHandleEvent(event: PointerLikeEvent): boolean {
  return !isMouseOrTouchEvent(event) || checkTouchIdentifier(event);
}

export function clearTouchIdentifier(): void {
  touchIdentifier_ = null;
  followedTouch_ = null;
}

/**
 * The followed finger, if its end got lost: another touch begins, and it is no longer on the screen. Without this no
 * later touch would ever be accepted.
 */
export function findLostTouch(event: Event): Touch | null {
  const followed = followedTouch_;
  if (!followed || event.type !== "touchstart") return null;
  const { touches, changedTouches } = event as TouchEvent;
  const begun = Array.from(changedTouches);
  // An inner element has begun to follow this very touch.
  if (begun.includes(followed)) return null;
  const isSameFinger = ({ identifier }: Touch) => identifier === followed.identifier;
  const isLost = begun.some(isSameFinger) || !Array.from(touches).some(isSameFinger);
  return isLost ? followed : null;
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
    preventDefault: () => preventDefault(event),
    stopPropagation: () => event.stopPropagation(),
  }));
}

/** A finger's end goes to the element on which it began, wherever it is lifted. */
export function isReleasedOn(button: Element, { type, clientX, clientY }: PointerLikeEvent): boolean {
  if (type === "touchcancel") return false;
  return type !== "touchend" || button.contains(document.elementFromPoint(clientX, clientY));
}
