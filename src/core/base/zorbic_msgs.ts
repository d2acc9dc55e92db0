import { hasOwn } from "./has_own";
import { Msg, replaceMsg, textsOf } from "./msg";

type Locales = Record<string, Record<string, string>>;

/** Kept on the page: the catalogue is a file of its own and brings its own copy of this module. */
const page = globalThis as { zorbicLocales?: Locales };
page.zorbicLocales ??= Object.create(null) as Locales;

/** Changes the editor's language. What was built before keeps its texts. */
export const ZorbicMsgs = {
  /** Tables of texts by locale code, for a catalogue to fill. */
  locales: page.zorbicLocales,
  currentLocale_: "en",

  setLocale(locale: string): void {
    if (!hasOwn(ZorbicMsgs.locales, locale)) {
      console.warn(`Ignoring unrecognized locale: ${locale}`);
      return;
    }
    ZorbicMsgs.currentLocale_ = locale;
    replaceMsg({ ...textsOf(Msg), ...ZorbicMsgs.locales[locale], [locale]: {} });
  },

  /** A text as it stands in the catalogue, with its placeholders; the default where the catalogue has none. */
  translate(msgId: string, defaultMsg: string, useLocale?: string): string {
    const locale = useLocale || ZorbicMsgs.currentLocale_;
    const texts = hasOwn(ZorbicMsgs.locales, locale) ? ZorbicMsgs.locales[locale] : {};
    return hasOwn(texts, msgId) ? texts[msgId] : defaultMsg;
  },
};
