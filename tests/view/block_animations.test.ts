import { afterEach, beforeEach, expect, test, vi } from "vitest";
import * as clock from "../../src/core/base/clock";
import * as utils from "../../src/core/base/utils";
import { type DisposeClone, disposeUiStep_ } from "../../src/core/view/block_animations";

vi.mock("../../src/core/base/clock", { spy: true });

let time = 0;

beforeEach(() => {
  vi.useFakeTimers();
  time = 1000;
  vi.mocked(clock.now).mockImplementation(() => time);
});

afterEach(() => vi.mocked(clock.now).mockReset());

test.each([
  ["left to right", false, ["translate(100,40) scale(0.5)", "translate(109,62) scale(0.25)"]],
  ["right to left", true, ["translate(100,40) scale(0.5)", "translate(91,62) scale(0.25)"]],
])("a deleted block's copy shrinks away, %s", (_name, rtl, transforms) => {
  const element = utils.createSvgElement("g", {}, document.body);
  const clone: DisposeClone = { element, x0: 100, y0: 40, width: 72, height: 88 };
  const after = (milliseconds: number) => {
    time = 1000 + milliseconds;
    vi.advanceTimersByTime(10);
    return element.isConnected ? element.getAttribute("transform") : null;
  };
  disposeUiStep_(clone, rtl, time, 0.5);
  expect([element.getAttribute("transform"), after(75)]).toEqual(transforms);
  expect(after(150)).toContain("scale(0)");
  expect(after(151)).toBeNull();
  expect(vi.getTimerCount()).toBe(0);
});
