/** do, do2, do3: what a name becomes that is taken. */
export function nextName(name: string): string {
  const [digits = ""] = /\d+$/.exec(name) ?? [];
  // No plain number: those stop counting after 16 digits, and a search for a free name would never end.
  return digits ? `${name.slice(0, -digits.length)}${BigInt(digits) + 1n}` : `${name}2`;
}
