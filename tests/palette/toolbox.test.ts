import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import type { Flyout } from "../../src/core/palette/flyout_base";
import type { Toolbox } from "../../src/core/palette/toolbox";
import type { InjectionOptions } from "../../src/core/view/options";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { Hand } from "../support/gestures";
import { load } from "../support/projects";
import { block, settle } from "../support/test_blocks";
import { blocksOf, elements, openPalette } from "./palettes";

let workspace: WorkspaceSvg;
let toolbox: Toolbox;
let palette: Flyout;

function open(markup: string, options: InjectionOptions = {}): void {
  ({ workspace, palette } = openPalette(markup, { horizontalLayout: false, ...options }));
  toolbox = workspace.getToolbox() as Toolbox;
}

afterEach(() => settle());

const category = (id: string, attributes = "", count = 6) =>
  `<category id="${id}" name="the ${id}" ${attributes}>${block("stop", "").repeat(count)}</category>`;
const selected = () => toolbox.getSelectedCategoryId();
const item = (id: string) => document.querySelector(`.zorbicCategoryId-${id}`) as HTMLElement;
const nextFrame = () => new Promise(requestAnimationFrame);

async function untilStill(): Promise<void> {
  while (palette.scrollTarget !== null) await nextFrame();
}

describe("choosing", () => {
  beforeEach(() => open(category("one") + category("two") + category("three")));

  test.each(["mouse", "touch"] as const)(
    "with a %s: the palette goes there, and selects nothing on the way",
    async (device) => {
      expect([selected(), palette.getScrollPos()]).toEqual(["one", 0]);
      new Hand(device).tap(item("three"));
      const passed = new Set();
      while (palette.scrollTarget !== null) {
        passed.add(selected());
        await nextFrame();
      }
      expect([...passed]).toEqual(["three"]);
      expect(palette.getScrollPos()).toBeCloseTo(toolbox.getCategoryPositionById("three") as number, 0);
      expect(document.querySelectorAll(".categorySelected")).toHaveLength(1);
    },
  );

  test("by a second finger, while the first one's work goes on to its end", () => {
    const first = new Hand("touch").press({ x: 800, y: 300 });
    new Hand("touch").tap(item("two"));
    expect([selected(), !!workspace.currentGesture_]).toEqual(["two", true]);
    first.release();
    expect(workspace.currentGesture_).toBeNull();
  });

  test("a finger that scrolled the menu chooses nothing", () => {
    // So the browser ends a touch that it took for scrolling.
    item("three").dispatchEvent(new TouchEvent("touchend", { bubbles: true, cancelable: false }));
    expect(selected()).toBe("one");
  });

  test("by scrolling: the category at the top of the palette", () => {
    const start = toolbox.getCategoryPositionByName("the two") as number;
    palette.setScrollPos(start - 1);
    expect(selected()).toBe("one");
    palette.setScrollPos(start);
    expect(selected()).toBe("two");
    expect(toolbox.getCategoryScrollOffset()).toBeCloseTo(0);
  });

  test("a new variable leaves the choice and the view; new categories begin again", async () => {
    toolbox.setSelectedCategoryById("three");
    await untilStill();
    const before = palette.getScrollPos();
    workspace.createVariable("new");
    expect([selected(), palette.getScrollPos()]).toEqual(["three", expect.closeTo(before)]);
    workspace.updateToolbox(`<xml>${category("four")}${category("three")}</xml>`);
    expect(selected()).toBe("four");
    expect(document.querySelectorAll(".categorySelected")).toHaveLength(1);
  });

  test("the wheel ends the way to a category, and so does the end of the palette", async () => {
    toolbox.scrollToCategoryById("three");
    palette
      .getWorkspace()
      .getParentSvg()
      .dispatchEvent(new WheelEvent("wheel", { cancelable: true }));
    expect(palette.scrollTarget).toBeNull();
    palette.scrollTarget = 1e6;
    palette.stepScrollAnimation();
    await expect.poll(() => palette.scrollTarget).toBeNull();
  });
});

test("an animated scroll covers 0.3 of the way in each frame and ends exactly", () => {
  open(category("one", "", 20));
  const frame = vi.spyOn(window, "requestAnimationFrame").mockReturnValue(1);
  const places: number[] = [];
  palette.scrollTo(100);
  while (palette.scrollTarget !== null) {
    places.push(palette.getScrollPos());
    palette.stepScrollAnimation();
  }
  expect(places.slice(0, 4)).toEqual([30, 51, 65.7, 75.99].map((place) => expect.closeTo(place)));
  expect([places.length, palette.getScrollPos()]).toEqual([13, expect.closeTo(100, 8)]);
  expect(frame).toHaveBeenCalledTimes(13);
});

test("labels at 12, 300 and 700: at scale 0.5 the second category begins at 150 pixels", () => {
  open(category("a") + category("b") + category("c"));
  for (const [index, y] of [12, 300, 700].entries()) palette.buttons_[index].moveTo(0, y);
  palette.recordCategoryScrollPositions_();
  expect(["a", "b", "c"].map((id) => toolbox.getCategoryLengthById(id))).toEqual([288, 400, 0]);
  palette.getWorkspace().scale = 0.5;
  toolbox.clearSelection();
  const at = (pixels: number) => {
    palette.selectCategoryByScrollPosition(pixels);
    return selected();
  };
  expect([at(0), at(149), at(150)]).toEqual([null, "a", "b"]);
});

test("a category without an id goes by its name", async () => {
  const nameless = `<category>${block("stop", "").repeat(9)}</category>`;
  open(category("one") + nameless.replace(">", ' name="two">') + category("three") + nameless);
  const items = document.querySelectorAll(".zorbicCategoryMenuItem");
  new Hand().tap(items[1]);
  await untilStill();
  expect(palette.getScrollPos()).toBeCloseTo(toolbox.getCategoryPositionByName("two") as number, 0);
  const selectedAt = (name: string) => {
    toolbox.setFlyoutScrollPos(toolbox.getCategoryPositionByName(name) as number);
    return toolbox.getSelectedCategoryName();
  };
  expect([selectedAt("the one"), selectedAt("two")]).toEqual(["the one", "two"]);
  new Hand().tap(items[3]);
  expect([toolbox.getSelectedCategoryName(), palette.scrollTarget]).toEqual([null, null]);
  expect(toolbox.HtmlDiv?.textContent).not.toMatch(/null|undefined/);
  expect(palette.buttons_.map((label) => label.getText())).toEqual(["the one", "two", "the three", ""]);
});

test("what the page registers once it has the workspace fills and runs its palette", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  open('<category custom="OURS"/><category><button text="Go" callbackKey="GO"/></category>');
  const go = vi.fn();
  workspace.registerButtonCallback("GO", go);
  workspace.registerToolboxCategoryCallback("OURS", () => elements(block("stop", "")));
  expect(blocksOf(palette).map(({ type }) => type)).toEqual(["stop"]);
  new Hand().tap(document.querySelector(".tessaryFlyoutButton") as Element);
  expect(go).toHaveBeenCalledTimes(1);
  await settle();
  expect(warn).not.toHaveBeenCalled();
});

test("the palette is drawn once for all variables that a project brings, and for the undo of it", async () => {
  open('<category custom="OURS"/>');
  const fill = vi.fn(() => elements(block("stop", "")));
  workspace.registerToolboxCategoryCallback("OURS", fill);
  const variables = '<variables><variable type="">x</variable><variable type="">y</variable></variables>';
  const times = async (action: () => void) => {
    await settle();
    fill.mockClear();
    action();
    return fill.mock.calls.length;
  };
  expect(await times(() => load(workspace, variables))).toBe(1);
  expect(await times(() => load(workspace, variables))).toBe(0);
  expect(await times(() => workspace.undo(false))).toBe(1);
});

test("the menu shows separators, colours, icons and pictures", () => {
  open(
    [
      '<category name="a" colour="#4C97FF" secondaryColour="#112233" iconClass="star" iconURI="a.png"/><sep/>',
      '<category name="b" colour="120" iconURI="b.png"/>',
      '<category name="c" secondaryColour="#112233"/>',
      "<label text='no category'/>",
    ].join(""),
  );
  const bubbles = [...document.querySelectorAll<HTMLElement>(".zorbicCategoryItemBubble")];
  const colours = bubbles.map(({ style }) =>
    ["", "Dark"].map((end) => style.getPropertyValue(`--bubbleColor${end}`)),
  );
  expect(colours).toEqual([
    ["#4C97FF", "#112233"],
    ["#5ba65b", "#5ba65b"],
    ["#000000", "#000000"],
  ]);
  expect(bubbles.map(({ style }) => style.backgroundImage)).toEqual(["", 'url("b.png")', ""]);
  expect(bubbles[0].querySelector("i.star")).not.toBeNull();
  expect(document.querySelectorAll(".zorbicCategorySeparator")).toHaveLength(1);
});

test.each([
  [{ toolboxPosition: "start" }, { menu: [0, 60], palette: [60, 310] }],
  [{ toolboxPosition: "end" }, { menu: [940, 1000], palette: [690, 940] }],
])("a column of categories stands beside its palette: %o", (options, expected) => {
  open(category("one"), options);
  const sides = (element: Element | null) => {
    const { left, right } = (element as Element).getBoundingClientRect();
    return [left, right];
  };
  expect({
    menu: sides(toolbox.HtmlDiv),
    palette: sides(palette.getWorkspace().getParentSvg()),
  }).toEqual(expected);
});

test("a row of categories stands above its palette, and blocks come out of that one", () => {
  open(category("one"), { horizontalLayout: true });
  expect(palette.getWorkspace().getParentSvg().getBoundingClientRect().top).toBeCloseTo(toolbox.getHeight());
  const [stop] = blocksOf(palette);
  new Hand("touch").press(stop.getSvgRoot()).move(0, 200).release();
  expect(workspace.getTopBlocks()).toHaveLength(1);
  toolbox.populate_(elements("<group/>")[0]);
  expect([selected(), blocksOf(palette)]).toEqual([null, []]);
});
