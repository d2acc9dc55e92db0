import { bindEventWithChecks_ } from "../base/bind_events";
import { createHtmlElement, createSvgElement } from "../base/utils";

export interface TextArea {
  foreignObject: SVGForeignObjectElement;
  textarea: HTMLTextAreaElement;
}

/** Milliseconds without a key. */
const TYPING_PAUSE = 1000;

/** The browser tells of a change only when the text area is left: what was typed until then, a reload would lose. */
function tellInTypingPauses(textarea: HTMLTextAreaElement): void {
  let timer: ReturnType<typeof setTimeout>;
  textarea.addEventListener("input", () => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      if (textarea.isConnected) textarea.dispatchEvent(new Event("change"));
    }, TYPING_PAUSE);
  });
}

/** A text area that can be placed in a drawing. */
export function createTextArea(place: { x: number; y: number }, rtl: boolean): TextArea {
  const foreignObject = createSvgElement("foreignObject", place);
  const textarea = document.createElement("textarea");
  textarea.dir = rtl ? "RTL" : "LTR";
  // No element "body": the host page's own background would show in it.
  foreignObject.append(createHtmlElement("div", "tessaryMinimalBody", textarea));
  // The wheel scrolls the text, not the workspace.
  bindEventWithChecks_(textarea, "wheel", null, (event: WheelEvent) => event.stopPropagation());
  tellInTypingPauses(textarea);
  return { foreignObject, textarea };
}
