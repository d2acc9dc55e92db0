/** Throws an error unless the condition holds; each "%s" of the message stands for the next value. */
export function assert(
  condition: unknown,
  message = "Assertion failed",
  ...values: unknown[]
): asserts condition {
  if (condition) return;
  let next = 0;
  throw new Error(message.replace(/%s/g, (mark) => (next < values.length ? String(values[next++]) : mark)));
}
