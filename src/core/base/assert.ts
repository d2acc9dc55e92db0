/** Throws an error unless the condition holds; "%s" in the message stands for the value. */
export function assert(condition: unknown, message: string, value?: unknown): asserts condition {
  if (!condition) throw new Error(message.replace("%s", () => String(value)));
}
