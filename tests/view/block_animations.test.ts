import { expect, test, vi } from "vitest";
import * as utils from "../../src/core/base/utils";
import { type DisposeClone, disposeUiStep_ } from "../../src/core/view/block/block_animations";

test.each([
  ["left to right", false, ["translate(100,40) scale(0.5)", "translate(107.2,57.6) scale(0.3)"]],
  ["right to left", true, ["translate(100,40) scale(0.5)", "translate(92.8,57.6) scale(0.3)"]],
])("a deleted block's copy shrinks away, %s", (_name, rtl, transforms) => {
  vi.useFakeTimers();
  const element = utils.createSvgElement("g", {}, document.body);
  const clone: DisposeClone = { element, x0: 100, y0: 40, width: 72, height: 88 };
  const start = performance.now();
  const after = (milliseconds: number) => {
    vi.advanceTimersByTime(start + milliseconds - performance.now());
    return element.isConnected ? element.getAttribute("transform") : null;
  };
  disposeUiStep_(clone, rtl, start, 0.5);
  expect([element.getAttribute("transform"), after(60)]).toEqual(transforms);
  expect(after(150)).toContain("scale(0)");
  expect(after(160)).toBeNull();
  expect(vi.getTimerCount()).toBe(0);
});
