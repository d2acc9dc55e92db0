import { Msg } from "./msg";

export type Token = string | number;

/** Splits a block's message into texts and the numbers of its placeholders ("%1"); resolves references. */
export function tokenizeInterpolation(text: string): Token[] {
  return tokenizeInterpolation_(text, true);
}

/** Resolves "%{TSY_KEY}" to the message under KEY; anything but a text comes back as it is. */
export function replaceMessageReferences<T>(value: T): T {
  if (typeof value !== "string" || !value.includes("%")) return value;
  return tokenizeInterpolation_(value, false).join("") as T;
}

export function tokenizeInterpolation_(text: string, parseInterpolationTokens: boolean): Token[] {
  return mergeTexts(rawTokens(text, parseInterpolationTokens, []));
}

// In this order: "%%", a placeholder, a reference, one that never closes, or text up to the next "%".
const TOKEN = /%%|%\d+|%\{[^}]*\}|%\{[^}]*$|%?[^%]+|%/g;

function rawTokens(text: string, placeholders: boolean, openKeys: readonly string[]): Token[] {
  const tokens: Token[] = [];
  for (const part of text.match(TOKEN) ?? []) {
    if (part === "%%") tokens.push("%");
    else if (placeholders && /^%\d/.test(part)) tokens.push(Number(part.slice(1)));
    else if (part.startsWith("%{") && part.endsWith("}"))
      tokens.push(...resolveReference(part, placeholders, openKeys));
    else tokens.push(part);
  }
  return tokens;
}

/** A reference that no message answers, or that leads back to itself, stays as written. */
function resolveReference(written: string, placeholders: boolean, openKeys: readonly string[]): Token[] {
  const [, key] = /^%\{TSY_(.+)\}$/s.exec(written.toUpperCase()) ?? [];
  const text = key === undefined ? undefined : Msg[key];
  if (key === undefined || typeof text !== "string" || openKeys.includes(key)) return [written];
  return rawTokens(text, placeholders, [...openKeys, key]);
}

function mergeTexts(tokens: Token[]): Token[] {
  const merged: Token[] = [];
  for (const token of tokens) {
    const last = merged.length - 1;
    if (token === "") continue;
    if (typeof token === "string" && typeof merged[last] === "string") merged[last] += token;
    else merged.push(token);
  }
  return merged;
}

/** Warns of each reference to a message that doesn't exist; true when there is none. */
export function checkMessageReferences(text: string): boolean {
  let complete = true;
  for (const [, key] of text.matchAll(/%\{TSY_([A-Za-z]\w*)\}/g)) {
    if (key in getMessageArray_()) continue;
    console.warn(`WARNING: No message string for %{TSY_${key}}.`);
    complete = false;
  }
  return complete;
}

export function getMessageArray_(): typeof Msg {
  return Msg;
}
