import { Colours } from "../../base/colours";
import { CONTENT } from "./css_content";

export { CONTENT };

/** Base names of the cursor files in the media folder. */
export const Cursor = { OPEN: "handopen", CLOSED: "handclosed", DELETE: "handdelete" } as const;

let styleElement: HTMLStyleElement | null = null;
let adoptedSheet: CSSStyleSheet | null = null;

/**
 * Puts the editor's style sheet into the page, in place of that of an earlier editor.
 * @param hasCss False leaves the whole look to the host page.
 */
export function inject(hasCss: boolean, pathToMedia: string): void {
  styleElement?.remove();
  let text = ".tessaryDraggable {}\n";
  if (hasCss) text += CONTENT.join("\n");
  styleElement = document.createElement("style");
  styleElement.textContent = fillTemplate(text, pathToMedia);
  // First of all, so that every style of the host page wins over it.
  document.head.prepend(styleElement);
  // A site may refuse all styles that are written into its pages.
  if (!styleElement.sheet && "adoptedStyleSheets" in document) adopt(styleElement.textContent);
}

/** Here the page's own styles win only with stronger selectors. */
function adopt(text: string): void {
  if (!adoptedSheet) {
    adoptedSheet = new CSSStyleSheet();
    document.adoptedStyleSheets = [adoptedSheet, ...document.adoptedStyleSheets];
  }
  adoptedSheet.replaceSync(text);
}

function fillTemplate(template: string, pathToMedia: string): string {
  const text = template.replaceAll("<<<PATH>>>", () => pathToMedia.replace(/[\\/]$/, ""));
  // The longest key first: "$colour_text" also begins "$colour_textFieldText".
  const colours = Object.entries(Colours).sort(([a], [b]) => b.length - a.length);
  return colours.reduce(
    (filled, [key, value]) => filled.replaceAll(`$colour_${key}`, () => String(value)),
    text,
  );
}

export function setCursor(_cursor: (typeof Cursor)[keyof typeof Cursor]): void {
  console.warn("Deprecated call to Css.setCursor. The style sheet chooses the cursors by style classes.");
}
