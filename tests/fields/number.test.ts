/*
 * Checks which texts a number field accepts, which keys it lets in, what it keeps when its editor
 * closes, and the keypad for fingers. Some checks make a field alone; the others tap fields in a
 * small editor or a palette. A touch opens a keypad in the drop-down container together with a
 * text input in the widget container. Keys change only that input, and the field takes over the
 * number when the editor closes, so the tests look at the input before that and at the field after
 * it.
 */
import { beforeEach, describe, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { defineBlock, valueBlock } from "../../src/blocks_common/definitions";
import { FieldNumber } from "../../src/core/fields/field_number";
import { FieldTextInput } from "../../src/core/fields/field_textinput";
import { placeAround } from "../../src/core/fields/number_keypad";
import * as DropDownDiv from "../../src/core/widgets/drop_down_div";
import * as WidgetDiv from "../../src/core/widgets/widget_div";
import { blocksOf, openPalette } from "../palette/palettes";
import { closeEditor } from "../support/editor";
import { Hand } from "../support/gestures";
import { block, find, load, slotBlock, stack } from "../support/test_blocks";
import { bodyOf, SmallEditor, shownText } from "./editor";

let editor: SmallEditor;
beforeEach(() => {
  editor = new SmallEditor();
});

/**
 * A minimum of 0 rules out the minus and a precision of 1 the decimal point; ANY has neither
 * limit.
 */
const WHOLE = { type: "field_number", value: 4, min: 0, precision: 1 };
const ANY = { type: "field_number", value: 4 };

/**
 * Opens the keypad, which comes for a touch but not for the mouse, and hands the field back so
 * that calls can be nested.
 */
function touch(field: FieldNumber): FieldNumber {
  new Hand("touch").tap(bodyOf(field));
  return field;
}

function keys(): HTMLButtonElement[] {
  return [...DropDownDiv.getContentDiv().querySelectorAll("button")];
}

/** The keys row by row; an underline is an empty cell. */
function rows(): string[] {
  // Keys with the same top edge form a row. A Map keeps the order of insertion, so the rows come
  // out in the order of the keys in the document.
  const texts = new Map<number, string>();
  for (const key of keys()) {
    // A hidden key still takes up its cell, so it is found here and must be written as a gap.
    const isEmpty = getComputedStyle(key).visibility === "hidden";
    // The erasing key has no text of its own and gets a sign here.
    const text = isEmpty ? "_" : key.textContent || "⌫";
    texts.set(key.offsetTop, (texts.get(key.offsetTop) ?? "") + text);
  }
  return [...texts.values()];
}

function tapKey(name: string): void {
  // Goes by the title, because the erasing key has no text to search for; its title is "Delete".
  const key = keys().find(({ title }) => title === name) as HTMLButtonElement;
  new Hand("touch").tap(key);
}

// What is no number becomes "0", but a number keeps its spelling: "1e3" isn't turned into "1000".
test.each([
  [undefined, "0"],
  [0, "0"],
  ["", "0"],
  ["abc", "0"],
  [12, "12"],
  ["1e3", "1e3"],
])("a field made with %s holds %s", (value, text) => {
  expect(new FieldNumber(value).getValue()).toBe(text);
});

// The minus needs a minimum below 0 or none. The point and the exponent letters go together: a
// whole precision such as 1 or 2 shuts them out, while 0, 0.5 or none lets them in.
test.each([
  [undefined, undefined, "09.-eE"],
  [undefined, 1, "09-"],
  [0, 0, "09.eE"],
  [0, 0.5, "09.eE"],
  [-1, 2, "09-"],
  [0, 1, "09"],
])("with minimum %s and precision %s the keys %s can be typed", (min, precision, allowed) => {
  const field = new FieldNumber(1, min, 5, precision);
  // The restrictor judges one character at a time; the space and the "x" must fail in each case.
  expect([..."09.-eE x"].filter((key) => field.restrictor_?.test(key)).join("")).toBe(allowed);
});

// A comma is taken as a decimal point wherever a number is expected, but stays a comma in plain
// text. The angle also rewrites ".5" as "0.5". What is typed replaces the old 1.
test.each([
  ["mouse", "field_number", "2,5", "2.5"],
  ["touch", "field_number", ",5", ".5"],
  ["mouse", "field_angle", "22,5", "22.5"],
  ["touch", "field_angle", ",5", "0.5"],
  ["mouse", "field_numberdropdown", "2,5", "2.5"],
  ["mouse", "field_input", "2,5", "2,5"],
] as const)(
  "after a tap by %s a %s takes %s, typed on a keyboard, as %s",
  async (device, type, typed, text) => {
    const field = editor.add<FieldTextInput>({ type, value: 1, options: [["1", "1"]] });
    new Hand(device).tap(field.textElement_ as Element);
    await userEvent.keyboard(`${typed}{Enter}`);
    expect(field.getValue()).toBe(text);
  },
);

test.each(["", "--5"])("a number left as '%s' in a palette is the one before again", async (typed) => {
  const { workspace, palette } = openPalette(block("forward"));
  const [forward] = blocksOf(palette);
  new Hand().tap(slotBlock(forward)?.getSvgRoot() as Element);
  await userEvent.keyboard(`{Backspace}${typed}`);
  // Dragging the block out must give a block equal to the one in the palette, and both must hold
  // the number from before the typing.
  new Hand().press(forward.getSvgRoot()).move(0, 300).release();
  expect(workspace.getTopBlocks()[0].toString()).toBe(forward.toString());
  expect(slotBlock(forward)?.getFieldValue("NUM")).toBe("1");
});

test("a text in a palette may hold whatever its restrictor lets in, and is no number", async () => {
  defineBlock("word", () => valueBlock({ type: "field_input", name: "WORD", text: "ab" }, "String"));
  const { palette } = openPalette('<block type="word"/>');
  const field = blocksOf(palette)[0].getField("WORD") as FieldTextInput;
  // The point is allowed and the comma is not. If the comma were turned into a point here, as in a
  // number, the result would be "no.w".
  field.setRestrictor(/[a-z.]/);
  new Hand().tap(field.getClickTarget_());
  await userEvent.keyboard("no,w{Enter}");
  expect(field.getValue()).toBe("now");
});

test.each([
  ["a text, such as a time, stays whole", { type: "field_input", text: "12:30" }, "12:30"],
  [
    "a number with a menu keeps the number",
    { type: "field_numberdropdown", value: "12:30", options: [["1", "1"]] },
    "12",
  ],
])("of what only begins with a number, %s", (_name, json, kept) => {
  const field = editor.add<FieldTextInput>(json);
  // Without the colon in the restrictor, "12:30" could not stand in the input of either field.
  field.setRestrictor(/[\d:]/);
  new Hand().tap(bodyOf(field));
  // Closing the editor is what tests the text: the number field then keeps the leading 12.
  WidgetDiv.hide();
  expect(field.getValue()).toBe(kept);
});

describe("the keypad", () => {
  test("a number is typed with fingers and reaches the block when the editor closes", async () => {
    const field = touch(editor.add<FieldNumber>(ANY));
    // The input goes through "1", "12", "1", "1." and "1.5".
    for (const key of ["1", "2", "Delete", ".", "5"]) tapKey(key);
    expect(FieldTextInput.htmlInput_?.value).toBe("1.5");
    // Until the editor closes, the block still has 4 and no change is told.
    expect([field.getValue(), await editor.takeChanges()]).toEqual(["4", []]);
    // A bare spot near the lower left corner of the screen; touching it closes the editor.
    new Hand("touch").tap({ x: 40, y: 340 });
    expect([field.getValue(), shownText(field), await editor.takeChanges()]).toEqual([
      "1.5",
      "1.5",
      ["4 > 1.5"],
    ]);
    expect([WidgetDiv.isVisible(), DropDownDiv.isVisible()]).toEqual([false, false]);
    // The whole typing is a single change, so one undo brings back 4.
    editor.workspace.undo(false);
    expect(shownText(field)).toBe("4");
  });

  // The longest number at the start is kept, with its spelling, as in "1.50". "--5" doesn't begin
  // with a number and stays as typed.
  test.each([
    ["1-2", "1"],
    ["1.2.3", "1.2"],
    ["1.50", "1.50"],
    ["--5", "--5"],
  ])("lets a finger type %s, and its block then shows %s: what a program reads of it", (typed, shown) => {
    const field = touch(editor.add<FieldNumber>(ANY));
    for (const key of typed) tapKey(key);
    expect(FieldTextInput.htmlInput_?.value).toBe(typed);
    new Hand("touch").tap({ x: 40, y: 340 });
    expect([field.getValue(), shownText(field)]).toEqual([shown, shown]);
  });

  test("closes with its editor, and the number is kept, when the tablet is turned", () => {
    const field = touch(editor.add<FieldNumber>(ANY));
    tapKey("7");
    window.dispatchEvent(new Event("resize"));
    expect([field.getValue(), WidgetDiv.isVisible(), DropDownDiv.isVisible()]).toEqual(["7", false, false]);
    // The opened number is replaced by the first key: "8", not "78".
    touch(field);
    tapKey("8");
    expect(FieldTextInput.htmlInput_?.value).toBe("8");
  });

  test("a key goes where the caret is, and erasing stops at the start", () => {
    touch(editor.add<FieldNumber>({ ...ANY, value: 123 }));
    const input = FieldTextInput.htmlInput_ as HTMLInputElement;
    // The caret stands after the 1, so 0 gives "1023". Erasing then takes the 0 and the 1, and the
    // third press finds nothing before the caret.
    input.setSelectionRange(1, 1);
    tapKey("0");
    expect(input.value).toBe("1023");
    for (let presses = 0; presses < 3; presses++) tapKey("Delete");
    expect([input.value, input.selectionStart]).toEqual(["23", 0]);
  });

  // The columns hold the keys for the high screen of 700 pixels first, then those for the low one
  // of 360, though the low one is tried first.
  test.each([
    ["any number", { ...ANY }, ["789", "456", "123", ".0-", "_⌫"], ["12345_⌫", "67890.-"]],
    ["no decimals", { ...ANY, precision: 1 }, ["789", "456", "123", "_0-", "_⌫"], ["12345⌫", "67890-"]],
    ["nothing below 0", { ...ANY, min: 0 }, ["789", "456", "123", ".0⌫"], ["12345⌫", "67890."]],
    ["whole numbers", WHOLE, ["789", "456", "123", "_0⌫"], ["12345⌫", "67890"]],
  ])("for %s has a calculator's keys where there is room, else two rows", (_name, json, high, low) => {
    touch(editor.add<FieldNumber>(json));
    expect(rows()).toEqual(low);
    // The first editor must go before the second takes its place.
    closeEditor(editor.workspace);
    editor = new SmallEditor(700);
    touch(editor.add<FieldNumber>(json));
    expect(rows()).toEqual(high);
  });

  test.each([
    [0, 0],
    [720, 0],
    [400, 120],
    [0, 200],
    [400, 270],
    [740, 290],
  ])("lies on the screen, big enough for a finger and clear of its block, for one at %i, %i", (x, y) => {
    // The places are given in pixels of the screen; dividing by the scale of 0.65 turns them into
    // workspace units, so 400 becomes about 615.
    const field = touch(editor.add<FieldNumber>(ANY, { x: x / 0.65, y: y / 0.65 }));
    // Boxes measured during an animation would not be those of the final place.
    for (const animation of document.getAnimations()) animation.finish();
    const block = field.sourceBlock_?.getParent()?.svgPath_.getBoundingClientRect() as DOMRect;
    const number = WidgetDiv.DIV.getBoundingClientRect();
    for (const key of keys()) {
      const { left, right, top, bottom, width, height } = key.getBoundingClientRect();
      expect(Math.min(left, top, 800 - right, 360 - bottom)).toBeGreaterThanOrEqual(0);
      expect(Math.min(width, height)).toBeGreaterThanOrEqual(48);
      // Each key lies wholly below the number being edited or wholly above the block.
      expect(top >= number.bottom || bottom <= block.top).toBe(true);
    }
    expect(Math.min(number.top, 360 - number.bottom)).toBeGreaterThanOrEqual(0);
  });

  test("opens at its number, not in the middle of the row that follows", () => {
    const both = { previousStatement: null, nextStatement: null };
    defineBlock("pace", () => ({ message0: "%1", args0: [{ ...ANY, name: "FIELD" }], ...both }));
    // Eight blocks joined in a row, of which the first is opened; a place reckoned from the whole
    // row would lie too far right.
    const row = stack(...Array.from({ length: 8 }, () => block("pace", "")));
    const [id] = load(editor.workspace, row);
    const field = find(editor.workspace, id).getField("FIELD") as FieldNumber;
    const { left, right } = (field.getSvgRoot() as Element).getBoundingClientRect();
    const { x } = placeAround(field, find(editor.workspace, id));
    expect(x > left && x < right).toBe(true);
  });

  test("can be read on a loose number, which is white itself", () => {
    touch(editor.add<FieldNumber>(ANY, { loose: true }));
    // White keys would not stand out from the white number.
    expect(getComputedStyle(keys()[0]).backgroundColor).not.toBe("rgb(255, 255, 255)");
  });

  test("doesn't open for the mouse, also after a touch elsewhere", async () => {
    touch(editor.add<FieldNumber>(ANY));
    const field = editor.add<FieldNumber>(WHOLE, { x: 800 });
    new Hand().tap(bodyOf(field));
    expect(DropDownDiv.isVisible()).toBe(false);
    // The keyboard goes through the restrictor of a whole number from 0 up, which drops the minus,
    // the point and the "e": "12" is left.
    await userEvent.keyboard("1-.e2{Enter}");
    expect(field.getValue()).toBe("12");
  });
});
