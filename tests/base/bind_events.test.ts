import { afterEach, expect, test, vi } from "vitest";
import { bindEventWithChecks_, unbindEvent_ } from "../../src/core/base/bind_events";
import type { PointerLikeEvent } from "../../src/core/base/touch";
import * as Touch from "../../src/core/base/touch";

afterEach(() => Touch.clearTouchIdentifier());

function touchEvent(type: string, target: Element, changed: number[], onScreen = changed): TouchEvent {
  const touch = (identifier: number) =>
    new window.Touch({ identifier, target, clientX: 10 + identifier, clientY: 5 });
  return new TouchEvent(type, {
    changedTouches: changed.map(touch),
    touches: onScreen.map(touch),
    cancelable: true,
    bubbles: true,
  });
}

test.runIf(Touch.TOUCH_MAP.mousedown)("follows one finger, and the next one after a lost end", () => {
  const target = document.createElement("div");
  const seen: string[] = [];
  const log = (event: PointerLikeEvent) => seen.push(`${event.type} ${event.clientX}`);
  const bound = [
    ...bindEventWithChecks_(target, "mousedown", null, log),
    ...bindEventWithChecks_(target, "mousemove", null, log),
    ...bindEventWithChecks_(document, "mouseup", null, log),
  ];
  const start = touchEvent("touchstart", target, [0, 1]);
  target.dispatchEvent(start);
  target.dispatchEvent(touchEvent("touchmove", target, [1], [0, 1]));
  target.dispatchEvent(touchEvent("touchstart", target, [2], [0, 2]));
  expect(seen).toEqual(["touchstart 10"]);
  expect(start.defaultPrevented).toBe(true);
  // Finger 0 is gone without an end.
  target.dispatchEvent(touchEvent("touchstart", target, [3]));
  target.dispatchEvent(touchEvent("touchmove", target, [3]));
  expect(seen).toEqual(["touchstart 10", "touchcancel 10", "touchstart 13", "touchmove 13"]);
  unbindEvent_(bound);
  target.dispatchEvent(touchEvent("touchmove", target, [3]));
  expect(seen.length).toBe(4);
});

test("a press that rests opens the menu after 750 ms", () => {
  vi.useFakeTimers();
  const target = document.createElement("div");
  const [press] = Touch.splitEventByTouches(touchEvent("touchstart", target, [0]));
  const handleRightClick = vi.fn();
  Touch.longStart_(press, { handleRightClick } as never);
  vi.advanceTimersByTime(749);
  expect(handleRightClick).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(handleRightClick).toHaveBeenCalledWith(
    expect.objectContaining({ button: 2, clientX: 10, clientY: 5 }),
  );
  vi.useRealTimers();
});
