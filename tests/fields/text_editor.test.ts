import { beforeEach, describe, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { Tessary } from "../../src/core/base/tessary";
import { FieldTextInput } from "../../src/core/fields/field_textinput";
import * as WidgetDiv from "../../src/core/widgets/widget_div";
import { Hand } from "../support/gestures";
import { bodyOf, SmallEditor, shownText } from "./editor";

let editor: SmallEditor;
beforeEach(() => {
  editor = new SmallEditor();
});

function openText(text = "ab"): FieldTextInput {
  const field = editor.add<FieldTextInput>({ type: "field_input", text });
  new Hand().tap(bodyOf(field));
  return field;
}

const elsewhere = { x: 50, y: 300 };

describe("the text editor", () => {
  test("the first key replaces the text, the block follows, Enter keeps it", async () => {
    const field = openText();
    await userEvent.keyboard("hello");
    expect(shownText(field)).toBe("he…");
    await userEvent.keyboard("{Enter}");
    expect(field.getValue()).toBe("hello");
    expect((await editor.takeChanges()).at(-1)).toMatch(/> hello$/);
    await expect.poll(() => FieldTextInput.htmlInput_).toBeNull();
    expect(WidgetDiv.DIV.className).toBe("tessaryWidgetDiv");
  });

  test("Escape brings the old text back", async () => {
    const field = openText();
    await userEvent.keyboard("xy{Escape}");
    expect([field.getValue(), shownText(field)]).toEqual(["ab", "ab"]);
  });

  test("a text that is undone while it is typed stays undone", async () => {
    const field = openText();
    await userEvent.keyboard("x");
    editor.workspace.undo(false);
    new Hand().tap(elsewhere);
    expect(field.getValue()).toBe("ab");
  });

  test.each(["{Enter}", "{ArrowLeft}{Enter}", "x{Escape}"])(
    "a text that is not changed by %s keeps its line break",
    async (keys) => {
      const field = openText();
      new Hand().tap(elsewhere);
      field.setValue("two\nlines");
      new Hand().tap(bodyOf(field));
      await userEvent.keyboard(keys);
      expect(field.getValue()).toBe("two\nlines");
    },
  );

  test("a press elsewhere keeps the text at once, a rejected one gives the old text back", () => {
    const field = openText();
    field.setValidator((text) => (text === "bad" ? null : text.toUpperCase()));
    const input = FieldTextInput.htmlInput_ as HTMLInputElement;
    const type = (text: string) => {
      input.value = text;
      input.dispatchEvent(new InputEvent("input"));
    };
    type("bad");
    expect([shownText(field), input.className]).toEqual(["bad", "tessaryHtmlInput tessaryInvalidInput"]);
    new Hand().tap(elsewhere);
    expect([field.getValue(), WidgetDiv.isVisible()]).toEqual(["ab", false]);
  });

  test.each([
    ["in a slot", false],
    ["on a loose white block", true],
  ])("%s grows with its text, evenly to both sides, up to a limit", async (_place, loose) => {
    const field = editor.add<FieldTextInput>({ type: "field_input", text: "1" }, { loose });
    new Hand().tap(bodyOf(field));
    const middle = () => {
      const { left, width } = WidgetDiv.DIV.getBoundingClientRect();
      return left + width / 2;
    };
    const body = bodyOf(field).getBoundingClientRect();
    for (const text of ["1", "12345", "12345678901"]) {
      (FieldTextInput.htmlInput_ as HTMLInputElement).value = text;
      field.resizeEditor_();
      await Promise.all(WidgetDiv.DIV.getAnimations().map((animation) => animation.finished));
      expect(Math.abs(middle() - (body.left + body.width / 2))).toBeLessThan(1.5);
    }
    expect(WidgetDiv.DIV.style.width).toBe("97px");
  });

  test("keeps its size when the keyboard of a phone takes a part of the window", () => {
    openText();
    const { cssText } = WidgetDiv.DIV.style;
    window.dispatchEvent(new Event("resize"));
    expect(WidgetDiv.DIV.style.cssText).toBe(cssText);
  });

  test("Tab goes on to the next text field and closes the first editor at once", async () => {
    const first = editor.add<FieldTextInput>({ type: "field_input", text: "one" }, { loose: true });
    const second = new FieldTextInput("two");
    first.sourceBlock_?.inputList[0].appendField(second, "SECOND");
    first.showEditor_();
    await userEvent.keyboard("1{Tab}");
    expect(first.getValue()).toBe("1");
    expect(WidgetDiv.DIV.querySelectorAll("input")).toHaveLength(1);
    expect(FieldTextInput.htmlInput_?.value).toBe("two");
  });

  test("closes with its block, before the window can change and ask for its place", () => {
    const field = openText();
    field.sourceBlock_?.getParent()?.dispose(false);
    window.dispatchEvent(new Event("resize"));
    expect([WidgetDiv.isVisible(), FieldTextInput.htmlInput_]).toEqual([false, null]);
  });

  test("leaves the clearing of the workspace one step to undo", async () => {
    openText();
    for (const x of [700, 900]) editor.add({ type: "field_input", text: "ab" }, { x });
    await userEvent.keyboard("xy");
    editor.workspace.clear();
    await editor.takeChanges();
    editor.workspace.undo(false);
    expect(editor.workspace.getTopBlocks(false)).toHaveLength(3);
  });
});

describe("an editor that opened without a keyboard", () => {
  test.each([
    ["{Shift>}{/Shift}", "ab"],
    ["{ArrowLeft}", "ab"],
    ["7", "7"],
    ["{Backspace}", ""],
    ["{Delete}", ""],
    ["x", "ab"],
  ])("%s gives %s", async (key, text) => {
    const field = editor.add<FieldTextInput>({ type: "field_input", text: "ab" });
    field.setRestrictor(/\d/);
    (document.activeElement as HTMLElement | null)?.blur();
    field.showEditor_(true);
    await userEvent.keyboard(key);
    expect(FieldTextInput.htmlInput_?.value).toBe(text);
    await userEvent.keyboard("{Enter}");
    expect(field.getValue()).toBe(text);
  });

  test("leaves keys alone that the page has handled", () => {
    editor.add<FieldTextInput>({ type: "field_input", text: "ab" }).showEditor_(true);
    const list = document.body.appendChild(document.createElement("ul"));
    list.addEventListener("keydown", (event) => event.preventDefault());
    list.dispatchEvent(new KeyboardEvent("keydown", { key: "Delete", bubbles: true, cancelable: true }));
    list.remove();
    expect(FieldTextInput.htmlInput_?.value).toBe("ab");
  });

  test("keeps the shortcuts from the blocks", async () => {
    const field = editor.add<FieldTextInput>({ type: "field_input", text: "ab" });
    const block = field.sourceBlock_?.getParent();
    block?.select();
    (document.activeElement as HTMLElement | null)?.blur();
    field.showEditor_(true);
    await userEvent.keyboard("{Control>}x{/Control}{Delete}");
    expect(Tessary.selected).toBe(block);
    expect(editor.workspace.getAllBlocks(false)).toHaveLength(2);
  });
});

describe("a text field's value", () => {
  test("changes with one event, even when the validators reject it", async () => {
    const field = editor.add<FieldTextInput>({ type: "field_input", text: "ab" });
    field.setValidator(() => null);
    field.setValue("c");
    field.setValue("c");
    expect(field.getValue()).toBe("c");
    expect(await editor.takeChanges()).toEqual(["ab > c"]);
  });

  test.each([
    ["1,000", "1000", "1000"],
    ["1O", "10", "10"],
    ["12abc", "12", "12"],
    ["one", "0", "0"],
    ["abc", null, null],
    ["", "0", "0"],
    [" .5", "0.5", "0"],
    ["-3.7", "-3.7", "0"],
  ])("the number validators make %s into %s and %s", (text, number, natural) => {
    expect(FieldTextInput.numberValidator(text)).toBe(number);
    expect(FieldTextInput.nonnegativeIntegerValidator(text)).toBe(natural);
  });
});
