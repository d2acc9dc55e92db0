/*
 * Drives the drop-down, the number with a menu and the icon menu through an editor with simulated
 * presses, then reads the outcome from the field, its row, its block's colours and the editor's
 * list of changes. Menus share one drop-down container, so the items are looked up in it after an
 * opening, and a test that opens a second menu first hides the old one without animation. The
 * sharing of words between labels is checked on a field alone.
 */
import { beforeEach, describe, expect, test } from "vitest";
import type { Field } from "../../src/core/fields/field";
import { FieldDropdown } from "../../src/core/fields/field_dropdown";
import type { FieldIconMenu } from "../../src/core/fields/field_iconmenu";
import { FieldImage } from "../../src/core/fields/field_image";
import type { FieldTextDropdown } from "../../src/core/fields/field_textdropdown";
import { FieldTextInput } from "../../src/core/fields/field_textinput";
import type { Option } from "../../src/core/fields/option_menu";
import * as DropDownDiv from "../../src/core/widgets/drop_down_div";
import { Hand } from "../support/gestures";
import { bodyOf, SmallEditor } from "./editor";

let editor: SmallEditor;
beforeEach(() => {
  editor = new SmallEditor();
});

/**
 * The labels share their first word, the values share nothing, so a test can tell whether it sees
 * a label or a value.
 */
const WALK: Option[] = [
  ["walk left", "L"],
  ["walk right", "R"],
];

/**
 * The prefix match also takes roles that begin alike, such as menuitemradio.
 */
function items(): HTMLElement[] {
  return [...DropDownDiv.getContentDiv().querySelectorAll<HTMLElement>("[role^=menuitem]")];
}

/**
 * Finds an item by its whole text as the menu shows it, so without shared words: "right", not
 * "walk right". The menu must be open and hold that text.
 */
function choose(text: string): void {
  new Hand().tap(items().find((item) => item.textContent === text) as HTMLElement);
}

describe("a drop-down field", () => {
  test("shows what its options share beside it, and takes the chosen one", async () => {
    const field = editor.add<FieldDropdown>({ type: "field_dropdown", options: WALK }, { loose: true });
    // Read anew at each call, because a choice changes the text of the middle part.
    const row = () => field.sourceBlock_?.inputList[0].fieldRow.map((part) => part.getText());
    expect(row()).toEqual(["walk", "left"]);
    new Hand().tap(bodyOf(field));
    expect(items().map((item) => [item.textContent, item.ariaChecked])).toEqual([
      ["left", "true"],
      ["right", "false"],
    ]);
    // While its menu is open the field is painted in another of the block's colours; after the
    // choice it has the block's main colour again.
    expect(field.box_?.getAttribute("fill")).toBe(field.sourceBlock_?.getColourQuaternary());
    choose("right");
    // The row shows labels, but the value and the change speak of "L" and "R".
    expect([row(), field.getValue(), await editor.takeChanges()]).toEqual([
      ["walk", "right"],
      "R",
      ["L > R"],
    ]);
    expect(field.box_?.getAttribute("fill")).toBe(field.sourceBlock_?.getColour());
  });

  // "go" is the start of both labels in the third case, yet sharing it would leave the first
  // option without text, so nothing is split off. A single option shares nothing either.
  test.each([
    [
      ["left turn", "right turn"],
      [null, "turn"],
      ["left", "right"],
    ],
    [
      ["turn left now", "turn right now"],
      ["turn", "now"],
      ["left", "right"],
    ],
    [
      ["go", "go left"],
      [null, null],
      ["go", "go left"],
    ],
    [["one"], [null, null], ["one"]],
  ])("of %j shares %j", (labels, shared, rest) => {
    const field = new FieldDropdown(labels.map((label): Option => [label, label]));
    expect([field.prefixField, field.suffixField]).toEqual(shared);
    expect(field.getOptions().map(([label]) => label)).toEqual(rest);
  });

  test("keeps a value without an option, runs an action, and obeys its validator", () => {
    let runs = 0;
    // A function in the place of a value is run when its item is chosen, and the field keeps its
    // value.
    const options: Option[] = [
      ["", ""],
      ["a", "A"],
      ["do it", () => runs++],
    ];
    const field = editor.add<FieldDropdown>({ type: "field_dropdown", options });
    // No option has this value, so the field shows the value itself as its text.
    field.setValue("later");
    expect([field.getValue(), field.getText()]).toEqual(["later", "later"]);
    new Hand().tap(bodyOf(field));
    // The second tap of a hasty child meets the menu on its way out.
    choose("do it");
    choose("do it");
    // Ends the closing animation at once, so that the next tap opens a fresh menu.
    DropDownDiv.hideWithoutAnimation();
    field.setValidator(() => null);
    new Hand().tap(bodyOf(field));
    choose("a");
    // The action ran once for two taps, and the validator's null kept "a" from replacing "later".
    expect([runs, field.getValue()]).toEqual([1, "later"]);
  });

  test("keeps a long option inside the window", () => {
    // The label is 460 characters long, far wider than the window.
    const options: Option[] = [["a name that never ends ".repeat(20), "A"]];
    new Hand().tap(bodyOf(editor.add<FieldDropdown>({ type: "field_dropdown", options })));
    const { left, right } = DropDownDiv.getContentDiv().getBoundingClientRect();
    expect([left >= 0, right <= window.innerWidth]).toEqual([true, true]);
  });

  test("closes its menu when it goes", () => {
    const field = editor.add<FieldDropdown>({ type: "field_dropdown", options: WALK });
    field.showEditor_();
    // The field stands on a shadow in the holder's slot, so disposing of the holder takes the
    // field away while its menu is open.
    field.sourceBlock_?.getParent()?.dispose(false);
    expect(DropDownDiv.hideIfOwner(field)).toBe(true);
    expect(field.dropDownOpen_).toBe(false);
  });
});

describe("a text with a menu", () => {
  // The value can be a number or one of the named values of the menu, here "last".
  const json = {
    type: "field_numberdropdown",
    value: 1,
    min: 1,
    precision: 1,
    options: [
      ["1", "1"],
      ["último", "last"],
    ],
  };

  test("opens the menu from its arrow, the editor from its text", () => {
    const field = editor.add<FieldTextDropdown>(json, { loose: true });
    // The arrow opens the menu alone: there is no text input. No item is marked, not even the one
    // for the present value 1.
    new Hand().tap(field.arrow_ as SVGImageElement);
    expect([FieldTextInput.htmlInput_, items().map((item) => item.ariaChecked)]).toEqual([
      null,
      ["false", "false"],
    ]);
    choose("último");
    expect(field.getValue()).toBe("last");
    DropDownDiv.hideWithoutAnimation();
    // The text opens the input, which has an arrow image of its own beside it. A tap on that one
    // keeps the typed "7" and shows the menu.
    new Hand().tap(field.textElement_ as SVGTextElement);
    const input = FieldTextInput.htmlInput_ as HTMLInputElement;
    input.value = "7";
    new Hand().tap(input.parentElement?.querySelector("img") as HTMLImageElement);
    expect([field.getValue(), DropDownDiv.isVisible()]).toEqual(["7", true]);
  });

  test("stands with its arrow in the middle of a slot", () => {
    const field = editor.add<FieldTextDropdown>(json);
    const slot = field.sourceBlock_?.svgPath_.getBoundingClientRect() as DOMRect;
    const text = (field.textElement_ as Element).getBoundingClientRect();
    const arrow = (field.arrow_ as Element).getBoundingClientRect();
    expect(text.left - slot.left).toBeGreaterThan(3);
    // A precision of -1 allows the two margins to differ by less than 5 pixels.
    expect(text.left - slot.left).toBeCloseTo(slot.right - arrow.right, -1);
  });

  test.each([
    [
      "a drag that ends on the arrow",
      (hand: Hand, arrow: Element) => hand.press(arrow).move(30, 0).move(-30, 0).release(),
    ],
    ["the right button", (hand: Hand, arrow: Element) => hand.tap(arrow, 2)],
  ])("stays closed for %s", (_name, act) => {
    const field = editor.add<FieldTextDropdown>(json, { loose: true });
    act(new Hand(), field.arrow_ as SVGImageElement);
    expect(field.dropDownOpen_).toBe(false);
  });

  test("stays closed on a block that can't be edited", () => {
    const field = editor.add<FieldTextDropdown>(json, { loose: true });
    field.sourceBlock_?.setEditable(false);
    new Hand().tap(field.arrow_ as SVGImageElement);
    expect(field.dropDownOpen_).toBe(false);
  });
});

describe("an icon menu", () => {
  // The value is part of the picture's address, so the address tells which icon was put on the
  // block.
  const icon = (value: string) => ({ value, src: `data:,${value}`, width: 48, height: 48, alt: value });
  // The placeholder fills a cell of the grid but is no menu item, so items() finds two buttons and
  // index 1 is "b".
  const json = {
    type: "field_iconmenu",
    options: [icon("a"), { type: "placeholder", width: 48, height: 48 }, icon("b")],
  };

  test.each(["mouse", "touch"] as const)(
    "puts the picture chosen by %s on the block around it",
    async (device) => {
      const field = editor.add<FieldIconMenu>(json);
      // The image goes on the holder, the block around the menu's own. Choosing an icon must write
      // its address there, besides setting the field's value.
      const picture = new FieldImage("", 40, 40);
      field.sourceBlock_?.getParent()?.inputList[0].appendField(picture as Field);
      // Kept from before the opening, since the block wears its secondary colour until the menu
      // closes.
      const colour = field.sourceBlock_?.getColour();
      new Hand(device).tap(bodyOf(field));
      expect(field.sourceBlock_?.getColour()).toBe(field.sourceBlock_?.getColourSecondary());
      const buttons = items();
      // An icon that isn't chosen has no such attribute at all, rather than "false".
      expect(buttons.map((button) => button.getAttribute("aria-selected"))).toEqual(["true", null]);
      new Hand(device).tap(buttons[1]);
      expect([field.getValue(), picture.getValue(), await editor.takeChanges()]).toEqual([
        "b",
        "data:,b",
        ["a > b"],
      ]);
      expect(field.sourceBlock_?.getColour()).toBe(colour);
    },
  );

  test("is as wide as its pictures", () => {
    // Seven icons need more than one column to be tested well; the rightmost edge of all buttons
    // counts, and 4 pixels must remain beside it.
    const field = editor.add<FieldIconMenu>({ ...json, options: [..."abcdefg"].map(icon) });
    field.showEditor_();
    const edges = items().map((button) => button.offsetLeft + button.offsetWidth);
    const { offsetLeft, clientWidth } = DropDownDiv.getContentDiv();
    expect(offsetLeft + clientWidth - Math.max(...edges)).toBe(4);
  });

  test("works on a loose block", () => {
    // There is no block around this one, so there is no picture to change; the choice must still
    // reach the field.
    const field = editor.add<FieldIconMenu>(json, { loose: true });
    new Hand().tap(bodyOf(field));
    new Hand().tap(items()[1]);
    expect(field.getValue()).toBe("b");
  });
});
