import { afterEach, expect, test } from "vitest";
import { Colours } from "../../src/core/base/colours";
import {
  TOOLBOX_AT_BOTTOM,
  TOOLBOX_AT_LEFT,
  TOOLBOX_AT_RIGHT,
  TOOLBOX_AT_TOP,
} from "../../src/core/base/constants";
import { Tessary } from "../../src/core/base/tessary";
import { type InjectionOptions, Options } from "../../src/core/view/options";

const CATEGORIES = "<xml><sep/><category><category/></category></xml>";

afterEach(() => {
  Tessary.defaultToolbox = "";
});

test("what an empty dictionary means", () => {
  expect(new Options({})).toMatchObject({
    RTL: false,
    oneBasedIndex: true,
    collapse: false,
    comments: false,
    disable: false,
    readOnly: false,
    hasCategories: false,
    hasScrollbars: false,
    hasTrashcan: false,
    hasSounds: true,
    hasCss: true,
    horizontalLayout: false,
    languageTree: null,
    toolboxPosition: TOOLBOX_AT_LEFT,
    gridOptions: { spacing: 0, colour: "#888", length: 1, snap: false },
    zoomOptions: {
      controls: false,
      wheel: false,
      startScale: 1,
      maxScale: 3,
      minScale: 0.3,
      scaleSpeed: 1.2,
    },
  });
});

test.each<[InjectionOptions, Partial<Options>]>([
  [{ toolbox: CATEGORIES }, { hasCategories: true, collapse: true, comments: true, hasScrollbars: true }],
  [
    { toolbox: CATEGORIES, collapse: false, scrollbars: false },
    { collapse: false, hasScrollbars: false },
  ],
  [
    { toolbox: CATEGORIES, readOnly: true, scrollbars: true },
    { languageTree: null, hasScrollbars: true },
  ],
  [
    { readOnly: true, trashcan: true, sounds: true },
    { hasTrashcan: false, hasSounds: false },
  ],
  // Null is a value, not an absent key.
  [
    { sounds: null as never, trashcan: 1 as never },
    { hasSounds: null as never, hasTrashcan: 1 as never },
  ],
  [{ horizontalLayout: true }, { toolboxPosition: TOOLBOX_AT_TOP }],
  [{ horizontalLayout: true, toolboxPosition: "end" }, { toolboxPosition: TOOLBOX_AT_BOTTOM }],
  [{ toolboxPosition: "End" }, { toolboxPosition: TOOLBOX_AT_LEFT }],
  [{ rtl: true }, { toolboxPosition: TOOLBOX_AT_RIGHT }],
  [{ rtl: true, toolboxPosition: "end" }, { toolboxPosition: TOOLBOX_AT_LEFT }],
  [{ media: "m/", path: "p/" }, { pathToMedia: "m/" }],
  [{ media: "", path: "p/" }, { pathToMedia: "p/media/" }],
  [{ oneBasedIndex: 0 as never }, { oneBasedIndex: false }],
  [
    { grid: { spacing: "20", length: 0, colour: "", snap: true } },
    { gridOptions: { spacing: 20, length: 1, colour: "#888", snap: true } },
  ],
  [
    { grid: { spacing: 0, snap: true } },
    { gridOptions: { spacing: 0, length: 1, colour: "#888", snap: false } },
  ],
])("%j", (dictionary, expected) => {
  expect(new Options(dictionary)).toMatchObject(expected);
});

test("zoom numbers may be texts", () => {
  const zoom = { startScale: "0.45", maxScale: "much", wheel: null as never };
  const { zoomOptions } = new Options({ zoom });
  expect(zoomOptions).toMatchObject({ startScale: 0.45, maxScale: Number.NaN, wheel: false });
});

test("colours change only where the palette has them", () => {
  const before = structuredClone({ event: Colours.event, text: Colours.text });
  new Options({ colours: { event: { primary: "#111111", fifth: "#222222" }, unknown: "#333333" } });
  expect(Colours.event).toEqual({ ...before.event, primary: "#111111" });
  expect(Colours).not.toHaveProperty("unknown");
  Colours.overrideColours(before);
});

test("a page's own toolbox markup keeps its attributes under any case", () => {
  const host = document.createElement("div");
  host.innerHTML = `<xml><button text="b" callbackKey="KEY"></button></xml>`;
  const tree = Options.parseToolboxTree(host.firstElementChild);
  expect(tree?.querySelector("button")?.getAttribute("callbackKey")).toBe("KEY");
});

test("the registered default toolbox stands in for a missing one", () => {
  Tessary.defaultToolbox = CATEGORIES;
  expect(new Options({}).hasCategories).toBe(true);
  expect(new Options({ toolbox: "<xml/>" }).hasCategories).toBe(false);
  expect(() => new Options({ toolbox: "<block/>" })).toThrow();
});

test("the default toolbox, or a part of it, finds its icons in the media folder, wherever the page lies", () => {
  Tessary.defaultToolbox = '<xml><category iconURI="../media/icon.svg"/></xml>';
  const icon = ({ languageTree }: Options) => languageTree?.firstElementChild?.getAttribute("iconURI");
  const part = '<xml><category iconURI="../media/icon.svg"/><category/></xml>';
  for (const toolbox of [undefined, Tessary.defaultToolbox, part]) {
    expect(icon(new Options({ media: "far/$&/", toolbox }))).toBe("far/$&/icon.svg");
  }
  const own = '<xml><category iconURI="../media/own.svg"/></xml>';
  expect(icon(new Options({ media: "far/", toolbox: own }))).toBe("../media/own.svg");
});
