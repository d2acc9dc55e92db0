// The catalogue of languages, a file of its own: import it beside an edition of the toolkit, and the `setLocale` of
// that edition knows them all.
import { ZorbicMsgs } from "../core/base/zorbic_msgs";
import { englishMessages } from "./messages";

// biome-ignore format: lines of neighbours, not a line for each
const CODES = [
  "ab", "af", "ar", "am", "an", "ast", "az", "id", "bn", "be", "bg", "ca", "cs", "cy", "da", "de", "et", "el", "en",
  "es", "es-419", "eo", "eu", "fa", "fil", "fr", "fy", "ga", "gd", "gl", "ko", "ha", "hy", "he", "hi", "hr", "xh",
  "zu", "is", "it", "ka", "kk", "qu", "sw", "ht", "ku", "ckb", "lv", "lt", "hu", "mi", "mn", "nl", "ja", "ja-Hira",
  "nb", "nn", "oc", "or", "uz", "th", "km", "pl", "pt", "pt-br", "rap", "ro", "ru", "nso", "tn", "sk", "sl", "sr",
  "fi", "sv", "vi", "tr", "uk", "zh-cn", "zh-tw",
];

const tables = import.meta.glob<Record<string, string>>("./json/*.json", { eager: true, import: "default" });
const { en: _marker, ...english } = englishMessages;

for (const code of CODES) {
  // English first: it gives the order of the keys and the texts that a language says in the same way or not yet.
  ZorbicMsgs.locales[code] = { ...english, ...tables[`./json/${code}.json`] };
}
