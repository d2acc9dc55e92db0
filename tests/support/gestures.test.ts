import { beforeEach, describe, expect, test } from "vitest";
import { Hand } from "./gestures";

const EVENTS =
  "mouseenter mouseleave mousedown mousemove mouseup click contextmenu touchstart touchmove touchend";

let seen: string[];
let box: HTMLElement;

beforeEach(() => {
  seen = [];
  document.body.innerHTML = `<div style="position: fixed; left: 20px; top: 20px; width: 50px; height: 50px"></div>`;
  box = document.body.firstElementChild as HTMLElement;
  for (const name of EVENTS.split(" ")) box.addEventListener(name, () => seen.push(name));
});

describe("a hand", () => {
  test.each([
    ["mouse", "mouseenter mousemove mousedown mousemove mouseleave"],
    ["pen", "mouseenter mousemove mousedown mousemove mouseleave"],
    ["touch", "touchstart touchmove touchmove touchend"],
  ] as const)("drags with the events of a %s", (device, events) => {
    new Hand(device).press(box).move(60, 0, 3).release();
    expect([...new Set(seen)].join(" ")).toBe([...new Set(events.split(" "))].join(" "));
  });

  test("clicks after a tap unless the page has handled the touch", () => {
    new Hand("touch").tap(box);
    expect(seen).toEqual(["touchstart", "touchend", "mousemove", "mousedown", "mouseup", "click"]);
    seen = [];
    box.addEventListener("touchstart", (event) => event.preventDefault());
    new Hand("touch").tap(box);
    expect(seen).toEqual(["touchstart", "touchend"]);
  });

  test("reports every finger on the screen", () => {
    const counts: number[][] = [];
    for (const name of ["touchstart", "touchmove", "touchend"] as const) {
      box.addEventListener(name, ({ touches, changedTouches }) => {
        counts.push([touches.length, changedTouches.length]);
      });
    }
    const first = new Hand("touch").press(box);
    new Hand("touch").press({ x: 30, y: 30 }).release();
    first.release();
    expect(counts).toEqual([
      [1, 1],
      [2, 1],
      [1, 1],
      [0, 1],
    ]);
  });

  test("refuses to press what is covered", () => {
    document.body.insertAdjacentHTML("beforeend", `<p style="position: fixed; inset: 0; margin: 0"></p>`);
    expect(() => new Hand().press(box)).toThrow("Nobody can press");
  });
});
