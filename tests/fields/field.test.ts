/*
 * Checks the base field class and the input row without drawing an editor: the shown text, the
 * width cache, the type registry, the validators, the change events and the joining of fields into
 * a row. Blocks live in a plain workspace that is made anew before each test, and many checks need
 * only a field that is bound to no block. Events arrive late, so the test that counts them flushes
 * once before it listens and again before it looks.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import { createSvgElement } from "../../src/core/base/utils";
import { Field, type FieldClass } from "../../src/core/fields/field";
import type { Block } from "../../src/core/model/block";
import * as Events from "../../src/core/model/events";
import { Workspace } from "../../src/core/model/workspace";
import { flush, listen } from "../support/projects";
import "../support/test_blocks";

let workspace: Workspace;

beforeEach(() => {
  workspace = new Workspace();
});

const NBSP = "\u00A0";

/**
 * Direction is an option of the whole workspace, so the block gets a workspace of its own instead
 * of the shared one.
 */
function rightToLeft(type: string, editable = true): Block {
  const block = new Workspace({ RTL: true }).newBlock(type);
  block.setEditable(editable);
  return block;
}

describe("the shown text", () => {
  // Four characters still fit. The fifth cuts the text to two and an ellipsis, so "12345" becomes
  // "12…".
  it.each([
    ["", NBSP],
    ["1234", "1234"],
    ["12345", "12…"],
    ["a b", `a${NBSP}b`],
  ])("of %j is %j", (text, shown) => {
    // Shortening and hard spaces belong to the display alone; getText must still return what was
    // put in.
    const field = new Field(text);
    expect([field.getDisplayText_(), field.getText()]).toEqual([shown, text]);
  });

  it("runs in its own direction in a right-to-left block", () => {
    const shown = (block: Block, text: string) => {
      const field = new Field(text);
      field.setSourceBlock(block);
      return field.getDisplayText_();
    };
    // U+202A starts a left-to-right run, U+202B a right-to-left one, and U+202C ends either. An
    // editable number block runs left to right; elsewhere "5" follows the block, but "-90" does
    // not. Empty text gets no marks.
    expect(shown(rightToLeft("math_number"), "5")).toBe("\u202A5\u202C");
    expect(shown(rightToLeft("math_number", false), "5")).toBe("\u202B5\u202C");
    expect(shown(rightToLeft("stop"), "5")).toBe("\u202B5\u202C");
    expect(shown(rightToLeft("stop"), "-90")).toBe("\u202A-90\u202C");
    expect(shown(rightToLeft("stop"), "")).toBe(NBSP);
  });

  it("marks a cut text in the drawing, to be measured again", () => {
    const field = new Field("12345");
    field.textElement_ = createSvgElement("text", {});
    field.updateTextNode_();
    expect(field.textElement_.textContent).toBe("12…");
    expect(field.textElement_.getAttribute("class")).toBe("tessaryText tessaryTextTruncated");
    // A width of 0 means that the size must be worked out again.
    expect(field.size_.width).toBe(0);
    field.setText("1");
    field.updateTextNode_();
    expect(field.textElement_.getAttribute("class")).toBe("tessaryText");
  });
});

it("measures a text once for each style, and only when it is laid out", () => {
  const svg = createSvgElement("svg", {});
  const text = createSvgElement("text", { class: "a" }, svg);
  text.textContent = "WWW";
  const measure = vi.spyOn(text, "getComputedTextLength");
  Field.startCache();
  // Outside the document the width is an estimate, 24 for three letters. It isn't cached, or the
  // first call after the append would not measure.
  expect(Field.getCachedWidth(text)).toBe(24);
  document.body.append(svg);
  const width = Field.getCachedWidth(text);
  expect(width).toBeGreaterThan(0);
  expect([Field.getCachedWidth(text), measure.mock.calls.length]).toEqual([width, 1]);
  // The class is part of the cache key, since a style can change the width of the same text.
  text.setAttribute("class", "b");
  Field.getCachedWidth(text);
  expect(measure.mock.calls.length).toBe(2);
  Field.stopCache();
  svg.remove();
});

describe("the registry", () => {
  // The last case inherits fromJson from Field and is refused all the same: a class needs its own.
  it.each<[string, unknown, string]>([
    ["", Field, 'Invalid field type ""'],
    ["  ", Field, 'Invalid field type "  "'],
    ["mine", undefined, "must have a fromJson function"],
    ["mine", class Mine extends Field {}, 'Field "Mine" must have a fromJson function'],
  ])("refuses %j with %o", (type, fieldClass, message) => {
    expect(() => Field.register(type, fieldClass as FieldClass)).toThrow(message);
    expect(Field.fromJson({ type })).toBeNull();
  });
});

it("asks the class first, then the user, each with three answers", () => {
  class Strict extends Field {
    override classValidator(text: string): string | null | undefined {
      return { bad: null, same: undefined }[text] ?? (text === "bad" ? null : text.toUpperCase());
    }
  }
  const asked: string[] = [];
  const field = new Strict("", (text) => {
    asked.push(text);
    return { NO: null, YES: "yes!" }[text];
  });
  // "bad" ends at the class and never reaches the user's function. "A" gets undefined there and
  // stays, "NO" gets null and is refused, and "YES" is replaced by "yes!".
  expect(["bad", "a", "no", "yes"].map((text) => field.callValidator(text))).toEqual([
    null,
    "A",
    null,
    "yes!",
  ]);
  expect(asked).toEqual(["A", "NO", "YES"]);
});

it("tells of a new value, but not of the same one in another form", async () => {
  const block = workspace.newBlock("stop");
  const field = new Field("5");
  block.appendDummyInput().appendField(field, "N");
  // Lets the events of making the block pass before anyone listens.
  await flush();
  const events = listen(workspace) as Events.BlockChange[];
  // The number 5 equals the held "5" and null is ignored, so neither is told. The step to "7"
  // takes effect silently.
  field.setValue(5);
  field.setValue(null);
  field.setValue("6");
  Events.withoutEvents(() => field.setValue("7"));
  await flush();
  expect(events.map(({ name, oldValue, newValue }) => [name, oldValue, newValue])).toEqual([["N", "5", "6"]]);
  expect(block.getFieldValue("N")).toBe("7");
  expect(() => field.setSourceBlock(block)).toThrow("Field already bound to a block.");
});

it("joins a row with the words that its options share", () => {
  const row = workspace.newBlock("stop").appendDummyInput();
  const menu = new Field("left");
  Object.assign(menu, { prefixField: "turn", suffixField: "now" });
  // The answer is the index after everything put in: prefix, menu and suffix make 0 + 3.
  expect(row.insertFieldAt(0, menu, "DIRECTION")).toBe(3);
  expect(row.fieldRow.map((field) => [field.getText(), field.name])).toEqual([
    ["turn", undefined],
    ["left", "DIRECTION"],
    ["now", undefined],
  ]);
  // An empty text without a name adds nothing, so the index stays 1; with a name it becomes a
  // fourth field.
  expect([row.insertFieldAt(1, ""), row.appendField("", "EMPTY").fieldRow.length]).toEqual([1, 4]);
  expect(() => row.insertFieldAt(-1, "a")).toThrow("index -1 out of bounds.");
  row.removeField("DIRECTION");
  expect(() => row.removeField("DIRECTION")).toThrow('Field "DIRECTION" not found.');
});
