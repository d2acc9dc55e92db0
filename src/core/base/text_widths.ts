/** Measured widths by text and style class, while somebody keeps the cache open. */
export let cache: Map<string, number> | null = null;
export let users = 0;

export function startCache(): void {
  users++;
  cache ??= new Map();
}

export function stopCache(): void {
  users--;
  if (!users) cache = null;
}

export function getCachedWidth(textElement: SVGTextElement): number {
  const text = textElement.textContent ?? "";
  const key = `${text}\n${textElement.getAttribute("class")}`;
  const known = cache?.get(key);
  if (known) return known;
  const width = textElement.isConnected
    ? textElement.getComputedTextLength() || measureHidden(textElement)
    : 0;
  // Not laid out yet: an estimate until it is.
  if (!width) return text.length * 8;
  cache?.set(key, width);
  return width;
}

/** For a text that isn't laid out, as in an editor whose tab is still closed: its font is known all the same. */
function measureHidden(textElement: SVGTextElement): number {
  const { fontSize, fontFamily, fontWeight } = getComputedStyle(textElement);
  return measureText(fontSize, fontFamily, fontWeight, textElement.textContent ?? "");
}

/** Width in pixels; the size and the weight as a style sheet writes them. */
export function measureText(fontSize: string, fontFamily: string, fontWeight: string, text: string): number {
  const context = document.createElement("canvas").getContext("2d");
  if (!context) return 0;
  context.font = `${fontWeight} ${fontSize} ${fontFamily}`;
  return context.measureText(text).width;
}
