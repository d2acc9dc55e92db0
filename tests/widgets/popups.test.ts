import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { Size } from "../../src/core/base/size";
import * as DropDownDiv from "../../src/core/widgets/drop_down_div";
import * as WidgetDiv from "../../src/core/widgets/widget_div";

/** Callbacks that write down when they run. */
function recorder() {
  const calls: string[] = [];
  const note = (name: string) => () => {
    calls.push(name);
  };
  return { calls, note };
}

beforeEach(() => {
  vi.useFakeTimers();
  WidgetDiv.createDom();
  DropDownDiv.createDom();
});

afterEach(() => {
  WidgetDiv.hide(true);
  DropDownDiv.hideWithoutAnimation();
});

describe("the widget container", () => {
  const page = { top: 0, left: 0, bottom: 600, right: 800 };
  const at = (left: number, top: number, right = left, bottom = top) => ({ left, top, right, bottom });

  function place() {
    const { left, top, height } = WidgetDiv.DIV.style;
    return [left, top, height].join(" ");
  }

  test.each([
    [
      "kept inside the page, above where it would pass the bottom",
      at(700, 550),
      150,
      false,
      "650px 450px 100px",
    ],
    ["as low as it fits", at(10, 499), 150, false, "10px 499px 100px"],
    ["above when it would just touch the bottom", at(10, 500), 150, false, "10px 400px 100px"],
    ["cut off at the top of the page", at(700, 40, 700, 560), 150, false, "650px 0px 40px"],
    ["never before the start of the page", at(700, 0), 900, false, "0px 0px 100px"],
    ["right to left it ends where its anchor ends", at(300, 0, 500, 20), 150, true, "350px 20px 100px"],
    ["right to left the end of the page wins", at(300, 0), 900, true, "-100px 0px 100px"],
  ])("beside an anchor: %s", (_name, anchor, width, rtl, expected) => {
    WidgetDiv.positionWithAnchor(page, anchor, { width, height: 100 }, rtl);
    expect(place()).toBe(expected);
  });

  test("on a scrolled page it stays in the visible part", () => {
    const visible = { top: 300, left: 0, bottom: 700, right: 800 };
    WidgetDiv.positionWithAnchor(visible, at(10, 340, 10, 680), { width: 150, height: 100 }, false);
    expect(place()).toBe("10px 300px 40px");
  });

  test("closes in two steps when its owner animates, and each step happens once", () => {
    const { calls, note } = recorder();
    const owner = {};
    WidgetDiv.show(owner, false, note("close"), note("finished"), 0.25);
    WidgetDiv.DIV.append("content");
    WidgetDiv.hideIfOwner({});
    expect(calls).toEqual([]);

    WidgetDiv.hideIfOwner(owner);
    vi.advanceTimersByTime(249);
    expect([calls, WidgetDiv.isVisible(), WidgetDiv.DIV.textContent]).toEqual([["close"], true, "content"]);
    vi.advanceTimersByTime(1);
    expect([calls, WidgetDiv.isVisible()]).toEqual([["close", "finished"], false]);
    expect([WidgetDiv.DIV.textContent, WidgetDiv.DIV.style.display]).toEqual(["", "none"]);

    WidgetDiv.show(owner, false, note("close"), note("finished"), 0.25);
    WidgetDiv.hide();
    WidgetDiv.hide();
    expect(WidgetDiv.isVisible()).toBe(false);
    vi.runAllTimers();
    expect(calls).toEqual(["close", "finished", "close", "finished"]);

    // An owner that goes while its text is saved closes the container once more.
    WidgetDiv.show(owner, false, () => WidgetDiv.hideIfOwner(owner), note("finished"), 0.25);
    WidgetDiv.hide(true);
    expect(WidgetDiv.isVisible()).toBe(false);
  });

  test("a new owner ends the one before at once, and stays", () => {
    const { calls, note } = recorder();
    WidgetDiv.show({}, false, note("close"), note("finished"), 0.25);
    const newOwner = {};
    WidgetDiv.show(newOwner, true, note("new close"));
    expect(calls).toEqual(["close", "finished"]);
    vi.runAllTimers();
    expect([WidgetDiv.isVisible(), WidgetDiv.DIV.style.direction]).toEqual([true, "rtl"]);
    WidgetDiv.hideIfOwner(newOwner);
    expect(calls).toEqual(["close", "finished", "new close"]);
  });

  test("moves along with a field when the window changes its size, and else closes", () => {
    WidgetDiv.show({ getScaledBBox_: () => at(30, 40, 90, 60), getSize: () => new Size(60, 32) }, false);
    WidgetDiv.repositionForWindowResize();
    expect([WidgetDiv.isVisible(), place()]).toEqual([true, "30px 40px 32px"]);
    WidgetDiv.show({}, false);
    WidgetDiv.repositionForWindowResize();
    expect(WidgetDiv.isVisible()).toBe(false);
  });
});

describe("the drop-down container", () => {
  let bounds: HTMLElement;

  function setBounds(left: number, top: number, width: number, height: number) {
    Object.assign(bounds.style, {
      position: "fixed",
      left: `${left}px`,
      top: `${top}px`,
      width: `${width}px`,
      height: `${height}px`,
    });
  }

  /** Gives the hidden container an outer size. */
  function fill(width: number, height: number) {
    const container = DropDownDiv.getContentDiv().parentElement as HTMLElement;
    container.style.cssText = `position: fixed; box-sizing: border-box; display: none; width: ${width}px; height: ${height}px`;
    return container;
  }

  beforeEach(() => {
    bounds = document.createElement("div");
    document.body.append(bounds);
    setBounds(0, 0, 800, 600);
    DropDownDiv.setBoundsElement(bounds);
  });

  afterEach(() => bounds.remove());

  test.each([
    ["below", [100, 300, 100, 250], 200, [0, 300, 0, 320, 92, -9, true]],
    ["above where there is no room below", [100, 550, 100, 500], 200, [0, 400, 0, 380, 92, 90, false]],
    ["below when it just fits", [400, 500, 400, 450], 200, [300, 500, 300, 500, 92, -9, true]],
    ["above when it just fits there", [400, 501, 400, 100], 200, [300, 0, 300, 0, 92, 90, false]],
    ["below where there is room nowhere", [400, 501, 400, 99], 200, [300, 501, 300, 501, 92, -9, true]],
    ["with its arrow inside at the left edge", [-50, 300, -50, 250], 200, [0, 300, 0, 320, 12, -9, true]],
    [
      "with its arrow inside at the right edge",
      [799, 300, 799, 250],
      200,
      [600, 300, 600, 320, 172, -9, true],
    ],
    ["from the left edge when it is too wide", [400, 300, 400, 250], 900, [0, 300, 0, 320, 392, -9, true]],
  ])("lies %s", (_name, [primaryX, primaryY, secondaryX, secondaryY], width, expected) => {
    fill(width, 100);
    const metrics = DropDownDiv.getPositionMetrics(primaryX, primaryY, secondaryX, secondaryY);
    const { initialX, initialY, finalX, finalY, arrowX, arrowY, arrowAtTop } = metrics;
    expect([initialX, initialY, finalX, finalY, arrowX, arrowY, arrowAtTop]).toEqual(expected);
  });

  test("tells its owner once that it closes, however it closes", () => {
    const { calls, note } = recorder();
    const owner = {};
    const container = fill(100, 50);

    expect(DropDownDiv.show(owner, 100, 100, 100, 50, note("hidden"))).toBe(true);
    expect(DropDownDiv.hideIfOwner({})).toBe(false);
    expect(DropDownDiv.hideIfOwner(owner)).toBe(true);
    expect([calls, DropDownDiv.isVisible(), container.style.opacity]).toEqual([["hidden"], true, "0"]);
    DropDownDiv.hideWithoutAnimation();
    expect([DropDownDiv.isVisible(), container.style.display]).toEqual([false, "none"]);

    DropDownDiv.show(owner, 100, 100, 100, 50, note("hidden again"));
    expect(container.style.opacity).toBe("1");
    DropDownDiv.hideWithoutAnimation();
    vi.runAllTimers();
    expect(calls).toEqual(["hidden", "hidden again"]);
  });

  test("a fade-out never closes what was opened meanwhile", () => {
    fill(100, 50);
    DropDownDiv.show({}, 100, 100, 100, 50);
    DropDownDiv.hide();
    vi.advanceTimersByTime(100);
    DropDownDiv.hide();
    DropDownDiv.show({}, 100, 100, 100, 50);
    vi.advanceTimersByTime(1000);
    expect(DropDownDiv.isVisible()).toBe(true);
  });
});
