import { FieldNumber } from "../core/fields/field_number";

/** A block shows the number that the robot gets: of "1-2", which the keypad lets a child type, only the 1. */
FieldNumber.prototype.classValidator = (text) => {
  const number = Number.parseFloat(text);
  return Number.isNaN(Number(text)) && Number.isFinite(number) ? String(number) : text;
};
