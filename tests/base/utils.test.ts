import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { Msg, replaceMsg } from "../../src/core/base/msg";
import * as utils from "../../src/core/base/utils";
import { createXmlElement, parseXml, serializeXml } from "../../src/core/base/xml_text";

describe("messages", () => {
  const before = Msg;
  beforeAll(() =>
    replaceMsg({
      CONTROL_REPEAT: "repeat %1",
      CATEGORY_MOTION: "Motion",
      LOOP: "a %{TSY_LOOP}",
      EMPTY: "",
    }),
  );
  afterAll(() => replaceMsg(before));

  test.each([
    ["", []],
    ["a %1 b %2", ["a ", 1, " b ", 2]],
    ["%1%2", [1, 2]],
    ["%01", [1]],
    ["50%%", ["50%"]],
    ["%", ["%"]],
    ["%a", ["%a"]],
    ["x %{tsy_control_repeat} y", ["x repeat ", 1, " y"]],
    ["%{TSY_NO_SUCH_KEY}", ["%{TSY_NO_SUCH_KEY}"]],
    ["%{TSY_}", ["%{TSY_}"]],
    ["a %{TSY_CATEGORY_MOTION %1", ["a %{TSY_CATEGORY_MOTION %1"]],
    ["%{TSY_LOOP}", ["a %{TSY_LOOP}"]],
  ])("splits %j", (text, tokens) => {
    expect(utils.tokenizeInterpolation(text)).toEqual(tokens);
  });

  test.each([
    ["a %1 b", "a %1 b"],
    ["50%%", "50%"],
    ["%{TSY_CONTROL_REPEAT}", "repeat %1"],
    ["x%{TSY_EMPTY}y", "xy"],
    [7, 7],
  ])("resolves the references of %j", (text, resolved) => {
    expect(utils.replaceMessageReferences(text)).toBe(resolved);
  });

  test("warns of references without a message", () => {
    const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
    expect(utils.checkMessageReferences("x%{TSY_A}%{TSY_CATEGORY_MOTION}%{TSY_B} %{tsy_c}")).toBe(false);
    expect(warn.mock.calls).toEqual([
      ["WARNING: No message string for %{TSY_A}."],
      ["WARNING: No message string for %{TSY_B}."],
    ]);
    warn.mockRestore();
  });
});

test.each([
  [["turn left", "turn right"], 5, 0],
  [["the left side", "the right side"], 4, 5],
  [["abc", "abd"], 0, 0],
  [["abc", "abc def"], 3, 0],
  [["abc", "abcd"], 0, 0],
  [["abcd", "abc"], 3, 0],
  [["one"], 3, 3],
  [[], 0, 0],
])("counts the common words of %j", (texts, prefix, suffix) => {
  expect([utils.commonWordPrefix(texts), utils.commonWordSuffix(texts)]).toEqual([prefix, suffix]);
});

test.each([
  ["short", 10, "short"],
  ["aaa bbb ccc ddd eee", 7, "aaa bbb ccc\nddd eee"],
  ["The quick brown fox jumps over the lazy dog.", 20, "The quick brown fox\njumps over the lazy dog."],
  ["Hello, world. This is a test of the wrap.", 15, "Hello, world.\nThis is a test\nof the wrap."],
  ["          ", 5, ""],
])("wraps %j at %i", (text, limit, wrapped) => {
  expect(utils.wrap(text, limit)).toBe(wrapped);
});

describe("drawing", () => {
  test("keeps style classes as whole words", () => {
    const element = utils.createSvgElement("g", { class: "b  a b" });
    expect(utils.addClass(element, "a")).toBe(false);
    expect(utils.removeClass(element, "b")).toBe(true);
    expect(element.getAttribute("class")).toBe("a");
    utils.removeClass(element, "a");
    expect(element.hasAttribute("class")).toBe(false);
  });

  test.each([
    [{ x: "12.7", y: "3", transform: "translate(10,20) scale(2)" }, [22, 23]],
    [{ transform: "translate(5)" }, [5, 0]],
    [{ transform: "translate(10 ,20)" }, [10, 0]],
    [{ style: "transform: translate3d(4px, 6px, 0px)" }, [4, 6]],
  ])("reads the offset of %j", (attributes, [x, y]) => {
    expect(utils.getRelativeXY(utils.createSvgElement("g", attributes as Record<string, string>))).toEqual({
      x,
      y,
    });
  });

  test("adds offsets up to the container, scaled", () => {
    const container = document.createElement("div");
    container.className = "injectionDiv";
    const svg = utils.createSvgElement("svg", {}, container);
    const outer = utils.createSvgElement("g", { transform: "translate(100,0) scale(2)" }, svg);
    const inner = utils.createSvgElement("g", { transform: "translate(5,5)" }, outer);
    expect(utils.getInjectionDivXY_(inner)).toEqual({ x: 110, y: 10 });
  });

  test("rounds halves away from zero", () => {
    expect([27.5, -27.5, -3.5, 0.4].map(utils.roundHalfAway)).toEqual([28, -28, -4, 0]);
  });
});

test("writes XML that can be read again", () => {
  const element = createXmlElement("field");
  element.textContent = `a\u0000b\u0008<\ud83e\udd16\ud83e`;
  const text = serializeXml(element);
  expect(text).toBe("<field>ab&lt;\ud83e\udd16</field>");
  expect(parseXml(text)?.documentElement.textContent).toBe("ab<\ud83e\udd16");
  expect(parseXml("<xml><block></xml>")).toBeNull();
});
