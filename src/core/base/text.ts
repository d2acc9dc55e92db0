export function startsWith(text: string, prefix: string): boolean {
  return text.startsWith(prefix);
}

export function shortestStringLength(texts: readonly string[]): number {
  return texts.length ? Math.min(...texts.map((text) => text.length)) : 0;
}

/** Length of the whole words, with the blank after them, that all texts begin with. */
export function commonWordPrefix(texts: readonly string[], shortest?: number): number {
  return commonWords(texts, shortest, (text, step) => text.charAt(step));
}

/** Length of the whole words, with the blank before them, that all texts end with. */
export function commonWordSuffix(texts: readonly string[], shortest?: number): number {
  return commonWords(texts, shortest, (text, step) => text.charAt(text.length - 1 - step));
}

function commonWords(
  texts: readonly string[],
  shortest: number | undefined,
  charAt: (text: string, step: number) => string,
): number {
  const [first, ...others] = texts;
  if (first === undefined) return 0;
  if (!others.length) return first.length;
  const end = shortest || shortestStringLength(texts);
  let length = 0;
  for (let step = 0; step < end; step++) {
    const char = charAt(first, step);
    if (others.some((text) => charAt(text, step) !== char)) return length;
    if (char === " ") length = step + 1;
  }
  const endsAtWord = others.every((text) => ["", " "].includes(charAt(text, end)));
  return endsAtWord ? end : length;
}
