import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { Msg, replaceMsg } from "../../src/core/base/msg";
import { Tessary } from "../../src/core/base/tessary";
import type { Flyout } from "../../src/core/palette/flyout_base";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { Hand } from "../support/gestures";
import { block, settle } from "../support/test_blocks";
import { blocksOf, elements, openPalette, placesOf } from "./palettes";

let workspace: WorkspaceSvg;
let palette: Flyout;

beforeEach(() => {
  ({ workspace, palette } = openPalette("<block type='stop'/>"));
});

afterEach(() => settle());

/** The room between the blocks: each is 72 wide. */
function gapsOf(markup: string): number[] {
  palette.show(elements(markup));
  const xs = placesOf(palette).map(([x]) => x);
  return xs.slice(1).map((x, index) => x - xs[index] - 72);
}

test.each([
  [
    "<block type='stop'/><sep gap='36'/><BLOCK type='stop' gap='8.5'/><block type='stop' gap='abc'/>",
    [36, 8, 18],
  ],
  ["<block type='stop'/><sep gap='36'/><sep gap='50'/><block type='stop'/>", [50]],
  [
    "<sep gap='36'/><block type='stop'/><sep/><sep gap='x'/><block type='stop' gap='8'/><block type='stop'/>",
    [18, 8],
  ],
])("gaps of %s", (markup, gaps) => {
  expect(gapsOf(`${markup}<block type="stop"/>`).slice(0, gaps.length)).toEqual(gaps);
});

test("a showing uses the blocks of the last one again, in their new places", () => {
  const markup = block("stop", "") + block("stop", "") + block("forward", "mine");
  palette.show(elements(markup));
  const [stop, secondStop, forward] = blocksOf(palette);
  expect([stop.id, forward.id]).toEqual(["stop", "mine"]);
  palette.show(elements(block("forward", "mine") + markup));
  const again = blocksOf(palette);
  expect(again).toEqual(expect.arrayContaining([stop, forward]));
  expect(again).not.toContain(secondStop);
  expect([forward, stop].map((one) => one.getRelativeToSurfaceXY().x)).toEqual([12, 102]);
  expect(again).toHaveLength(4);
});

test("blocks of another language are made anew", () => {
  const markup = block("stop", "");
  palette.show(elements(markup));
  const [stop] = blocksOf(palette);
  replaceMsg({ ...Msg });
  palette.show(elements(markup));
  expect(blocksOf(palette)).not.toContain(stop);
});

test("a block that can't be built stops the showing, and the next one is whole again", () => {
  const markup = block("stop", "") + block("forward", "");
  palette.show(elements(markup));
  expect(() => palette.show(elements("<block type='unheard-of'/>"))).toThrow("Unknown block type");
  palette.show(elements(markup));
  expect(placesOf(palette)).toEqual([
    [12, 24],
    [102, 24],
  ]);
});

test("names stand for the elements that the workspace generates; an unknown one for none", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  workspace.registerToolboxCategoryCallback("STOPS", () =>
    elements("<block type='stop'/><block type='stop'/>"),
  );
  palette.show(["STOPS", ...elements("<block type='forward'/>"), "NOBODY"]);
  expect(blocksOf(palette).map(({ type }) => type)).toEqual(["stop", "stop", "forward"]);
  await settle();
  expect(warn).toHaveBeenCalledExactlyOnceWith(expect.stringContaining("NOBODY"));
});

test("a palette shows while neither it nor its workspace is hidden", () => {
  const svg = palette.getWorkspace().getParentSvg();
  const isShown = () => svg.getClientRects().length > 0;
  const shown = [];
  for (const [own, container] of [
    [true, false],
    [false, true],
    [true, true],
  ]) {
    palette.setVisible(own);
    palette.setContainerVisible(container);
    shown.push(isShown());
  }
  expect(shown).toEqual([false, false, true]);
});

test("a palette leaves without the variables of its workspace", () => {
  workspace.createVariable("kept");
  palette.dispose();
  workspace.flyout_ = null;
  expect(workspace.getAllVariables()).toHaveLength(1);
});

test("a thumb beside the blocks of a full row leaves them to the other hand, also by a loop's mouth", () => {
  palette.show(elements(block("repeat", "") + block("stop", "").repeat(20)));
  const thumb = new Hand("touch").press({ x: 500, y: 5 });
  const loopsMouth = { x: 50, y: 115 };
  new Hand("touch").press(loopsMouth).move(0, 200).release();
  thumb.release();
  expect(workspace.getTopBlocks().map(({ type }) => type)).toEqual(["repeat"]);
});

describe("buttons and labels", () => {
  const show = (markup: string) => {
    palette.show(elements(markup));
    return palette.buttons_[0];
  };

  test("a click runs the handler once, scrolling the row by the button or losing the finger doesn't", () => {
    const handler = vi.fn();
    workspace.registerButtonCallback("GO", handler);
    const button = show(`<button text="Go" callbackKey="GO"/>${block("stop", "").repeat(20)}`);
    const group = button.svgGroup_ as Element;
    new Hand("touch").press(group).move(-50, 0).release();
    palette.scrollToStart();
    new Hand("touch").press(group).cancel();
    expect(handler).not.toHaveBeenCalled();
    new Hand("touch").tap(group);
    new Hand("mouse").tap(group);
    expect(handler.mock.calls).toEqual([[button], [button]]);
    expect(workspace.currentGesture_).toBeNull();
  });

  test.each(["mouse", "touch"] as const)(
    "where nothing scrolls, a click by %s may slip on its button, but not off it",
    (device) => {
      const handler = vi.fn();
      workspace.registerButtonCallback("GO", handler);
      const button = show(`<button text="Go" callbackKey="GO"/>${block("stop", "")}`);
      const press = () => new Hand(device).press(button.svgGroup_ as Element);
      press().move(0, 200).release();
      expect(handler).not.toHaveBeenCalled();
      press().move(15, 0).release();
      expect(handler).toHaveBeenCalledOnce();
    },
  );

  test("the drawn text and its room", () => {
    Msg.OF_A_TEST = "Éxito";
    const button = show('<label text="%{TSY_OF_A_TEST}" web-class="group-label of-a-test"/>');
    const group = button.svgGroup_ as Element;
    expect(group.getAttribute("class")).toBe("tessaryFlyoutLabel group-label of-a-test");
    expect([group.textContent, button.getText()]).toEqual(["Éxito", "%{TSY_OF_A_TEST}"]);
    expect(group.querySelector("rect")?.getAttribute("width")).toBe(String(button.width));
    expect(button.width).toBeCloseTo((group.querySelector("text") as SVGTextElement).getComputedTextLength());
  });

  test.each([
    ['<label text="A" callbackKey="GO"/>', "Labels should not have callbacks. Label text: A"],
    ['<button text="B"/>', "Buttons should have callbacks. Button text: B"],
    ['<button text="C" callbackKey="NOBODY"/>', "Buttons should have callbacks. Button text: C"],
    ["<label/>", undefined],
  ])("%s", async (markup, warning) => {
    const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
    const button = show(markup);
    await settle();
    expect(warn.mock.calls).toEqual(warning ? [[warning]] : []);
    expect(button.svgGroup_?.textContent).not.toBe("null");
  });

  test("the status picture of an extension answers, its text doesn't", () => {
    const answer = vi.spyOn(Tessary, "statusButtonCallback").mockImplementation(() => {});
    const header = show(`<label text="Pen" id="pen" showStatusButton="true"/>${block("stop")}`);
    const group = header.svgGroup_ as Element;
    new Hand().tap(group.querySelector("text") as Element);
    expect(answer).not.toHaveBeenCalled();
    new Hand().tap(group.querySelector("image ~ rect") as Element);
    expect(answer).toHaveBeenCalledExactlyOnceWith("pen", header);
    expect(group.querySelector("image")?.getAttribute("xlink:href")).toMatch(/status-not-ready\.svg$/);
  });
});
