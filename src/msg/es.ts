import type { MessageTable } from "../core/base/msg";
import texts from "./json/es.json";

/** The texts in Spanish. */
export const spanishMessages = { es: {}, ...texts } satisfies MessageTable;
