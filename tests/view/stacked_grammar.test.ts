import "../../src/blocks_vertical/default_toolbox";
import { afterEach, describe, expect, test } from "vitest";
import { defineBlock } from "../../src/blocks_common/definitions";
import { Themes } from "../../src/core/base/constants";
import { Msg } from "../../src/core/base/msg";
import { sizes } from "../../src/core/base/sizes";
import { Tessary } from "../../src/core/base/tessary";
import type { ArgumentJson, BlockJson } from "../../src/core/model/block_json";
import type { Connection } from "../../src/core/model/connection";
import type { BlockSvg } from "../../src/core/view/block/block_svg";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { englishMessages } from "../../src/msg/messages";
import { openStackedEditor } from "../support/editor";
import { find, load } from "../support/projects";

Object.assign(Msg, englishMessages);

const HEXAGONAL = 1;
const ROUND = 2;
const SQUARE = 3;

/** Stands for a text of this width, whatever the fonts of the machine. */
function picture(width: number, height = 24): ArgumentJson {
  return { type: "field_image", src: "data:,", width, height, alt: "" };
}

const slot = (check?: string): ArgumentJson => ({ type: "input_value", name: "SLOT", check });
const mouth = (name = "MOUTH"): ArgumentJson => ({ type: "input_statement", name });
const statement = { previousStatement: null, nextStatement: null };
const value = (outputShape?: number) => ({ output: null, outputShape });

const definitions: Record<string, BlockJson> = {
  plain: { message0: "%1 %2", args0: [picture(40), slot()], ...statement },
  short: { message0: "%1", args0: [picture(20)], ...statement },
  hat: { message0: "%1", args0: [picture(20)], nextStatement: null },
  end: { message0: "%1", args0: [picture(20)], previousStatement: null },
  mouth: { message0: "%1 %2 %3", args0: [picture(20), { type: "input_dummy" }, mouth()], ...statement },
  mouths: { message0: "%1 %2", args0: [mouth(), mouth("SECOND")], ...statement },
  wide: { message0: "%1 %2", args0: [picture(300), mouth()], ...statement },
  empty: statement,
  number: { message0: "%1", args0: [picture(20)], ...value(ROUND) },
  bare: { message0: "%1", args0: [picture(20)], ...value() },
  lambda: { message0: "%1 %2 %3", args0: [picture(20), { type: "input_dummy" }, mouth()], ...value(ROUND) },
  procedures_definition: {
    message0: "%1 %2",
    args0: [picture(50), mouth("custom_block")],
    nextStatement: null,
  },
  procedures_prototype: { message0: "%1", args0: [picture(64)], ...statement },
};

for (const [name, shape] of Object.entries({ HEXAGONAL, ROUND, SQUARE })) {
  for (const check of ["Boolean", "Number", "String"]) {
    definitions[`${name}_${check}`] = { message0: "%1", args0: [slot(check)], ...value(shape) };
  }
  definitions[`${name}_any`] = { message0: "%1", args0: [slot()], ...value(shape) };
}

for (const [type, json] of Object.entries(definitions)) defineBlock(type, () => json);

const NOTCH = "c 2,0 3,1 4,2 l 4,4 c 1,1 2,2 4,2 h 12 c 2,0 3,-1 4,-2 l 4,-4 c 1,-1 2,-2 4,-2";
const TAB = "c -2,0 -3,1 -4,2 l -4,4 c -1,1 -2,2 -4,2 h -12 c -2,0 -3,-1 -4,-2 l -4,-4 c -1,-1 -2,-2 -4,-2";

let workspace: WorkspaceSvg;

afterEach(() => {
  Tessary.setTheme(Themes.CLASSIC);
});

function open(rtl = false): void {
  workspace = openStackedEditor({ toolbox: "<xml/>", rtl });
}

function block(type: string, inside = "", tag = "block"): string {
  return `<${tag} type="${type}" id="${type}">${inside}</${tag}>`;
}

function within(tag: string, name: string, inside: string): string {
  return `<${tag} name="${name}">${inside}</${tag}>`;
}

/** Draws a block with what it holds. */
function draw(text: string, id: string): BlockSvg {
  load(workspace, text);
  return find(workspace, id);
}

function outline(drawn: BlockSvg): string | undefined {
  const path = drawn.blockFrameElement_.getAttribute("d") ?? "";
  return path.replaceAll(NOTCH, "notch").replaceAll(TAB, "tab");
}

/** Of its output or of those above and below, then of its inputs; as offsets in the block. */
function connections(drawn: BlockSvg): string {
  const offsets = drawn.getConnections_(true).map(({ offsetInBlock_: { x, y } }) => `${x},${y}`);
  return offsets.join(" ");
}

const START = "m 0,4 A 4,4 0 0,1 4,0 H 12 notch";
const END = "a 4,4 0 0,1 -4,4 H 48 tab H 4 a 4,4 0 0,1 -4,-4 z";

describe("an outline", () => {
  test.each([
    {
      name: "with a slot",
      text: block("plain"),
      d: `${START} H 108 a 4,4 0 0,1 4,4 v 40 ${END}`,
      size: [112, 56],
      at: "32,0 32,48 56,24",
      shapes: "stack",
    },
    {
      name: "without rows",
      text: block("empty"),
      d: `${START} H 60 a 4,4 0 0,1 4,4 v 40 ${END}`,
      size: [64, 56],
      at: "32,0 32,48",
      shapes: "stack",
    },
    {
      name: "of a value that is typed in",
      text: block("plain", within("value", "SLOT", block("number", "", "shadow"))),
      id: "number",
      d: "M 16 0 H 24 a 16,16 0 0,1 0,32 H 16 a 16,16 0 0,1 0,-32 z",
      size: [40, 32],
      at: "0,16",
      shapes: "argument round",
    },
    {
      name: "of a hat",
      text: block("hat"),
      d: "M 0,0 c 25,-22 71,-22 96,0 H 96 a 4,4 0 0,1 4,4 v 40 a 4,4 0 0,1 -4,4 H 48 tab H 4 a 4,4 0 0,1 -4,-4 z",
      size: [100, 56],
      at: "32,48",
      shapes: "hat",
    },
    {
      name: "with a mouth",
      text: block("mouth"),
      d:
        `${START} H 156 a 4,4 0 0,1 4,4 v 40 a 4,4 0 0,1 -4,4 H 64 tab h -8 a 4,4 0 0,0 -4,4 v 16 ` +
        `a 4,4 0 0,0 4,4 h 8 notch H 156 a 4,4 0 0,1 4,4 v 24 ${END}`,
      size: [160, 112],
      at: "32,0 32,104 48,48",
      shapes: "c-block c-1",
    },
    {
      name: "with a mouth that ends closed",
      text: block("mouth", within("statement", "MOUTH", block("end"))),
      d:
        `${START} H 156 a 4,4 0 0,1 4,4 v 40 a 4,4 0 0,1 -4,4 H 64 tab h -8 a 4,4 0 0,0 -4,4 v 40 ` +
        `a 4,4 0 0,0 4,4 H 156 a 4,4 0 0,1 4,4 v 24 ${END}`,
      size: [160, 136],
      at: "32,0 32,128 48,48",
      shapes: "c-block c-1",
    },
    {
      name: "with nothing but mouths",
      text: block("mouths"),
      size: [160, 152],
      at: "32,0 32,144 48,32 48,88",
      shapes: "c-block c-2",
    },
    {
      name: "of a value with a mouth, which can't be round",
      text: block("lambda"),
      size: [160, 112],
      at: "0,56 48,40",
      shapes: "reporter",
    },
    {
      name: "of a procedure's definition",
      text: block(
        "procedures_definition",
        within("statement", "custom_block", block("procedures_prototype")),
      ),
      d:
        "M 0,0 a 20,20 0 0,1 20,-20 H 134 a 20,20 0 0,1 20,20 v 60 a 4,4 0 0,1 -4,4 H 48 tab H 4 " +
        "a 4,4 0 0,1 -4,-4 z",
      size: [160, 72],
      at: "32,64 98,0",
      shapes: "c-block c-1 hat",
    },
  ])("$name", ({ text, id, d, size, at, shapes }) => {
    open();
    const drawn = draw(text, id ?? /id="(.*?)"/.exec(text)?.[1] ?? "");
    if (d) expect(outline(drawn)).toBe(d);
    expect([drawn.width, drawn.height]).toEqual(size);
    expect(connections(drawn)).toBe(at);
    expect(drawn.getSvgRoot().dataset.shapes).toBe(shapes);
  });

  test.each([
    ["control_forever", [160, 104], "translate(128,76)", "48,48", "c-block c-1 end"],
    ["extension_pen_down", null, "translate(8,12) translate(56,8)", "32,0 32,56", "stack"],
    ["extension_karvo_hat", null, "translate(8,4) translate(56,4)", "32,48", "hat"],
  ])("of the library: %s", (type, size, pictures, at, shapes) => {
    open();
    const drawn = draw(block(type), type);
    if (size) expect([drawn.width, drawn.height]).toEqual(size);
    const lines = drawn.getSvgRoot().querySelectorAll("image, line");
    expect([...lines].map((line) => line.parentElement?.getAttribute("transform")).join(" ")).toBe(pictures);
    expect(connections(drawn)).toContain(at);
    expect(drawn.getSvgRoot().dataset.shapes).toBe(shapes);
  });
});

test.each([
  ["HEXAGONAL_Boolean", 8, 64],
  ["HEXAGONAL_Number", 20, 88],
  ["HEXAGONAL_String", 20, 80],
  ["ROUND_Boolean", 12, 72],
  ["ROUND_Number", 4, 56],
  ["ROUND_String", 8, 56],
  ["SQUARE_Boolean", 8, 64],
  ["SQUARE_Number", 8, 64],
  ["HEXAGONAL_any", 24, 96, "number"],
  ["HEXAGONAL_any", 24, 96, "bare"],
  ["ROUND_any", 8, 64, "bare"],
])("a value lies as close to the sides of another as both allow: %s", (type, start, width, inner = "") => {
  open();
  const drawn = draw(block(type, inner && within("value", "SLOT", block(inner))), type);
  expect(drawn.inputList[0].connection?.offsetInBlock_.x).toBe(start);
  expect(drawn.width).toBe(width);
});

test("the bars around a mouth reach beyond its notch, however long the text beside it", () => {
  open();
  const drawn = draw(block("wide"), "wide");
  expect(drawn.width).toBeGreaterThan(Number(drawn.inputList[0].connection?.offsetInBlock_.x) + 16);
});

test("right to left everything is mirrored", () => {
  open(true);
  const drawn = draw(block("plain"), "plain");
  expect(drawn.blockFrameElement_.getAttribute("transform")).toBe("scale(-1 1)");
  expect(connections(drawn)).toBe("-32,0 -32,48 -56,24");
  expect(drawn.inputList[0].outlinePath?.getAttribute("transform")).toBe("translate(-104,8)");
  expect(drawn.getSvgRoot().querySelector("g")?.getAttribute("transform")).toBe("translate(-48,12)");
});

test("a stack counts each tab once", () => {
  open();
  const stack = block("plain", `<next>${block("short", `<next>${block("empty")}</next>`)}</next>`);
  expect(draw(stack, "plain").getHeightWidth()).toEqual({ width: 112, height: 152 });
});

test("the preview of a drop is as wide as the dragged block, and shows no slots", () => {
  open();
  const marker = workspace.newBlock("plain");
  marker.setInsertionMarker(true, 300);
  marker.initSvg();
  marker.render();
  expect(marker.width).toBe(300);
  expect(marker.getSvgRoot().childElementCount).toBe(1);
});

describe("colours", () => {
  const painted = (drawn: BlockSvg) =>
    ["stroke", "fill"].map((name) => drawn.blockFrameElement_.getAttribute(name));

  test("a value in a slot has the outline of the block around it, a colour a white one", () => {
    open();
    const number = within("value", "STEPS", block("math_number", "", "shadow"));
    const move = draw(block("motion_movesteps", number), "motion_movesteps");
    expect(painted(find(workspace, "math_number"))).toEqual([move.getColourTertiary(), "#FFFFFF"]);
    const colour = within("value", "COLOR", block("colour_picker", "", "shadow"));
    draw(block("sensing_touchingcolor", colour), "colour_picker");
    expect(painted(find(workspace, "colour_picker"))[0]).toBe("#FFFFFF");
  });

  test("a running block is darker", () => {
    open();
    const move = draw(block("motion_movesteps"), "motion_movesteps");
    move.setGlowBlock(true);
    expect(painted(move)).toEqual([move.getColourTertiary(), move.getColourSecondary()]);
  });

  test("the slot glows that a dragged value would fill", () => {
    open();
    const plain = draw(block("plain"), "plain");
    const [{ connection, outlinePath }] = plain.inputList;
    plain.highlightShapeForInput(connection as Connection, true);
    expect(outlinePath?.getAttribute("filter")).toMatch(/^url\(#/);
    plain.highlightShapeForInput(connection as Connection, false);
    expect(outlinePath?.hasAttribute("filter")).toBe(false);
    expect(() => plain.highlightShapeForInput(plain.nextConnection as Connection, true)).toThrow("No input");
  });
});

test("a collapsed block shows nothing but its summary", () => {
  open();
  const move = draw(block("motion_movesteps"), "motion_movesteps");
  const shown = () =>
    [...move.getSvgRoot().querySelectorAll("path, text")]
      .filter((part) => part.checkVisibility({ visibilityProperty: true }))
      .map((part) => part.textContent?.replaceAll("\u00A0", " "));
  move.setCollapsed(true);
  expect(shown()).toEqual(["", "move ? steps"]);
  move.setCollapsed(false);
  expect(shown()).toEqual(["", "move", "steps", ""]);
});

describe("under the cat theme", () => {
  const EARS = [
    "c-1,-12.5 5.3,-23.3 8.4,-24.8c3.7,-1.8 16.5,13.1 18.4,15.4",
    "c1.9,-2.3 14.7,-17.2 18.4,-15.4c3.1,1.5 9.4,12.3 8.4,24.8",
  ];
  const earsOf = (hat: BlockSvg) => EARS.map((ear) => outline(hat)?.split(ear).length);

  test("a hat has a face and two ears, however often it is drawn", () => {
    Tessary.setTheme(Themes.CAT_BLOCKS);
    open();
    const hat = draw(block("hat"), "hat");
    hat.render();
    expect(hat.catFace_?.face.childElementCount).toBe(5);
    expect(earsOf(hat)).toEqual([2, 2]);
    expect(sizes.START_HAT_HEIGHT).toBe(31);
  });

  test("a block keeps the looks with which it was made", () => {
    open();
    const classic = draw(block("hat"), "hat");
    Tessary.setTheme(Themes.CAT_BLOCKS);
    const cat = workspace.newBlock("hat");
    cat.initSvg();
    Tessary.setTheme(Themes.CLASSIC);
    for (const hat of [classic, cat]) hat.render();
    expect([classic, cat].map(earsOf)).toEqual([
      [1, 1],
      [2, 2],
    ]);
    expect(sizes.START_HAT_HEIGHT).toBe(16);
  });

  test("a palette that is shown again has hats of one kind", () => {
    workspace = openStackedEditor({ toolbox: `<xml>${block("hat")}</xml>` });
    Tessary.setTheme(Themes.CAT_BLOCKS);
    const palette = workspace.getFlyout();
    palette?.show([...(workspace.options.languageTree?.children ?? [])]);
    expect(palette?.getWorkspace().getTopBlocks().map(earsOf)).toEqual([[2, 2]]);
  });
});
