import { hasOwn } from "./has_own";
import { Msg, replaceMsg } from "./msg";

/** Changes the editor's language. What was built before keeps its texts. */
export const ZorbicMsgs = {
  /** Tables of texts by locale code, for a catalogue to fill. */
  locales: Object.create(null) as Record<string, Record<string, string>>,
  currentLocale_: "en",

  setLocale(locale: string): void {
    if (!hasOwn(ZorbicMsgs.locales, locale)) {
      console.warn(`Ignoring unrecognized locale: ${locale}`);
      return;
    }
    ZorbicMsgs.currentLocale_ = locale;
    replaceMsg({ ...Msg, ...ZorbicMsgs.locales[locale] });
  },

  /** A text as it stands in the catalogue, with its placeholders; the default where the catalogue has none. */
  translate(msgId: string, defaultMsg: string, useLocale?: string): string {
    const locale = useLocale || ZorbicMsgs.currentLocale_;
    const texts = hasOwn(ZorbicMsgs.locales, locale) ? ZorbicMsgs.locales[locale] : {};
    return hasOwn(texts, msgId) ? texts[msgId] : defaultMsg;
  },
};
