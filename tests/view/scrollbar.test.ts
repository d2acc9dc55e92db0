import { beforeEach, describe, expect, test, vi } from "vitest";
import { Scrollbar, ScrollbarPair } from "../../src/core/view/workspace/scrollbar";
import type { Metrics, ScrollRatio } from "../../src/core/view/workspace/workspace_metrics";
import { openBareWorkspace } from "./bare_workspace";

// As on a device without touch, whatever the test browser reports.
Object.assign(Scrollbar, { scrollbarThickness: 11 });

const METRICS: Metrics = {
  viewWidth: 400,
  viewHeight: 300,
  viewLeft: 0,
  viewTop: 0,
  contentLeft: -200,
  contentTop: -100,
  contentWidth: 800,
  contentHeight: 600,
  absoluteLeft: 0,
  absoluteTop: 0,
};

let metrics: Metrics | null;
const setMetrics = vi.fn<(ratio: ScrollRatio) => void>();

beforeEach(() => {
  metrics = { ...METRICS };
  setMetrics.mockClear();
});

function open(RTL = false) {
  return openBareWorkspace({ RTL, getMetrics: () => metrics, setMetrics });
}

function bars() {
  return [...document.querySelectorAll(".tessaryScrollbarHorizontal, .tessaryScrollbarVertical")].map(
    (bar) => {
      const handle = bar.querySelector(".tessaryScrollbarHandle");
      const along = bar.classList.contains("tessaryScrollbarHorizontal") ? ["width", "x"] : ["height", "y"];
      return {
        place: (bar as SVGElement).style.transform,
        track: Number(bar.getAttribute(along[0])),
        handle: along.map((attribute) => Number(handle?.getAttribute(attribute))),
      };
    },
  );
}

function cornerPlace() {
  const corner = document.querySelector(".tessaryBubbleCanvas")?.nextElementSibling;
  return [corner?.getAttribute("x"), corner?.getAttribute("y")];
}

function press(element: Element | null, x: number, y: number, button = 0) {
  const event = new MouseEvent("mousedown", {
    clientX: x,
    clientY: y,
    button,
    bubbles: true,
    cancelable: true,
  });
  element?.dispatchEvent(event);
}

function movePointer(type: string, x: number, y: number) {
  document.dispatchEvent(new MouseEvent(type, { clientX: x, clientY: y }));
}

describe("the pair", () => {
  test.each([
    { RTL: false, horizontal: "0.5px, 288.5px", vertical: "388.5px, 0.5px", corner: ["388.5", "288.5"] },
    { RTL: true, horizontal: "11.5px, 288.5px", vertical: "0.5px, 0.5px", corner: ["0.5", "288.5"] },
  ])("stands at the view's edges, right to left $RTL", ({ RTL, horizontal, vertical, corner }) => {
    new ScrollbarPair(open(RTL)).resize();
    expect(bars()).toEqual(
      // Each bar goes right behind the drawing, so the second stands first.
      [
        { place: `translate(${vertical})`, track: 288, handle: [144, 48] },
        { place: `translate(${horizontal})`, track: 388, handle: [194, 97] },
      ],
    );
    expect(cornerPlace()).toEqual(corner);
  });

  test("measures again only what changed", () => {
    const pair = new ScrollbarPair(open());
    pair.resize();
    setMetrics.mockClear();
    pair.resize();
    expect(setMetrics).not.toHaveBeenCalled();
    metrics = { ...METRICS, contentHeight: 700 };
    pair.resize();
    expect(setMetrics.mock.calls).toEqual([[{ y: 100 / 700 }]]);
    metrics = null;
    expect(() => pair.resize()).not.toThrow();
  });

  test("scrolls both ways in one step", () => {
    const pair = new ScrollbarPair(open());
    pair.resize();
    setMetrics.mockClear();
    pair.set(400, 300);
    expect(setMetrics.mock.calls).toEqual([[{ x: 0.5, y: 0.5 }]]);
    expect(() => pair.hScroll.setVisible(false)).toThrow("Unable to toggle visibility of paired scrollbars.");
  });
});

describe("a handle", () => {
  function openAt50() {
    const workspace = open();
    const pair = new ScrollbarPair(workspace);
    pair.resize();
    pair.hScroll.set(50 / pair.hScroll.ratio_);
    setMetrics.mockClear();
    return workspace;
  }
  const handle = () => document.querySelector(".tessaryScrollbarHorizontal .tessaryScrollbarHandle");

  test("follows the pointer as far as its track goes", () => {
    openAt50();
    press(handle(), 100, 290);
    movePointer("mousemove", 130, 0);
    movePointer("mousemove", 400, 0);
    movePointer("mouseup", 400, 0);
    movePointer("mousemove", 100, 0);
    expect(setMetrics.mock.calls).toEqual([[{ x: 80 / 388 }], [{ x: 194 / 388 }]]);
  });

  test("a press that finds a lost drag ends it with its surface", () => {
    const workspace = openAt50();
    const reset = vi.spyOn(workspace, "resetDragSurface");
    press(handle(), 100, 290);
    press(document.querySelector(".tessaryScrollbarVertical .tessaryScrollbarBackground"), 390, 10);
    expect(reset).toHaveBeenCalledTimes(1);
    setMetrics.mockClear();
    movePointer("mousemove", 130, 0);
    expect(setMetrics).not.toHaveBeenCalled();
  });

  test("jumps by a page at a press beside it, not at one of the right button", () => {
    openAt50();
    const track = document.querySelector(".tessaryScrollbarHorizontal .tessaryScrollbarBackground");
    const left = track?.getBoundingClientRect().left ?? 0;
    press(track, left + 300, 290, 2);
    expect(setMetrics).not.toHaveBeenCalled();
    press(track, left + 300, 290);
    press(track, left + 5, 290);
    press(track, left + 5, 290);
    expect(setMetrics.mock.calls.map(([{ x = 0 }]) => (x * 388).toFixed(1))).toEqual(["194.0", "9.7", "0.0"]);
  });
});

test("a palette's bar is there only while its content is longer than its track", () => {
  const bar = new Scrollbar(open(), true, false, "tessaryFlyoutScrollbar");
  bar.set(Number.POSITIVE_INFINITY);
  expect(setMetrics).toHaveBeenLastCalledWith({ x: 0 });
  bar.resize();
  bar.set(Number.POSITIVE_INFINITY);
  expect(setMetrics).toHaveBeenLastCalledWith({ x: 199.5 / 399 });

  const display = () => document.querySelector(".tessaryFlyoutScrollbar")?.getAttribute("display");
  metrics = { ...METRICS, contentWidth: 399 };
  bar.resize();
  expect([bar.isVisible(), display()]).toEqual([false, "none"]);
  metrics = { ...METRICS };
  bar.resize();
  expect(display()).toBe("block");
  bar.setContainerVisible(false);
  expect(display()).toBe("none");

  setMetrics.mockClear();
  bar.setOrigin(0, 0);
  bar.resize();
  expect(setMetrics).not.toHaveBeenCalled();
  bar.setOrigin(10, 20);
  bar.resize();
  expect(bars()[0].place).toBe("translate(10.5px, 308.5px)");
});
