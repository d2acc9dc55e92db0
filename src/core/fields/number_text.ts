import type { FieldJson } from "./field";

/** The first text of a field that holds a number: "0" for whatever isn't one. */
export function initialNumberText(value: unknown): string {
  return value && !Number.isNaN(Number(value)) ? String(value) : "0";
}

/** The number that a text begins with; nothing counts as 0. NaN when there is none. */
export function leadingNumber(value: unknown): number {
  return Number.parseFloat(String(value || 0));
}

/** Of "1-2", which the keypad lets a child type, only the 1: a program reads no more of it. Words stay. */
export function readAsProgram(text: string): string {
  const number = Number.parseFloat(text);
  const isPartRead = Number.isNaN(Number(text)) && !Number.isNaN(number);
  return isPartRead ? String(number) : text;
}

/** The keys of a number field in a block definition. */
export interface NumberJson extends FieldJson {
  value?: string | number;
  min?: number;
  max?: number;
  precision?: number;
}

export interface NumberConstraints {
  decimalAllowed_: boolean;
  negativeAllowed_: boolean;
  exponentialAllowed_: boolean;
}

/** What may be typed; a greatest value would forbid no character. */
export function numberConstraints(min?: unknown, precision?: unknown): NumberConstraints {
  const step = Number(precision ?? Number.NaN);
  const decimalAllowed_ = step === 0 || !Number.isInteger(step);
  const negativeAllowed_ = !(Number(min ?? Number.NaN) >= 0);
  return { decimalAllowed_, negativeAllowed_, exponentialAllowed_: decimalAllowed_ };
}

/** Matches each single character that the constraints allow, wherever in the text it is typed. */
export function numberRestrictor(allowed: NumberConstraints): RegExp {
  const characters = [
    "\\d",
    allowed.decimalAllowed_ && "\\.",
    allowed.negativeAllowed_ && "-",
    allowed.exponentialAllowed_ && "[eE]",
  ];
  return new RegExp(characters.filter(Boolean).join("|"));
}
