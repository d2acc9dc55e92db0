import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { Colours } from "../../src/core/base/colours";
import { DELETE_AREA_NONE, DELETE_AREA_TOOLBOX } from "../../src/core/base/constants";
import { Tessary } from "../../src/core/base/tessary";
import { Field } from "../../src/core/fields/field";
import { inject } from "../../src/core/inject";
import "../../src/core/palette/flyout_horizontal";
import { workspaces } from "../../src/core/model/workspace_db";
import * as Xml from "../../src/core/model/xml";
import type { BlockSvg } from "../../src/core/view/block/block_svg";
import type { InjectionOptions } from "../../src/core/view/options";
import { installHorizontalRenderer } from "../../src/core/view/renderers/block_render_svg_horizontal";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import * as DropDownDiv from "../../src/core/widgets/drop_down_div";
import * as WidgetDiv from "../../src/core/widgets/widget_div";
import { bodyOf } from "../support/editor";
import { Hand } from "../support/gestures";
import { at, block, find, load, slotBlock } from "../support/test_blocks";

const zoom = { wheel: true, startScale: 0.9, maxScale: 3, minScale: 0.3, scaleSpeed: 1.2 };

let host: HTMLElement;

beforeEach(() => {
  installHorizontalRenderer();
  vi.spyOn(console, "log").mockImplementation(() => {});
  host = document.createElement("div");
  host.id = "host";
  host.style.cssText = "width: 800px; height: 600px";
  document.body.replaceChildren(host);
});

function open(options: InjectionOptions = {}): WorkspaceSvg {
  return inject(host, { sounds: false, media: "m/", ...options });
}

/** As the editor page has it. */
const PALETTE = `<xml><block type="start"></block><block type="forward"></block></xml>`;
const CATEGORIES = `<xml><category id="c" name="c"><block type="start"></block></category></xml>`;
const pageOptions = {
  toolbox: PALETTE,
  horizontalLayout: true,
  toolboxPosition: "start",
  scrollbars: false,
  zoom,
};

function childClasses(element: Element | null | undefined): string[] {
  return [...(element?.children ?? [])].map(
    (child) => `${child.tagName} ${child.getAttribute("class") ?? ""}`,
  );
}

describe("inject", () => {
  test("builds the editor's layers, the canvas clear of the palette", () => {
    const workspace = open(pageOptions);
    expect(childClasses(workspace.getInjectionDiv())).toEqual([
      "svg tessarySvg",
      "svg tessaryFlyout",
      "svg tessaryScrollbarHorizontal tessaryFlyoutScrollbar",
      "svg tessaryBlockDragSurface",
      "svg tessaryWsDragSurface tessaryOverflowVisible",
    ]);
    expect(childClasses(document.querySelector(".tessarySvg > .tessaryWorkspace"))).toEqual([
      "rect tessaryMainBackground",
      "g tessaryBlockCanvas",
      "g tessaryBubbleCanvas",
    ]);
    const height = workspace.getFlyout()?.height_;
    expect(height).toBeGreaterThan(50);
    expect(workspace.getCanvas().getAttribute("transform")).toBe(`translate(0,${height}) scale(0.9)`);
    expect(workspace.isDeleteArea({ clientX: 5000, clientY: -5000 })).toBe(DELETE_AREA_TOOLBOX);
    expect(workspace.isDeleteArea({ clientX: 10, clientY: 590 })).toBe(DELETE_AREA_NONE);
  });

  test("changes the blocks of the palette, but no palette into categories", () => {
    const workspace = open(pageOptions);
    workspace.updateToolbox(`<xml><block type="stop"></block></xml>`);
    const shown = workspace.getFlyout()?.getWorkspace().getTopBlocks();
    expect(shown?.map((top) => top.type)).toEqual(["stop"]);
    expect(() => workspace.updateToolbox("<xml><category/></xml>")).toThrow(
      "Existing toolbox has no categories.",
    );
    expect(() => workspace.updateToolbox(null)).toThrow("Can't nullify an existing toolbox.");
    expect(() => open().updateToolbox("<xml/>")).toThrow("Existing toolbox is null.");
  });

  test("measures texts again once the page's font has arrived", () => {
    open();
    Field.cacheWidths_?.set("text", 1);
    document.fonts.dispatchEvent(new Event("loadingdone"));
    expect(Field.cacheWidths_?.size).toBe(0);
  });

  test("finds its host by element, id or selector, and only in the page", () => {
    for (const place of [host, "host", "body > div"]) {
      const workspace = inject(place, { sounds: false });
      expect(workspace.getInjectionDiv().parentElement).toBe(host);
      expect(Tessary.mainWorkspace).toBe(workspace);
    }
    const elsewhere = document.createElement("div");
    expect(() => inject(elsewhere)).toThrow("Error: container is not in current document.");
    expect(() => inject("nowhere")).toThrow("Error: container is not in current document.");
  });

  test.each(["%", "<category>%</category>"])(
    "leaves nothing behind when a block is unknown, in %s",
    (place) => {
      const before = open();
      const known = new Set(workspaces.keys());
      const toolbox = `<xml>${place.replace("%", `<block type="stop"/><block type="nowhere"/>`)}</xml>`;
      expect(() => open({ toolbox, scrollbars: true })).toThrow("nowhere");
      expect([...host.children]).toEqual([before.getInjectionDiv()]);
      expect(Tessary.mainWorkspace).toBe(before);
      expect(new Set(workspaces.keys())).toEqual(known);
    },
  );

  test("keeps the ids of two editors apart", () => {
    const ids = [open(), open()].map((workspace) =>
      [...workspace.getParentSvg().querySelectorAll("defs [id]")].map((element) => element.id),
    );
    expect(new Set(ids.flat()).size).toBe(8);
    for (const digits of ids.map((own) => own.map((id) => id.replace(/^\D+/, "")))) {
      expect(new Set(digits).size).toBe(1);
    }
  });

  test("keeps one key handler for all editors of a page", () => {
    open();
    const workspace = open();
    const undo = vi.spyOn(workspace, "undo");
    document.dispatchEvent(new KeyboardEvent("keydown", { keyCode: 90, ctrlKey: true }));
    expect(undo).toHaveBeenCalledTimes(1);
  });

  test("fits the drawing to its container, until the editor is disposed of", () => {
    const workspace = open();
    const svg = workspace.getParentSvg();
    expect([svg.getAttribute("width"), svg.getAttribute("height")]).toEqual(["800px", "600px"]);
    host.style.width = "500px";
    window.dispatchEvent(new Event("resize"));
    expect(svg.getAttribute("width")).toBe("500px");
    workspace.dispose();
    expect(host.children).toHaveLength(0);
    host.style.width = "400px";
    window.dispatchEvent(new Event("resize"));
    expect(svg.getAttribute("width")).toBe("500px");
  });

  test("follows its element, but measures nothing in a drag", async () => {
    const workspace = open({ horizontalLayout: true });
    load(workspace, block("forward", "a", "", at(100, 100)));
    const width = () => workspace.getParentSvg().getAttribute("width");
    host.style.width = "500px";
    await expect.poll(() => width()).toBe("500px");

    const hand = new Hand().press(bodyOf(find(workspace, "a"))).move(20, 20);
    const measure = vi.spyOn(Element.prototype, "getBoundingClientRect");
    host.style.width = "400px";
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    expect([width(), measure.mock.calls]).toEqual(["500px", []]);
    hand.release();
    await expect.poll(() => width()).toBe("400px");

    new Hand("touch").tap(slotBlock(find(workspace, "a"))?.getSvgRoot() as Element);
    expect([WidgetDiv.isVisible(), DropDownDiv.isVisible()]).toEqual([true, true]);
    // As a tab that closes.
    host.style.display = "none";
    await expect.poll(() => [WidgetDiv.isVisible(), DropDownDiv.isVisible()]).toEqual([false, false]);
    expect(width()).toBe("400px");
  });

  test("doesn't grow for ever where the page brings no styles for it", async () => {
    const workspace = open({ css: false });
    const heights = [];
    for (let frame = 0; frame < 6; frame++) {
      await new Promise(requestAnimationFrame);
      heights.push(workspace.getParentSvg().getAttribute("height"));
    }
    expect(heights[5]).toBe(heights[2]);
  });

  test("gives the keys back to the other editor when the one used last goes", () => {
    const [first, last] = [open(), open()];
    const undo = vi.spyOn(first, "undo");
    last.dispose();
    document.dispatchEvent(new KeyboardEvent("keydown", { keyCode: 90, ctrlKey: true }));
    expect(undo).toHaveBeenCalledTimes(1);
    first.dispose();
    expect(Tessary.mainWorkspace).toBeNull();
  });

  test("loads the sounds at the first touch of the page", () => {
    const play = vi.spyOn(HTMLMediaElement.prototype, "play").mockRejectedValue(new Error("refused"));
    open({ sounds: true });
    expect(play).not.toHaveBeenCalled();
    document.dispatchEvent(new MouseEvent("mousemove"));
    document.dispatchEvent(new MouseEvent("mousemove"));
    expect(play).toHaveBeenCalledTimes(2);
  });
});

describe("the style sheet", () => {
  const before = structuredClone({ workspace: Colours.workspace });
  afterEach(() => Colours.overrideColours(before));

  test("is one, first in the head, with the editor's own pictures and colours", () => {
    const colours = { workspace: "#123456", text: "$&" };
    const text = Colours.text;
    open({ colours });
    open({ colours });
    Colours.overrideColours({ text });
    const sheets = [...document.querySelectorAll("style")].filter((style) =>
      style.textContent.includes("tessaryDraggable"),
    );
    expect(sheets).toEqual([document.head.firstElementChild]);
    const [{ sheet, textContent }] = sheets;
    expect(sheet?.cssRules[0].cssText).toBe(".tessaryDraggable { }");
    expect(textContent).toContain("m/handdelete.cur");
    expect(textContent).toContain("#123456");
    expect(textContent).toContain("fill: $&;");
    expect(textContent).not.toMatch(/\$colour_|<<<PATH>>>/);
  });

  test("lets the right one of competing rules win", () => {
    const workspace = open();
    const canvas = workspace.getCanvas();
    const look = (classNames: string, inner = "") => {
      canvas.innerHTML = `<g class="${classNames}"><text class="${inner}"/></g>`;
      const group = canvas.firstElementChild as Element;
      return [getComputedStyle(group), getComputedStyle(group.firstElementChild as Element)];
    };
    const dark = "rgb(87, 94, 117)";
    const white = "rgb(255, 255, 255)";
    expect(look("", "tessaryText")[1].fill).toBe(white);
    expect(look("tessaryEditableText", "tessaryText")[1].fill).toBe(dark);
    expect(look("tessaryEditableText", "tessaryText tessaryDropdownText")[1].fill).toBe(white);
    expect(look("", "tessaryText tessaryTextTruncated")[1].fontSize).toBe("14.6667px");
    expect(look("tessaryDraggable")[0].cursor).toBe("grab");
    expect(look("tessaryDraggable tessaryDragging")[0].cursor).toBe("grabbing");
    const [dropped, inside] = look(
      "tessaryDraggable tessaryDragging tessaryDraggingDelete",
      "tessaryDragging",
    );
    expect(dropped.cursor).toContain("handdelete.cur");
    expect(inside.cursor).toBe(dropped.cursor);
  });

  test("leaves the look to the page when told so", () => {
    open({ css: false });
    expect(document.head.firstElementChild?.textContent.trim()).toBe(".tessaryDraggable {}");
  });
});

describe("without scrollbars", () => {
  function wheel(workspace: WorkspaceSvg, init: WheelEventInit): WheelEvent {
    const event = new WheelEvent("wheel", { bubbles: true, cancelable: true, ...init });
    workspace.getCanvas().dispatchEvent(event);
    return event;
  }

  test("the wheel zooms about the workspace's origin and never scrolls", () => {
    const workspace = open({ zoom });
    const start = { scrollX: workspace.scrollX, scrollY: workspace.scrollY };
    expect(wheel(workspace, { deltaY: 100 }).defaultPrevented).toBe(true);
    expect(workspace).toMatchObject({ ...start, scale: 0.9 });
    wheel(workspace, { deltaY: 100, ctrlKey: true, clientX: 300, clientY: 200 });
    expect(workspace.scale).toBeCloseTo(0.625);
    wheel(workspace, { deltaY: 1000, ctrlKey: true });
    expect(workspace).toMatchObject({ ...start, scale: 0.3 });
    wheel(workspace, { deltaY: -3, deltaMode: WheelEvent.DOM_DELTA_LINE, ctrlKey: true });
    expect(workspace.scale).toBeCloseTo(0.3 * 1.2 ** 0.9);
  });

  test.each([false, true])("all blocks can be fitted into the view, right to left %s", (rtl) => {
    vi.spyOn(console, "warn").mockImplementation(() => {});
    const workspace = open({ zoom, rtl });
    load(workspace, block("stop", "a", "", at(1000, 0)), block("stop", "b", "", at(1532, 100)));
    workspace.zoomToFit();
    expect(workspace.scale).toBeCloseTo(800 / 1600);
  });

  test("a limit of 0 is none", () => {
    const workspace = open({ zoom: { ...zoom, maxScale: 0, minScale: 0 } });
    workspace.setScale(7);
    workspace.zoomCenter(1);
    expect(workspace.scale).toBeCloseTo(8.4);
  });

  test("the dots follow the zoom", () => {
    const workspace = open({ zoom, grid: { spacing: 20, colour: "red" } });
    const pattern = workspace.getParentSvg().querySelector("pattern[id^=tessaryGrid]");
    const look = () => [pattern?.getAttribute("width"), pattern?.firstElementChild?.getAttribute("r")];
    expect(look()).toEqual(["18", "0.9"]);
    workspace.setScale(0.3);
    expect(look()).toEqual(["6", "0.5"]);
  });
});

describe("with scrollbars", () => {
  test.each([false, true])(
    "a zoom leaves the point under the pointer in its place, also on a page that scrolls; right to left %s",
    (rtl) => {
      document.body.style.height = "3000px";
      const workspace = open({ zoom, scrollbars: true, rtl });
      load(workspace, block("stop", "a", "", at(100, 100)), block("stop", "b", "", at(900, 700)));
      workspace.scrollCenter();
      for (const pageScroll of [0, 150]) {
        window.scrollTo(0, pageScroll);
        const { x, y } = workspace.getParentSvg().getBoundingClientRect();
        const pointUnder = () => {
          const corner = find(workspace, "a").getSvgRoot().getBoundingClientRect();
          return [x + 300 - corner.x, y + 400 - corner.y].map((way) => Math.round(way / workspace.scale));
        };
        const before = pointUnder();
        const { scale } = workspace;
        const pointer = { clientX: x + 300, clientY: y + 400, bubbles: true };
        workspace
          .getCanvas()
          .dispatchEvent(new WheelEvent("wheel", { ...pointer, deltaY: -50, ctrlKey: true }));
        expect(workspace.scale).toBeCloseTo(1.2 * scale);
        expect(pointUnder()).toEqual(before);
      }
      document.body.style.height = "";
    },
  );

  test.each<[string, InjectionOptions, (palette: DOMRect) => [x: number, y: number]]>([
    ["above", pageOptions, ({ bottom }) => [400, (bottom + 600) / 2]],
    ["at the left, with its menu", { toolbox: CATEGORIES }, ({ right }) => [(right + 800) / 2, 300]],
    [
      "at the right, with its menu",
      { toolbox: CATEGORIES, toolboxPosition: "end" },
      ({ left }) => [left / 2, 300],
    ],
  ])("centring counts only what is free beside a palette %s", (_place, options, middle) => {
    host.style.cssText += "; position: fixed; left: 0; top: 0";
    const workspace = open({ ...options, scrollbars: true });
    load(workspace, block("stop", "a", "", at(100, 100)));
    workspace.scrollCenter();
    const boxOf = (selector: string) => (document.querySelector(selector) as Element).getBoundingClientRect();
    const { left, right, top, bottom } = boxOf(".tessarySvg .tessaryDraggable > path");
    const [x, y] = middle(boxOf(".tessaryFlyoutBackground"));
    expect((left + right) / 2).toBeCloseTo(x, -1);
    expect((top + bottom) / 2).toBeCloseTo(y, -1);
  });

  test("a drag of the workspace moves one surface, and ends once", () => {
    const workspace = open({ scrollbars: true });
    const surface = document.querySelector<SVGElement>(".tessaryWsDragSurface");
    workspace.setupDragSurface();
    workspace.setupDragSurface();
    workspace.translate(12.5, -3);
    expect(surface?.style.transform).toBe("translate3d(13px, -3px, 0px)");
    workspace.resetDragSurface();
    workspace.resetDragSurface();
    expect(surface?.children).toHaveLength(0);
    expect(workspace.getCanvas().getAttribute("transform")).toBe("translate(13,-3) scale(1)");
    expect(workspace.getCanvas().previousElementSibling?.classList).toContain("tessaryMainBackground");
  });

  test("the content has room around it, and the view can't leave it", () => {
    const workspace = open({ scrollbars: true });
    expect(workspace.getMetrics()).toMatchObject({ contentLeft: -800, contentWidth: 1600, viewWidth: 800 });
    workspace.startDragMetrics = workspace.getMetrics();
    workspace.scroll(5000, -5000);
    expect(workspace).toMatchObject({ scrollX: 800, scrollY: 0 });
  });
});

describe.each<[string, InjectionOptions]>([
  ["a row of blocks", { toolbox: PALETTE, horizontalLayout: true }],
  ["a column of blocks", { toolbox: PALETTE }],
  ["a row of categories", { toolbox: CATEGORIES, horizontalLayout: true }],
  ["a column of categories", { toolbox: CATEGORIES }],
])("beside %s", (_, options) => {
  const cases = ["start", "end"].flatMap((toolboxPosition) =>
    [false, true].flatMap((rtl) => [false, true].map((scrollbars) => ({ toolboxPosition, rtl, scrollbars }))),
  );

  test.each(cases)("the canvas begins, with its scrollbars and new blocks: %o", (place) => {
    const workspace = open({ ...options, ...place });
    load(workspace, block("stop", "first", "", at(0, 0)));
    const { firstElementChild } = Xml.textToDom(`<xml>${block("stop", "new")}</xml>`);
    workspace.placeInCorner_(Xml.domToBlock(firstElementChild as Element, workspace) as BlockSvg);
    const boxesOf = (selector: string) =>
      [...document.querySelectorAll(selector)].map((element) => element.getBoundingClientRect());
    const [editor] = boxesOf(".injectionDiv");
    const palettes = boxesOf(".tessaryToolboxDiv, .tessaryFlyoutBackground");
    const free = boxesOf(".tessarySvg .tessaryDraggable > path, .tessaryMainWorkspaceScrollbar");
    expect(free).toHaveLength(place.scrollbars ? 4 : 2);
    for (const { left, right, top, bottom } of free) {
      expect(left).toBeGreaterThan(editor.left - 1);
      expect(right).toBeLessThan(editor.right + 1);
      expect(top).toBeGreaterThan(editor.top - 1);
      expect(bottom).toBeLessThan(editor.bottom + 1);
      for (const palette of palettes) {
        const isBeside = right < palette.left + 1 || left > palette.right - 1;
        expect(isBeside || bottom < palette.top + 1 || top > palette.bottom - 1).toBe(true);
      }
    }
  });
});

describe("a running program", () => {
  test("glows as wide on the screen at any start scale", () => {
    open({ zoom: { startScale: 0.5 } });
    expect(host.querySelector("feGaussianBlur")?.getAttribute("stdDeviation")).toBe(
      String(Colours.stackGlowSize / 0.5),
    );
  });

  test("lights up blocks and reports values as text", () => {
    const workspace = open();
    load(workspace, block("stop", "a"), block("stop", "b", "", at(200, 200)));
    const highlighted = () => workspace.highlightedBlocks_.map(({ id }) => id);
    workspace.highlightBlock("a");
    workspace.highlightBlock("b", true);
    workspace.highlightBlock("b", true);
    expect(highlighted()).toEqual(["a", "b"]);
    workspace.highlightBlock("a", false);
    expect(highlighted()).toEqual(["b"]);
    workspace.highlightBlock(null);
    expect(highlighted()).toEqual([]);

    workspace.reportValue("a", "a <b>");
    expect(DropDownDiv.getContentDiv().textContent).toBe("a <b>");
    expect(() => workspace.reportValue("x", "")).toThrow(
      "Tried to report value on block that does not exist.",
    );
    expect(() => workspace.glowStack("x", true)).toThrow("Tried to glow stack on block that does not exist.");
  });
});

test("a copy that finds no pointer to hang on ends the batch it was made in", () => {
  const workspace = open();
  load(workspace, block("stop", "a"));
  const press = new MouseEvent("mousedown");
  vi.spyOn(workspace, "getGesture").mockReturnValue(null);
  const resize = vi.spyOn(workspace, "resizeContents");
  workspace.setResizesEnabled(false);
  workspace.startDragWithFakeEvent(press, workspace.getTopBlocks()[0]);
  expect(resize).toHaveBeenCalledTimes(1);
});

test("a batch resizes once, when it ends", () => {
  const workspace = open();
  const resize = vi.spyOn(workspace, "resizeContents");
  workspace.setResizesEnabled(false);
  workspace.setResizesEnabled(false);
  workspace.setResizesEnabled(true);
  workspace.setResizesEnabled(true);
  expect(resize).toHaveBeenCalledTimes(1);
  expect(() =>
    workspace.withoutResizes(() => {
      throw new Error("failed");
    }),
  ).toThrow("failed");
  expect(resize).toHaveBeenCalledTimes(2);
});
