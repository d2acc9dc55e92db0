import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { Msg, message, replaceMsg } from "../../src/core/base/msg";
import { replaceMessageReferences } from "../../src/core/base/utils";
import { ZorbicMsgs } from "../../src/core/base/zorbic_msgs";
import { spanishMessages } from "../../src/msg/es";
import { englishMessages } from "../../src/msg/messages";

const { en: _en, ...english } = englishMessages;
const { es: _es, ...spanish } = spanishMessages;
const texts: Record<string, string> = english;

function placeholders(text: string): string {
  return (text.match(/%\d+/g) ?? []).sort().join();
}

afterEach(() => replaceMsg({}));

describe("the Spanish texts", () => {
  test("are there for every English one but the question that no block asks in Spanish", () => {
    expect(Object.keys(texts)).toHaveLength(284);
    expect([...Object.keys(spanish), "SENSING_ONLINE"].sort()).toEqual(Object.keys(texts).sort());
  });

  test("hold the same placeholders, and sentences without stray blanks or signs", () => {
    const faulty = Object.entries(spanish).filter(
      ([key, text]) =>
        placeholders(text) !== placeholders(texts[key]) ||
        !/^(¿.+\?|¡.+!|[^¿?¡!]+)$/.test(text) ||
        /^\s|\s\s|\s$/.test(text),
    );
    expect(faulty).toEqual([]);
  });

  test("answer references in any letter case", () => {
    Object.assign(Msg, spanishMessages);
    const text = "%{TSY_CATEGORY_MOTION} %{tsy_category_motion} %{TSY_es} %{TSY_NOTHING} %{TSY_CATEGORY";
    expect(replaceMessageReferences(text)).toBe(
      "Movimiento Movimiento %{TSY_es} %{TSY_NOTHING} %{TSY_CATEGORY",
    );
  });
});

test("a text that no table has comes in the language of the table", () => {
  Object.assign(Msg, englishMessages);
  expect(message("TODAY")).toBe("Today");
  Object.assign(Msg, spanishMessages);
  expect(message("TODAY")).toBe("Hoy");
});

describe("the locale switch", () => {
  beforeEach(() => {
    vi.spyOn(console, "warn").mockImplementation(() => {});
    Object.assign(Msg, { ROVANEL_STOP_ALT: "Detener", UNDO: "Deshacer", REDO: "Rehacer" });
    ZorbicMsgs.locales.fr = { UNDO: "Annuler", REDO: "" };
  });
  afterEach(() => {
    delete ZorbicMsgs.locales.fr;
    ZorbicMsgs.currentLocale_ = "en";
  });

  test("puts a new table with the locale's texts in place of the old one", () => {
    const before = Msg;
    ZorbicMsgs.setLocale("fr");
    expect({ ...Msg }).toEqual({ ROVANEL_STOP_ALT: "Detener", UNDO: "Annuler", REDO: "", fr: {} });
    expect(before.UNDO).toBe("Deshacer");
    expect(ZorbicMsgs.currentLocale_).toBe("fr");
  });

  test.each(["FR", "es", "constructor"])("leaves the table alone for the unknown %s", (locale) => {
    const before = Msg;
    ZorbicMsgs.setLocale(locale);
    expect(console.warn).toHaveBeenCalledWith(`Ignoring unrecognized locale: ${locale}`);
    expect(Msg).toBe(before);
    expect(ZorbicMsgs.currentLocale_).toBe("en");
  });

  test("translates single texts without switching", () => {
    const { translate } = ZorbicMsgs;
    expect(translate("UNDO", "undo")).toBe("undo");
    expect(translate("UNDO", "undo", "fr")).toBe("Annuler");
    expect(translate("REDO", "redo", "fr")).toBe("");
    expect(translate("constructor", "none", "fr")).toBe("none");
    ZorbicMsgs.setLocale("fr");
    expect(translate("UNDO", "undo", "")).toBe("Annuler");
    expect(translate("ROVANEL_STOP_ALT", "stop")).toBe("stop");
  });
});
