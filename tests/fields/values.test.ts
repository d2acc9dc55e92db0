import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { replaceMsg } from "../../src/core/base/msg";
import { Tessary } from "../../src/core/base/tessary";
import type { FieldCheckbox } from "../../src/core/fields/field_checkbox";
import type { FieldColour } from "../../src/core/fields/field_colour";
import { FieldColourSlider } from "../../src/core/fields/field_colour_slider";
import { FieldDate } from "../../src/core/fields/field_date";
import type { FieldLabelSerializable } from "../../src/core/fields/field_label_serializable";
import { FieldVariable } from "../../src/core/fields/field_variable";
import type { FieldVariableGetter } from "../../src/core/fields/field_variable_getter";
import * as Events from "../../src/core/model/events";
import * as DropDownDiv from "../../src/core/widgets/drop_down_div";
import type { MenuItem } from "../../src/core/widgets/menu";
import * as WidgetDiv from "../../src/core/widgets/widget_div";
import { Hand } from "../support/gestures";
import { bodyOf, SmallEditor } from "./editor";

let editor: SmallEditor;
beforeEach(() => {
  editor = new SmallEditor();
});
afterEach(() => replaceMsg({}));

const inWidget = (selector: string) => [...WidgetDiv.DIV.querySelectorAll<HTMLElement>(selector)];

describe("a checkbox", () => {
  test.each([
    ["true", "TRUE"],
    ["yes", "FALSE"],
    [1, "TRUE"],
    [null, "FALSE"],
  ])("set to %s is %s", (state, value) => {
    const field = editor.add<FieldCheckbox>({ type: "field_checkbox", checked: value === "FALSE" });
    field.setValue(state);
    expect(field.getValue()).toBe(value);
  });

  test("is set by a click and cleared by undo", async () => {
    const field = editor.add<FieldCheckbox>({ type: "field_checkbox" });
    new Hand().tap(bodyOf(field));
    expect([field.getValue(), await editor.takeChanges()]).toEqual(["TRUE", ["false > true"]]);
    editor.workspace.undo(false);
    expect([field.getValue(), field.checkElement_?.style.display]).toEqual(["FALSE", "none"]);
  });
});

describe("a colour", () => {
  test("is picked from the grid and fills the block", async () => {
    const field = editor.add<FieldColour>({ type: "field_colour", colour: "#ff0000" });
    expect([field.getText(), field.sourceBlock_?.getColour()]).toEqual(["#f00", "#ff0000"]);
    field.setColours(["#00ff00", "#12a4b6", "#ff0000"]).setColumns(2);
    new Hand().tap(bodyOf(field));
    const cells = inWidget("button");
    expect(cells.map((cell) => cell.ariaPressed)).toEqual(["false", "false", "true"]);
    expect(cells[2].offsetTop).toBeGreaterThan(cells[1].offsetTop);
    new Hand().tap(cells[1]);
    expect([field.getText(), WidgetDiv.isVisible()]).toEqual(["#12a4b6", false]);
    expect(await editor.takeChanges()).toEqual(["#ff0000 > #12a4b6"]);
  });

  test("is mixed with sliders that leave each other in place", async () => {
    const json = { type: "field_colour_slider", colour: "#ff0000" };
    const field = editor.add<FieldColourSlider>(json, { loose: true });
    new Hand().tap(bodyOf(field));
    const content = DropDownDiv.getContentDiv();
    const sliders = [...content.querySelectorAll("input")];
    const readouts = () =>
      [...content.querySelectorAll(".zorbicColourPickerReadout")].map((one) => one.textContent);
    const slide = (index: number, value: number) => {
      sliders[index].value = String(value);
      sliders[index].dispatchEvent(new Event("input"));
    };
    expect([readouts(), await editor.takeChanges()]).toEqual([["0", "100", "100"], []]);
    slide(0, 120);
    expect([field.getValue(), readouts()]).toEqual(["#00ff00", ["33", "100", "100"]]);
    slide(2, 0);
    slide(2, 255);
    expect(field.getValue()).toBe("#00ff00");
    field.setValidator(() => null);
    slide(0, 0);
    expect([field.getValue(), field.sourceBlock_?.getColour()]).toEqual(["#00ff00", "#00ff00"]);
  });

  test("refuses a picked colour that no project could hold", () => {
    const field = editor.add<FieldColourSlider>({ type: "field_colour_slider", colour: "#ff0000" });
    FieldColourSlider.activateEyedropper_ = (picked) => picked("#0f0");
    expect(() => field.activateEyedropperInternal_()).toThrow("Invalid colour: #0f0");
    expect(field.getValue()).toBe("#ff0000");
    FieldColourSlider.activateEyedropper_ = null;
  });

  test("a field that goes leaves another's sliders and the running action alone", () => {
    const field = editor.add<FieldColourSlider>({ type: "field_colour_slider", colour: "#ff0000" });
    const other = editor.add<FieldColourSlider>(
      { type: "field_colour_slider", colour: "#00ff00" },
      { x: 700 },
    );
    field.showEditor_();
    Events.setGroup("action");
    other.dispose();
    expect(Events.getGroup()).toBe("action");
    Events.setGroup(false);
    const [hue] = DropDownDiv.getContentDiv().querySelectorAll("input");
    hue.value = "120";
    hue.dispatchEvent(new Event("input"));
    expect(field.getValue()).toBe("#00ff00");
  });
});

test.each([
  { type: "field_colour", colour: "#ff0000" },
  { type: "field_date", date: "2024-02-29" },
])("on a low screen all of the picker of a $type is in view, and the field beside it", async (json) => {
  await page.viewport(800, 360);
  try {
    for (const x of [400, 1000]) {
      const field = editor.add<FieldColour | FieldDate>(json, { x, y: 180 });
      field.showEditor_();
      const picker = WidgetDiv.DIV.firstElementChild as HTMLElement;
      const { top, bottom, left, right } = picker.getBoundingClientRect();
      expect([top >= 0, bottom <= 360, picker.scrollHeight <= picker.clientHeight]).toEqual([
        true,
        true,
        true,
      ]);
      const box = field.getScaledBBox_();
      expect(left > box.right - 1 || right < box.left + 1).toBe(true);
    }
  } finally {
    await page.viewport(1280, 800);
  }
});

describe("a date", () => {
  test("is picked from a calendar in the language of the messages", () => {
    replaceMsg({ es: {} });
    const field = editor.add<FieldDate>({ type: "field_date", date: "2024-02-29" });
    field.showEditor_();
    expect(inWidget(".tessaryDateHeader span")[0].textContent).toBe("febrero de 2024");
    expect(inWidget(".tessaryDateToday")[0].textContent).toBe("Hoy");
    expect(inWidget(".tessaryDateSelected").map((day) => day.textContent)).toEqual(["29"]);
    inWidget(".tessaryDateHeader button")[1].click();
    inWidget(".tessaryDateGrid button:not(.tessaryDateOtherMonth)")[30].click();
    expect([field.getValue(), WidgetDiv.isVisible()]).toEqual(["2024-03-31", false]);
  });

  test("may be none, and is today's without one", () => {
    const now = new Date();
    const field = new FieldDate();
    expect(new Date(`${field.getValue()}T00:00`).toDateString()).toBe(now.toDateString());
  });

  test.each(["soon", "1/2/2024", "2024-02-31", "2024"])("that reads %s opens this month", (date) => {
    const field = editor.add<FieldDate>({ type: "field_date", date });
    field.showEditor_();
    expect([field.getValue(), inWidget(".tessaryDateSelected")]).toEqual([date, []]);
    expect(inWidget("[aria-current]")).toHaveLength(1);
  });
});

describe("a variable", () => {
  const labels = (field: FieldVariable) => field.getOptions().map(([label]) => label);
  const choose = (field: FieldVariable, value: string) =>
    field.onItemSelected(null as never, { value } as MenuItem);
  const texts = { RENAME_VARIABLE: "Rename", DELETE_VARIABLE: 'Delete "%1"', NEW_BROADCAST_MESSAGE: "New" };

  function addVariable(json: object): FieldVariable {
    return editor.add({ type: "field_variable", ...json }, { loose: true });
  }

  test("is made with its field, and chosen from a sorted menu", async () => {
    replaceMsg(texts);
    for (const name of ["item10", "item2", "Apple"]) editor.workspace.createVariable(name);
    editor.workspace.createVariable("a list", "list");
    const field = addVariable({ variable: "$& count" });
    expect(labels(field)).toEqual(["$& count", "Apple", "item2", "item10", "Rename", 'Delete "$& count"']);
    expect(await editor.takeChanges()).toEqual([]);
    const [, [, apple]] = field.getOptions();
    const before = field.getValue();
    choose(field, apple as string);
    expect([field.getText(), await editor.takeChanges()]).toEqual(["Apple", [`${before} > ${apple}`]]);
  });

  test("has room for its name from the start", () => {
    const field = addVariable({ variable: "a rather long name" });
    const [box, text] = [field.box_, field.textElement_].map(
      (part) => part?.getBoundingClientRect().width ?? 0,
    );
    expect(box).toBeGreaterThan(text);
  });

  test("refuses a shadow block, an unknown id and a wrong type", () => {
    const list = editor.workspace.createVariable("a list", "list");
    const field = addVariable({ variable: "count" });
    expect(() => field.setValue("nobody")).toThrow(
      "Variable id doesn't point to a real variable!  ID was nobody",
    );
    expect(() => field.setValue(list.getId())).toThrow(
      "Variable type doesn't match this field!  Type was list",
    );
    expect(field.getText()).toBe("count");
    const shadow = editor.add({ type: "field_checkbox" }).sourceBlock_;
    expect(() => shadow?.inputList[0].appendField(new FieldVariable("x"))).toThrow("on shadow blocks");
  });

  test("that is a message starts its menu with a new one", () => {
    replaceMsg(texts);
    vi.spyOn(Tessary, "prompt").mockImplementation((_question, _old, answer) => answer("bye"));
    const field = addVariable({ variable: "hello", variableTypes: ["broadcast_msg"] });
    expect(labels(field)).toEqual(["New", "hello"]);
    choose(field, "NEW_BROADCAST_MESSAGE_ID");
    expect(field.getText()).toBe("bye");
  });

  test("shown as a label takes its name from the workspace", () => {
    const list = editor.workspace.createVariable("my list", "list");
    const field = editor.add<FieldVariableGetter>({
      type: "field_variable_getter",
      text: "my list",
      variableType: "list",
    });
    expect([field.getValue(), field.getText()]).toEqual([list.getId(), "my list"]);
    editor.workspace.renameVariableById(list.getId(), "ours");
    expect([field.getText(), field.isCurrentlyEditable()]).toEqual(["ours", false]);
  });
});

test("a short label that is saved stands in the middle of a field's width without growing to it", () => {
  const field = editor.add<FieldLabelSerializable>({ type: "field_label_serializable", text: "i" });
  expect(field.textElement_?.getAttribute("x")).toBe("24");
  expect(field.getSize().width).toBeLessThan(24);
});
