import { afterEach, beforeEach, expect, test, vi } from "vitest";
import * as Tooltip from "../../src/core/widgets/tooltip";
import * as WidgetDiv from "../../src/core/widgets/widget_div";

const block = { tooltip: "Moves the robot forward" as string | (() => string), RTL: false };
const otherBlock = { tooltip: "Stops the robot" };

function source(tooltip: object): HTMLElement {
  const element = Object.assign(document.createElement("div"), { tooltip });
  document.body.append(element);
  Tooltip.bindMouseEvents(element);
  return element;
}

function point(type: string, element: Element, x = 0, y = 0): void {
  element.dispatchEvent(new MouseEvent(type, { clientX: x, clientY: y, bubbles: true }));
}

function hover(element: Element, x = 300, y = 200): void {
  point("mouseover", element, x, y);
  point("mousemove", element, x, y);
}

let outline: HTMLElement;
let label: HTMLElement;
let other: HTMLElement;

beforeEach(() => {
  vi.useFakeTimers();
  document.body.replaceChildren();
  Tooltip.createDom();
  WidgetDiv.createDom();
  // The containers are made once for each page; the test before has emptied this one.
  document.body.append(Tooltip.DIV as HTMLElement, WidgetDiv.DIV);
  Object.assign((Tooltip.DIV as HTMLElement).style, { position: "absolute", display: "none" });
  outline = source(block);
  label = source(block);
  other = source(otherBlock);
});

afterEach(() => {
  Tooltip.unblock();
  point("mouseout", outline);
  vi.runAllTimers();
});

test("shows after the pointer has rested, and goes for good when it moves on", () => {
  hover(outline);
  vi.advanceTimersByTime(749);
  expect(Tooltip.visible).toBe(false);
  vi.advanceTimersByTime(1);
  expect(Tooltip.visible).toBe(true);
  expect(Tooltip.DIV?.style).toMatchObject({ left: "300px", top: "210px", display: "block" });
  expect(Tooltip.DIV?.textContent).toBe("Moves the robot forward");

  point("mousemove", outline, 310, 200);
  expect(Tooltip.visible).toBe(true);
  point("mousemove", outline, 311, 200);
  expect(Tooltip.visible).toBe(false);
  point("mousemove", outline, 311, 200);
  vi.advanceTimersByTime(2000);
  expect(Tooltip.visible).toBe(false);
});

test("stays between elements of one block, and changes with the block", () => {
  hover(outline);
  vi.advanceTimersByTime(750);
  point("mouseout", outline);
  point("mouseover", label);
  vi.advanceTimersByTime(10);
  expect(Tooltip.visible).toBe(true);

  point("mouseout", label);
  hover(other);
  expect(Tooltip.visible).toBe(false);
  vi.advanceTimersByTime(750);
  expect(Tooltip.DIV?.textContent).toBe("Stops the robot");

  point("mouseout", other);
  vi.advanceTimersByTime(1);
  expect(Tooltip.visible).toBe(false);
});

test("shows nothing while a pointer is pressed or an editor is open", () => {
  hover(outline);
  Tooltip.block();
  vi.advanceTimersByTime(750);
  hover(outline);
  vi.advanceTimersByTime(750);
  expect(Tooltip.visible).toBe(false);

  Tooltip.unblock();
  WidgetDiv.show({}, false);
  hover(outline);
  vi.advanceTimersByTime(750);
  expect(Tooltip.visible).toBe(false);
  WidgetDiv.hide();
});

test("shows each line as text, never as markup, and asks a function only then", () => {
  const text = vi.fn(() => `<b>${"word ".repeat(24)}`);
  block.tooltip = text;
  hover(outline, 1275, 799);
  expect(text).not.toHaveBeenCalled();
  vi.advanceTimersByTime(750);
  block.tooltip = "Moves the robot forward";

  const div = Tooltip.DIV as HTMLElement;
  expect(div.querySelector("b")).toBeNull();
  expect(div.childElementCount).toBeGreaterThan(1);
  const { right, bottom } = div.getBoundingClientRect();
  expect(right).toBeCloseTo(document.documentElement.clientWidth - 10, 0);
  expect(bottom).toBeCloseTo(789, 0);
});
