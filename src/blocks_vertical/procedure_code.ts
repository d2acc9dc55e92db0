// A procedure's code text holds its labels and a marker for each argument: "jump %s times". People type the labels, so
// a percent sign of theirs that would read as a marker has a backslash before it.

const ARGUMENT_TYPES = ["n", "b", "s"] as const;

/** A number, a boolean, or a number or text. */
export type ArgumentType = (typeof ARGUMENT_TYPES)[number];

/** A label, or an argument with the label that follows it. */
interface CodePart {
  type?: ArgumentType;
  label: string;
}

/** Fails at a percent sign that begins neither a marker nor, escaped, a label. */
export function splitProcCode(procCode: string): CodePart[] {
  return procCode
    .split(/(?=[^\\]%[nbs])/u)
    .map((piece) => piece.trim())
    .filter((piece) => piece)
    .map(readPiece);
}

function readPiece(piece: string): CodePart {
  if (!piece.startsWith("%")) return { label: unescapeLabel(piece) };
  const type = ARGUMENT_TYPES.find((known) => known === piece[1]);
  if (!type) throw new Error(`Found an custom procedure with an invalid type: ${piece.charAt(1)}`);
  return { type, label: unescapeLabel(piece.slice(2).trim()) };
}

function unescapeLabel(label: string): string {
  return label.replaceAll("\\%", "%");
}

/** Puts the texts of labels and the markers of arguments together. */
export function joinProcCode(parts: readonly (string | { type: ArgumentType })[]): string {
  let procCode = "";
  for (const [index, part] of parts.entries()) {
    const isFirstSign = !procCode.trim();
    if (index) procCode += " ";
    procCode += typeof part === "string" ? escapeLabel(part, isFirstSign) : `%${part.type}`;
  }
  return procCode;
}

function escapeLabel(label: string, isFirstSign: boolean): string {
  // A typed backslash before a percent sign would itself be taken for an escape.
  const escaped = label.replace(/\\%|%(?=[nbs])/g, "\\$&");
  return isFirstSign ? escaped.replace(/^\s*(?=%)/, "$&\\") : escaped;
}
