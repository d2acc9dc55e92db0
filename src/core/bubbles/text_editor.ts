import { bindEventWithChecks_ } from "../base/bind_events";
import { createSvgElement } from "../base/utils";

export interface TextEditor {
  foreignObject: SVGForeignObjectElement;
  textarea: HTMLTextAreaElement;
}

/** A text area that can be placed in a drawing. */
export function createTextEditor(place: { x: number; y: number }, rtl: boolean): TextEditor {
  const foreignObject = createSvgElement("foreignObject", place);
  // No element "body": the host page's own background would show in it.
  const body = document.createElement("div");
  body.className = "tessaryMinimalBody";
  const textarea = document.createElement("textarea");
  textarea.dir = rtl ? "RTL" : "LTR";
  body.append(textarea);
  foreignObject.append(body);
  // The wheel scrolls the text, not the workspace.
  bindEventWithChecks_(textarea, "wheel", null, (event: WheelEvent) => event.stopPropagation());
  return { foreignObject, textarea };
}
