/** Texts by key; each language file also leaves an empty record under its language code. */
export type MessageTable = Record<string, string | Record<string, never> | undefined>;

/** The texts of the editor's language. The whole table may be replaced: look a text up where it is used. */
export let Msg: MessageTable = Object.create(null);

export function replaceMsg(table: MessageTable): void {
  Msg = Object.assign(Object.create(null), table);
}

/** The table without the marks of its languages. */
export function textsOf(table: MessageTable): MessageTable {
  return Object.fromEntries(Object.entries(table).filter(([, text]) => typeof text === "string"));
}

/** Texts that the message tables lack, in English and in Spanish. */
const FALLBACKS = new Map([
  ["COLLAPSE_ALL", { en: "Collapse Blocks", es: "Contraer bloques" }],
  ["EXPAND_ALL", { en: "Expand Blocks", es: "Expandir bloques" }],
  ["TODAY", { en: "Today", es: "Hoy" }],
]);

export function message(key: string): string {
  const text = Msg[key];
  if (typeof text === "string") return text;
  const isSpanish = "es" in Msg || "es-419" in Msg;
  return FALLBACKS.get(key)?.[isSpanish ? "es" : "en"] ?? "";
}

/** Puts values in place of "%1", "%2" ... in one pass, so that a value may itself hold a "%" or a "$". */
export function fillMessage(text: string, ...values: unknown[]): string {
  return text.replace(/%(\d+)/g, (mark, number) => {
    const index = Number(number) - 1;
    return index in values ? String(values[index]) : mark;
  });
}
