import { now } from "../core/base/clock";
import { LONGPRESS } from "../core/base/constants";
import { state } from "./state";

/**
 * Browsers make a click of a tap only while no other finger is on the screen: the thumb that holds the tablet would keep
 * the buttons from answering.
 */
export function answerBesideThumb(): void {
  document.addEventListener("touchstart", (press) => {
    const pressed = (press.target as Element).closest<HTMLElement>("button, .tessaryMenuItem");
    // The keys of the number pad take their touches themselves.
    if (!pressed || press.touches.length < 2 || press.defaultPrevented) return;
    // What comes down beside a hand that moves something is its palm.
    if (state.workspace?.isDragging()) return;
    const start = now();
    const answer = (release: TouchEvent) => {
      // The other thumb, which holds the tablet too, is no tap.
      if (now() - start < LONGPRESS) clickUnlessLeft(pressed, release);
    };
    pressed.addEventListener("touchend", answer, { once: true });
  });
}

function clickUnlessLeft(pressed: HTMLElement, release: TouchEvent): void {
  const { clientX, clientY } = release.changedTouches[0];
  if (!pressed.contains(document.elementFromPoint(clientX, clientY))) return;
  // Should the thumb have gone meanwhile, this is the only click.
  release.preventDefault();
  pressed.click();
}
