import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { Msg, message, replaceMsg } from "../../src/core/base/msg";
import { ZorbicMsgs } from "../../src/core/base/zorbic_msgs";
import { spanishMessages } from "../../src/msg/es";
import { englishMessages } from "../../src/msg/messages";
import "../../src/msg/zorbic_msgs";

const { en: _en, ...texts } = englishMessages;
const { es: _es, ...spanish } = spanishMessages;
const english: Record<string, string> = texts;
const { locales } = ZorbicMsgs;
const files = import.meta.glob<Record<string, string>>("../../src/msg/json/*.json", {
  eager: true,
  import: "default",
});
const tables = Object.entries(files).map(([file, table]) => ({ code: codeOf(file), table }));

/** The texts whose slots stand in another order than in English: key, order, languages. */
const ORDERS = `
CONTROL_FOREACH 21: bn eu kk mn ja ja-Hira uz tr zh-cn
DATA_SETVARIABLETO 21: gl kk ht
DATA_CHANGEVARIABLEBY 21: an fr gl pt-br
DATA_ADDTOLIST 21: bn or
DATA_DELETEOFLIST 21: bn hi kk mn ja ja-Hira or tr zh-cn zh-tw
DATA_INSERTATLIST 312: ab
DATA_INSERTATLIST 321: bn hy hi kk lt mn ja ja-Hira zh-cn
DATA_INSERTATLIST 132: eu ko ku or ru tr zh-tw
DATA_REPLACEITEMOFLIST 213: ab bn eu ko hi kk ku lt mn ja ja-Hira or uz fi tr zh-cn zh-tw
DATA_REPLACEITEMOFLIST 312: ar ga gd
DATA_ITEMOFLIST 21: bn eu ko hy hi kk lt hu mn ja ja-Hira or uz fi tr zh-cn zh-tw
DATA_ITEMNUMOFLIST 21: bn gl ko hi kk mn ja ja-Hira or uz tr zh-cn
DATA_LISTCONTAINSITEM 21: am an es es-419 fil gd rap
EVENT_WHENGREATERTHAN 21: fa
LOOKS_SAYFORSECS 21: bn kk ku mn tr
LOOKS_THINKFORSECS 21: bn kk ku mn tr
LOOKS_CHANGEEFFECTBY 21: an fr gl pt-br
LOOKS_SETEFFECTTO 21: hi kk
LOOKS_GOFORWARDBACKWARDLAYERS 21: an da de es es-419 fa fr gd he lt ja ja-Hira rap sk fi tr
MOTION_GLIDESECSTOXY 231: ab lt
MOTION_GLIDETO 21: ab kk lt
OPERATORS_ADD 21: fa
OPERATORS_SUBTRACT 21: fa he
OPERATORS_MULTIPLY 21: fa
OPERATORS_DIVIDE 21: fa he
OPERATORS_GT 21: fa
OPERATORS_LT 21: fa
OPERATORS_LETTEROF 21: bn ko hy hi kk lt hu mn ja ja-Hira or tr zh-cn zh-tw
OPERATORS_CONTAINS 21: am an es fil gd ku rap
OPERATORS_MATHOP 21: bn et eu hy hi ka kk mn ja ja-Hira or tr
SENSING_COLORISTOUCHINGCOLOR 21: fil hi ku
SENSING_OF 21: bn et eu ko hy hi ka kk lt hu mn ja ja-Hira or fi tr zh-cn zh-tw
SOUND_SETEFFECTO 21: hi kk
SOUND_CHANGEEFFECTBY 21: an fr pt-br
VARIABLE_ALREADY_EXISTS_FOR_ANOTHER_TYPE 21: eu nb uz tr
DELETE_VARIABLE_CONFIRMATION 21: bn eu ko hy hi is ka kk hu mn ja ja-Hira nb or uz th km fi tr zh-tw
CANNOT_DELETE_VARIABLE_PROCEDURE 21: ko
`;

/** Texts of which the editor finds the menu entry that was chosen; so the entries of one menu must differ. */
const MENUS = [
  /^(DUPLICATE|DELETE_BLOCK|ADD_COMMENT|REMOVE_COMMENT|EDIT_PROCEDURE)$/,
  /^(RENAME|NEW|DELETE)_VARIABLE$/,
  /^(RENAME|NEW|DELETE)_LIST$/,
  /^CONTROL_STOP_/,
  /^DATA_INDEX_/,
  /^EVENT_WHENGREATERTHAN_/,
  /^EVENT_WHENKEYPRESSED_/,
  /^LOOKS_EFFECT_/,
  /^LOOKS_GOTOFRONTBACK_/,
  /^LOOKS_GOFORWARDBACKWARDLAYERS_/,
  /^LOOKS_NUMBERNAME_/,
  /^MOTION_GLIDETO_/,
  /^MOTION_GOTO_/,
  /^MOTION_POINTTOWARDS_/,
  /^MOTION_ALIGNSCENE_/,
  /^MOTION_SETROTATIONSTYLE_/,
  /^OPERATORS_MATHOP_/,
  /^SENSING_CURRENT_/,
  /^SENSING_OF_/,
  /^SENSING_SETDRAGMODE_/,
  /^SENSING_TOUCHINGOBJECT_/,
  /^SOUND_EFFECTS_/,
];

/** These become names and values in projects. */
const DATA = /^(PROCEDURE_DEFAULT_NAME|DEFAULT_LIST_ITEM|DEFAULT_BROADCAST_MESSAGE_NAME)$/;

function codeOf(file: string): string {
  return file.replace(/.*\/(.*)\.json/, "$1");
}

function slots(text: string): string {
  return (text.match(/%\d+/g) ?? []).join(" ");
}

function faultOf(code: string, key: string, text: string): string | undefined {
  if (!(key in english)) return "no text has this key";
  // The page shows the Spanish texts without the English ones beside them: they are all there.
  if (code !== "es" && text === english[key]) return "is the English text: leave it out";
  const needed = slotOrders.get(`${code} ${key}`) ?? slots(english[key]);
  if (slots(text) !== needed) return `needs ${needed || "no slots"}, has ${slots(text) || "none"}`;
  if (!text || /%%|%\{|[\n\t\\]/.test(text)) return `is empty or holds a sign that texts can't have: ${text}`;
  if (DATA.test(key) && /["<>&%]|^\s*$/.test(text))
    return `becomes data and must do without " < > & %: ${text}`;
}

const slotOrders = new Map(
  ORDERS.trim()
    .split("\n")
    .flatMap((line) => {
      const [key, order, ...codes] = line.split(/:? /);
      const needed = [...order].map((digit) => `%${digit}`).join(" ");
      return codes.map((code) => [`${code} ${key}`, needed]);
    }),
);

test("every language has its texts for the same slots, without signs that mean something else", () => {
  const faults = tables.flatMap(({ code, table }) =>
    Object.entries(table).flatMap(([key, text]) => {
      const fault = faultOf(code, key, text);
      return fault ? `${code} ${key}: ${fault}` : [];
    }),
  );
  expect(faults).toEqual([]);
});

test("no menu has an entry twice in any language", () => {
  const faults: string[] = [];
  for (const [code, table] of Object.entries(locales)) {
    for (const menu of MENUS) {
      const entries = Object.keys(table).filter((key) => menu.test(key));
      const twice = entries.filter((key) =>
        entries.some((other) => other < key && table[other] === table[key]),
      );
      faults.push(...twice.map((key) => `${code} ${key}: the menu has "${table[key]}" already`));
    }
  }
  expect(faults).toEqual([]);
});

describe("the catalogue", () => {
  beforeEach(() => Object.assign(Msg, englishMessages, { ROVANEL_FORWARD_ALT: "Avanzar" }));
  afterEach(() => {
    replaceMsg({});
    ZorbicMsgs.currentLocale_ = "en";
  });

  test("has a file for each of its 80 languages, and in each every text in one order", () => {
    expect(Object.keys(locales)).toHaveLength(80);
    expect(Object.keys(locales).sort()).toEqual(tables.map(({ code }) => code).sort());
    for (const table of Object.values(locales)) expect(Object.keys(table)).toEqual(Object.keys(english));
  });

  test("gives the page's Spanish texts, and nothing of the language before", () => {
    ZorbicMsgs.setLocale("zh-tw");
    ZorbicMsgs.setLocale("es");
    expect(Msg).toMatchObject({ ...spanish, SENSING_ONLINE: "online?" });
    expect(message("COLLAPSE_ALL")).toBe("Contraer bloques");
    ZorbicMsgs.setLocale("en");
    expect(Msg).toMatchObject({ ...english, ROVANEL_FORWARD_ALT: "Avanzar" });
    expect(message("COLLAPSE_ALL")).toBe("Collapse Blocks");
  });

  test.each(["ES", "zh_cn", "ja-hira", "constructor"])("doesn't know %s", (code) => {
    vi.spyOn(console, "warn").mockImplementation(() => {});
    const before = Msg;
    ZorbicMsgs.setLocale(code);
    expect(console.warn).toHaveBeenCalledWith(`Ignoring unrecognized locale: ${code}`);
    expect([Msg, ZorbicMsgs.currentLocale_]).toEqual([before, "en"]);
  });
});
