import { assert } from "../base/assert";
import { parseXml, serializeXml } from "../base/xml_text";

export function textToDom(text: string): Element {
  const dom = parseXml(text);
  const root = dom?.documentElement;
  const isAlone = root !== undefined && dom?.firstChild === root && dom.lastChild === root;
  assert(
    isAlone && root.nodeName.toLowerCase() === "xml",
    "Tessary.Xml.textToDom did not obtain a valid XML tree.",
  );
  return root;
}

export function domToText(element: Element): string {
  return serializeXml(element);
}

const INDENT = "  ";

/** Every tag on a line of its own, except around a text. */
export function domToPrettyText(element: Element): string {
  const [, ...pieces] = domToText(element).split("<");
  let depth = 0;
  const lines = pieces.map((piece) => {
    if (piece.startsWith("/")) depth--;
    const line = `${INDENT.repeat(depth)}<${piece}`;
    if (!piece.startsWith("/") && !piece.endsWith("/>")) depth++;
    return line;
  });
  return lines.join("\n").replace(/(<(\w+)\b[^>]*>[^\n]*)\n *<\/\2>/g, "$1</$2>");
}
