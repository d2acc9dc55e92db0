import { vi } from "vitest";

export type Device = "mouse" | "pen" | "touch";
export interface Point {
  x: number;
  y: number;
}

/** Fingers that are on the screen now: every touch event reports them all. */
const fingers = new Map<Hand, Touch>();
let nextIdentifier = 0;

/**
 * One mouse, pen or finger that does to the page what a person would do with it. A second finger is a second hand.
 *
 *     new Hand("touch").press(block).move(40, 0).release();
 */
export class Hand {
  private point_: Point = { x: 0, y: 0 };
  /** What the pointer rests on; for a pressed finger what it was put down on, wherever it went since. */
  private target_: Element | null = null;
  private pressedOn_: Element | null = null;
  private identifier_ = 0;
  private button_ = 0;
  private isTap_ = false;

  constructor(readonly device: Device = "mouse") {}

  /** Presses the middle of an element, or a point of the window. */
  press(place: Element | Point, button = 0): this {
    this.button_ = button;
    this.identifier_ = nextIdentifier++;
    this.goTo_(place instanceof Element ? visibleMiddle(place) : place);
    this.pressedOn_ = this.target_;
    this.isTap_ = true;
    this.firePointer_("pointerdown");
    if (this.device === "touch") this.fireTouch_("touchstart");
    else this.pressMouse_();
    return this;
  }

  /** Moves by so many pixels, in several steps as a real pointer does. */
  move(dx: number, dy: number, steps = 5): this {
    const { x, y } = this.point_;
    for (let step = 1; step <= steps; step++) {
      this.goTo_({ x: x + (dx * step) / steps, y: y + (dy * step) / steps });
    }
    return this;
  }

  moveTo(place: Element | Point, steps = 5): this {
    const { x, y } = place instanceof Element ? visibleMiddle(place) : place;
    return this.move(x - this.point_.x, y - this.point_.y, steps);
  }

  release(): this {
    // A preview may have taken away what the pointer rested on.
    if (this.device !== "touch" && !this.target_?.isConnected) {
      this.enter_(document.elementFromPoint(this.point_.x, this.point_.y));
    }
    this.firePointer_("pointerup");
    if (this.device !== "touch") this.releaseMouse_();
    else {
      this.fireTouch_("touchend");
      // The browser follows an unhandled tap with the events of a mouse.
      if (this.isTap_) {
        this.fireMouse_("mousemove");
        this.pressMouse_();
        this.releaseMouse_();
      }
    }
    this.pressedOn_ = null;
    return this;
  }

  /** The system takes the finger away, as at an incoming call. */
  cancel(): this {
    this.firePointer_("pointercancel");
    if (this.device === "touch") this.fireTouch_("touchcancel");
    this.pressedOn_ = null;
    return this;
  }

  tap(place: Element | Point, button = 0): this {
    return this.press(place, button).release();
  }

  /** Rests where it is, for milliseconds of the test's stopped clock or of real time. */
  async hold(milliseconds: number): Promise<this> {
    if (vi.isFakeTimers()) await vi.advanceTimersByTimeAsync(milliseconds);
    else await new Promise((resolve) => setTimeout(resolve, milliseconds));
    return this;
  }

  private goTo_(point: Point): void {
    this.point_ = point;
    const isPressedFinger = this.device === "touch" && this.pressedOn_;
    if (!isPressedFinger) this.enter_(document.elementFromPoint(point.x, point.y));
    if (this.device !== "touch") {
      this.firePointer_("pointermove");
      this.fireMouse_("mousemove");
    } else if (isPressedFinger) {
      this.isTap_ = false;
      this.firePointer_("pointermove");
      this.fireTouch_("touchmove");
    }
  }

  private enter_(target: Element | null): void {
    const left = this.target_;
    this.target_ = target;
    if (this.device === "touch" || left === target) return;
    const fire = (on: Element, type: string, relatedTarget: Element | null) =>
      on.dispatchEvent(
        new MouseEvent(type, { ...this.details_(type), relatedTarget, bubbles: !/e(nter|ave)$/.test(type) }),
      );
    if (left) fire(left, "mouseout", target);
    for (const one of ancestors(left)) if (!one.contains(target)) fire(one, "mouseleave", target);
    if (target) fire(target, "mouseover", left);
    for (const one of ancestors(target).reverse()) if (!one.contains(left)) fire(one, "mouseenter", left);
  }

  private pressMouse_(): void {
    if (this.fireMouse_("mousedown")) moveFocus(this.target_);
    if (this.button_ === 2) this.fireMouse_("contextmenu");
  }

  private releaseMouse_(): void {
    this.fireMouse_("mouseup");
    const clicked = ancestors(this.pressedOn_).find((one) => one.contains(this.target_));
    const type = this.button_ === 0 ? "click" : "auxclick";
    const details = { ...this.details_(type), detail: 1, pointerType: this.device };
    clicked?.dispatchEvent(new PointerEvent(type, details));
  }

  private fireMouse_(type: string): boolean {
    return this.target_?.dispatchEvent(new MouseEvent(type, this.details_(type))) ?? false;
  }

  private firePointer_(type: string): void {
    const details = {
      ...this.details_(type),
      pointerType: this.device,
      pointerId: this.identifier_ + 1,
      isPrimary: true,
    };
    this.target_?.dispatchEvent(new PointerEvent(type, details));
  }

  private fireTouch_(type: string): void {
    const target = this.target_;
    if (!target) return;
    const { identifier_: identifier, point_: point } = this;
    const touch = new Touch({ identifier, target, clientX: point.x, clientY: point.y });
    if (type === "touchend" || type === "touchcancel") fingers.delete(this);
    else fingers.set(this, touch);
    const touches = [...fingers.values()];
    const wasLeftAlone = target.dispatchEvent(
      new TouchEvent(type, {
        ...this.details_(type),
        touches,
        targetTouches: touches.filter((one) => one.target === target),
        changedTouches: [touch],
      }),
    );
    if (!wasLeftAlone || touches.length > 1) this.isTap_ = false;
  }

  private details_(type: string) {
    const { point_: point, button_: button } = this;
    const isDown = this.pressedOn_ && !/up|click/.test(type);
    const buttons = isDown ? [1, 4, 2][button] : 0;
    return {
      ...{ bubbles: true, cancelable: true, composed: true, view: window },
      ...{ clientX: point.x, clientY: point.y, button, buttons },
    };
  }
}

/** The element and all around it, from the inside out. */
function ancestors(element: Element | null): Element[] {
  return element ? [element, ...ancestors(element.parentElement)] : [];
}

function visibleMiddle(element: Element): Point {
  const { left, top, width, height } = element.getBoundingClientRect();
  const point = { x: left + width / 2, y: top + height / 2 };
  const hit = document.elementFromPoint(point.x, point.y);
  if (!hit || !element.contains(hit)) {
    throw new Error(
      `Nobody can press ${describe(element)} at ${point.x}, ${point.y}: there is ${describe(hit)}`,
    );
  }
  return point;
}

function describe(element: Element | null): string {
  return element ? `<${element.tagName} class="${element.getAttribute("class") ?? ""}">` : "nothing";
}

function moveFocus(pressed: Element | null): void {
  const focusable = pressed?.closest<HTMLElement>("input, textarea, select, button, a[href], [tabindex]");
  if (focusable) focusable.focus();
  else if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}
