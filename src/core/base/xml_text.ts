import { type Attributes, setAttributes } from "./elements";

// Elements of one document without a namespace: written out, they carry no `xmlns`.
const elementMaker = document.implementation.createDocument(null, "xml");

// Characters that no XML text may hold, escaped or not; a half of a surrogate pair is one of them.
// biome-ignore lint/suspicious/noControlCharactersInRegex: these are the characters to drop
const FORBIDDEN = /[\x00-\x08\x0B\x0C\x0E-\x1F\uFFFE\uFFFF\u{D800}-\u{DFFF}]/gu;

export function createXmlElement(
  tagName: string,
  attributes: Attributes = {},
  ...content: (Element | string)[]
): Element {
  const element = elementMaker.createElement(tagName);
  setAttributes(element, attributes);
  for (const part of content) {
    // An element with an empty text is written with two tags in place of one.
    if (part !== "") element.append(part);
  }
  return element;
}

/** Null for a text that isn't well-formed XML. */
export function parseXml(text: string): Document | null {
  const parsed = new DOMParser().parseFromString(text, "text/xml");
  // A browser reports a fault by an element of its own somewhere in the tree.
  return parsed.querySelector("parsererror") ? null : parsed;
}

/** Leaves out the characters that would make the text unreadable, which pasted text may hold. */
export function serializeXml(element: Node): string {
  return new XMLSerializer().serializeToString(element).replace(FORBIDDEN, "");
}
