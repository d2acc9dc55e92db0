import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import "../../src/core/fields/field_colour";
import "../../src/core/fields/field_textinput";
import { cdp } from "vitest/browser";
import { defineBlock } from "../../src/blocks_common/definitions";
import { Field } from "../../src/core/fields/field";
import { inject } from "../../src/core/inject";
import * as Xml from "../../src/core/model/xml";
import { copy_ } from "../../src/core/view/menus/clipboard";
import type { InjectionOptions } from "../../src/core/view/options";
import { installHorizontalRenderer } from "../../src/core/view/renderers/block_render_svg_horizontal";
import { svgResize, svgSize } from "../../src/core/view/workspace/svg_resize";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import * as DropDownDiv from "../../src/core/widgets/drop_down_div";
import * as WidgetDiv from "../../src/core/widgets/widget_div";
import { wheel } from "../palette/palettes";
import { bodyOf, program } from "../support/editor";
import { Hand } from "../support/gestures";
import { at, block, find, load, settle, slotBlock } from "../support/test_blocks";

// A lesson that was made without the editor in mind: narrower than the window, in a body with a place of its own, with
// a banner above a text that scrolls; the editor stands in the text and reads from right to left.

defineBlock("say", () => ({
  message0: "%1",
  args0: [{ type: "field_input", name: "TEXT", text: "WWWWWWWWWW" }],
  previousStatement: null,
  nextStatement: null,
}));

defineBlock("paint", () => ({
  message0: "%1",
  args0: [{ type: "field_colour", name: "COLOUR", colour: "#ff0000" }],
}));

const PALETTE = `<xml><label text="WWWWiiii"/>${block("say", "")}${block("stop", "")}</xml>`;
const CATEGORIES = `<xml>
  <category id="one" name="WWWWWW">${block("say", "").repeat(9)}</category>
  <category id="two" name="iiiiii">${block("stop", "").repeat(9)}</category>
  <category id="three" name="Three">${block("stop", "").repeat(9)}</category></xml>`;

let banner: HTMLElement;
let lesson: HTMLElement;
let host: HTMLElement;
let workspace: WorkspaceSvg;

beforeEach(() => {
  installHorizontalRenderer();
  vi.spyOn(console, "log").mockImplementation(() => {});
  document.body.style.cssText = "position: relative; margin: 30px 50px";
  // All of it is new, as on a site that shows one lesson after the other.
  document.body.innerHTML = `
    <div style="height: 20px"></div>
    <div style="height: 600px; overflow: auto">
      <p style="height: 200px"></p>
      <div style="height: 500px; width: 800px"></div>
      <p style="height: 900px"></p>
    </div>`;
  [banner, lesson] = document.body.children as unknown as HTMLElement[];
  host = lesson.children[1] as HTMLElement;
});

afterEach(async () => {
  await settle();
  workspace.dispose();
  document.body.removeAttribute("style");
});

async function open(options: InjectionOptions = {}, ...blocks: string[]): Promise<void> {
  workspace = inject(host, {
    rtl: true,
    horizontalLayout: true,
    toolbox: PALETTE,
    sounds: false,
    ...options,
  });
  load(workspace, ...blocks);
  await settle();
}

const boxOf = (element: Element) => element.getBoundingClientRect();

test("a block stays where it is dropped, wherever the editor has gone since the last press", async () => {
  await open({}, block("stop", "a", "", at(100, 100)));
  const drop = async (y: number) => {
    const from = bodyOf(find(workspace, "a"));
    const hand = new Hand().press(from);
    const measure = vi.spyOn(Element.prototype, "getBoundingClientRect");
    hand.move(0, y - from.y);
    expect(measure).not.toHaveBeenCalled();
    measure.mockRestore();
    hand.release();
    await settle();
    expect(program(workspace)).toBe("a");
    expect(bodyOf(find(workspace, "a")).y).toBeCloseTo(y, -1);
  };
  await drop(500);
  lesson.scrollTo(0, 190);
  await drop(boxOf(document.querySelector(".tessaryFlyoutBackground") as Element).bottom + 10);
  banner.style.height = "170px";
  await drop(boxOf(host).bottom - 40);
});

test("editors and menus open in their place, and keep it when the page scrolls", async () => {
  await open({}, block("forward", "a", "", at(100, 200)));
  lesson.scrollTo(0, 190);
  const number = slotBlock(find(workspace, "a"))?.getSvgRoot() as Element;
  const wayTo = (selector: string) => {
    const popup = boxOf(document.querySelector(selector) as Element);
    return [popup.left - boxOf(number).left, popup.top - boxOf(number).top];
  };
  new Hand("touch").tap(number);
  expect(wayTo(".tessaryHtmlInput")).toEqual([expect.closeTo(0, -1), expect.closeTo(0, -1)]);
  for (const slide of document.querySelector(".tessaryDropDownDiv")?.getAnimations() ?? []) slide.finish();
  const keypad = wayTo(".tessaryDropDownDiv");
  // The events of the tap put the input in its place too, and may come before or after that of the scroll.
  await settle();
  lesson.scrollBy(0, -40);
  await expect.poll(() => wayTo(".tessaryHtmlInput")).toEqual([expect.closeTo(0, -1), expect.closeTo(0, -1)]);
  expect(wayTo(".tessaryDropDownDiv")).toEqual(keypad);
  new Hand().tap({ x: 400, y: 500 }, 2);
  const menu = boxOf(WidgetDiv.DIV);
  expect([menu.left, menu.top]).toEqual([400, 500]);
});

/** There boxes count in the zoomed pixels of their element, and matrices leave out how large the page is shown. */
function inSafari(act: () => void): void {
  const { getBoundingClientRect } = Element.prototype;
  const zoom = Object.getOwnPropertyDescriptor(Element.prototype, "currentCSSZoom") as PropertyDescriptor;
  const boxes = vi.spyOn(Element.prototype, "getBoundingClientRect");
  boxes.mockImplementation(function (this: Element) {
    const { x, y, width, height } = getBoundingClientRect.call(this);
    const pixel = zoom.get?.call(this);
    return new DOMRect(x / pixel, y / pixel, width / pixel, height / pixel);
  });
  const matrices = vi.spyOn(SVGGraphicsElement.prototype, "getScreenCTM").mockReturnValue(new DOMMatrix());
  Reflect.deleteProperty(Element.prototype, "currentCSSZoom");
  try {
    act();
  } finally {
    Object.defineProperty(Element.prototype, "currentCSSZoom", zoom);
    boxes.mockRestore();
    matrices.mockRestore();
  }
}

describe.each<[string, (act: () => void) => void]>([
  ["Chrome", (act) => act()],
  ["Safari", inSafari],
])("shown smaller or larger in %s", (_, inBrowser) => {
  test.each([
    ["lesson", "zoom: 0.8"],
    ["lesson", "transform: scale(1.25); transform-origin: 0 0"],
    ["body", "zoom: 0.8"],
  ])("a %s (%s) keeps blocks at the pointer and editors at their field", async (part, style) => {
    (part === "body" ? document.body : lesson).style.cssText += `; ${style}`;
    await open({ rtl: false, trashcan: true }, block("forward", "a", "", at(100, 200)));
    lesson.scrollTo(0, 190);
    const path = find(workspace, "a").svgPath_ as Element;
    const { left, top } = boxOf(path);
    const hand = new Hand();
    const { right, bottom, width } = boxOf(host);
    const fromCorner = (50 * width) / host.offsetWidth;
    inBrowser(() =>
      hand.press({ x: left + 8, y: top + 8 }).moveTo({ x: right - fromCorner, y: bottom - fromCorner }),
    );
    expect(workspace.trashcan?.isOpen).toBe(true);
    inBrowser(() => hand.moveTo({ x: left + 108, y: top + 58 }));
    expect([boxOf(path).left - left, boxOf(path).top - top].map(Math.round)).toEqual([100, 50]);
    inBrowser(() => hand.release());
    const number = boxOf(slotBlock(find(workspace, "a"))?.getSvgRoot() as Element);
    const middle = { x: number.x + number.width / 2, y: number.y + number.height / 2 };
    inBrowser(() => new Hand("touch").tap(middle));
    for (const slide of document.querySelector(".tessaryDropDownDiv")?.getAnimations() ?? []) slide.finish();
    for (const popup of [".tessaryHtmlInput", ".tessaryDropDownDiv"]) {
      const { x, width } = boxOf(document.querySelector(popup) as Element);
      expect(x + width / 2, popup).toBeCloseTo(middle.x, -1);
    }
  });
});

test("a row of categories begins at its end, and selects what is read first", async () => {
  await open({ toolbox: CATEGORIES });
  const toolbox = workspace.getToolbox();
  const flyout = workspace.getFlyout();
  const firstShown = () => {
    const end = boxOf(document.querySelector(".tessaryFlyoutBackground") as Element).right;
    const labels = [...document.querySelectorAll(".tessaryFlyoutLabelText")];
    return labels.find((label) => Math.abs(end - boxOf(label).right) < 20)?.textContent;
  };
  expect([firstShown(), toolbox?.getSelectedCategoryId()]).toEqual(["WWWWWW", "one"]);
  new Hand().tap(document.querySelector(".zorbicCategoryId-two") as Element);
  await expect.poll(() => flyout?.scrollTarget).toBeNull();
  expect([firstShown(), toolbox?.getCategoryScrollOffset()]).toEqual(["iiiiii", expect.closeTo(0, 0)]);
  wheel(flyout?.getWorkspace().getParentSvg() as Element, 20, 0);
  expect(toolbox?.getSelectedCategoryId()).toBe("one");
  wheel(flyout?.getWorkspace().getParentSvg() as Element, -20, 0);
  expect(toolbox?.getSelectedCategoryId()).toBe("two");
});

describe.each<[string, InjectionOptions]>([
  ["a row of blocks", {}],
  ["a row of blocks and scrollbars", { scrollbars: true }],
  ["a column of blocks and scrollbars", { scrollbars: true, horizontalLayout: false }],
  ["a row of categories", { toolbox: CATEGORIES }],
  [
    "a column of categories and scrollbars",
    { scrollbars: true, horizontalLayout: false, toolbox: CATEGORIES },
  ],
])("beside %s", (_, options) => {
  const project = [block("say", "a", "", at(60, 250)), block("stop", "b", "", at(160, 330))];
  const pictureOf = (selector: string) =>
    [...host.querySelectorAll(selector)].map((element) => {
      const { left, top, width, height } = boxOf(element);
      return [element.getAttribute("class"), ...[left, top, width, height].map(Math.round)].join(" ");
    });

  test("a project opens clear of the palette, also in a tab that is opened later", async () => {
    Field.cacheWidths_?.clear();
    host.style.display = "none";
    await open(options, ...project);
    host.style.display = "";
    await expect.poll(() => svgSize(workspace.getParentSvg()).width).toBe(800);
    await settle();
    const everything = "text, rect, path";
    const openedLater = pictureOf(everything);
    workspace.dispose();
    await open(options, ...project);
    expect(openedLater).toEqual(pictureOf(everything));

    const palette = boxOf(document.querySelector(".tessaryFlyoutBackground") as Element);
    for (const { svgPath_ } of workspace.getAllBlocks()) {
      const { left, right, top } = boxOf(svgPath_ as Element);
      expect(left).toBeGreaterThan(boxOf(host).left);
      expect(right < palette.left || top > palette.bottom).toBe(true);
    }
  });
});

test.each([false, true])("a resize or a zoom is no edit, with scrollbars %s", async (scrollbars) => {
  const note = '<comment id="n" pinned="true" x="300" y="200" w="100" h="90">note</comment>';
  const commented = block("forward", "a", "", at(100, 200)).replace("</block>", `${note}</block>`);
  await open({ scrollbars }, commented, '<comment id="c" x="400" y="250" w="90" h="80">free</comment>');
  const project = () => Xml.domToText(Xml.workspaceToDom(workspace));
  const projects = [project()];
  const hand = new Hand().press(bodyOf(find(workspace, "a")));
  hand.move(-40, 30).release();
  await settle();
  projects.push(project());

  const start = boxOf(document.querySelector(".tessaryFlyoutLabelText") as Element).right;
  host.style.width = "500px";
  svgResize(workspace);
  workspace.zoomCenter(-1);
  await settle();
  expect(boxOf(document.querySelector(".tessaryFlyoutLabelText") as Element).right).toBeCloseTo(
    start - 300,
    -1,
  );
  expect(project()).toBe(projects[1]);
  workspace.undo(false);
  await settle();
  expect(project()).toBe(projects[0]);
});

test("right to left, a picker ends where its field ends, also on a page that is shown smaller", async () => {
  document.body.style.cssText += "; zoom: 0.8";
  await open({ toolbox: undefined }, block("paint", "a", "", at(100, 10)));
  const field = find(workspace, "a").getField("COLOUR");
  field?.showEditor_?.();
  const picker = boxOf(document.querySelector(".tessaryColourPicker") as Element);
  expect(picker.right).toBeCloseTo(field?.getScaledBBox_().right ?? 0, 0);
  WidgetDiv.hide(true);
});

test("editors leave the memory when they are disposed of", async () => {
  const editors: WeakRef<WorkspaceSvg>[] = [];
  const everything = { scrollbars: true, trashcan: true, zoom: { controls: true }, grid: { spacing: 20 } };
  for (let count = 0; count < 6; count++) {
    if (count) workspace.dispose();
    await open(
      { ...everything, scrollbars: count % 2 > 0, toolbox: CATEGORIES },
      block("forward", "a", "", at(100, 10)),
    );
    workspace.covers = [banner];
    new Hand()
      .press(bodyOf(find(workspace, "a")))
      .move(0, 50)
      .release();
    new Hand().tap(bodyOf(find(workspace, "a")), 2);
    copy_(find(workspace, "a"));
    new Hand("touch").tap(slotBlock(find(workspace, "a"))?.getSvgRoot() as Element);
    new Hand("touch").tap(DropDownDiv.getContentDiv().querySelector("button") as Element);
    await settle();
    editors.push(new WeakRef(workspace));
  }
  const devTools = cdp() as unknown as { send(command: string): Promise<void> };
  const countEditors = async () => {
    await devTools.send("HeapProfiler.collectGarbage");
    return editors.filter((editor) => editor.deref()).length;
  };
  // On a busy machine a timer or a frame of the last one may still wait.
  await expect.poll(countEditors).toBe(1);
});
