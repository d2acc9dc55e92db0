import { bindEventWithChecks_ } from "../base/bind_events";
import { HTML_NS } from "../base/constants";
import { createSvgElement } from "../base/utils";

export interface TextEditor {
  foreignObject: SVGForeignObjectElement;
  textarea: HTMLTextAreaElement;
}

/** A text area that can be placed in a drawing. */
export function createTextEditor(place: { x: number; y: number }, rtl: boolean): TextEditor {
  const foreignObject = createSvgElement("foreignObject", place);
  const body = document.createElementNS(HTML_NS, "body") as HTMLBodyElement;
  body.setAttribute("xmlns", HTML_NS);
  body.className = "tessaryMinimalBody";
  const textarea = document.createElement("textarea");
  textarea.dir = rtl ? "RTL" : "LTR";
  body.append(textarea);
  foreignObject.append(body);
  // The wheel scrolls the text, not the workspace.
  bindEventWithChecks_(textarea, "wheel", null, (event: WheelEvent) => event.stopPropagation());
  return { foreignObject, textarea };
}
