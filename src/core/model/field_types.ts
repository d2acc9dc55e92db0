import type { Field, FieldClass, FieldJson } from "../fields/field";

/** The field classes by their type in block definitions. Each registers itself when it loads. */
export const fieldTypes = new Map<string, FieldClass>();

/** Null when no class is registered for the type. */
export function fieldFromJson(json: object): Field | null {
  return fieldTypes.get((json as FieldJson).type)?.fromJson(json) ?? null;
}
