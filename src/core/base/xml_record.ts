import type { Attributes } from "./elements";
import { createXmlElement } from "./xml_text";

const OPEN = 0;
const ATTRIBUTE = 1;
const CONTENT = 2;
const CLOSE = 3;

/**
 * Describes an element with all that is in it, and makes it when somebody asks for it. Every event about a tree of blocks
 * holds such a description for an undo that mostly never comes: this flat list costs a tenth of the elements.
 */
export class XmlRecord {
  private readonly steps: (number | string | Element)[] = [];
  private element_?: Element;

  /** @param isForUndo Holds what a file leaves out, too. */
  constructor(readonly isForUndo = false) {}

  open(tagName: string, attributes: Attributes = {}): this {
    this.steps.push(OPEN, tagName);
    return this.set(attributes);
  }

  /** Attributes of the element that is open. */
  set(attributes: Attributes): this {
    for (const name in attributes) this.steps.push(ATTRIBUTE, name, String(attributes[name]));
    return this;
  }

  append(content: string | Element): this {
    // An element with an empty text is written with two tags in place of one.
    if (content !== "") this.steps.push(CONTENT, content);
    return this;
  }

  close(): this {
    this.steps.push(CLOSE);
    return this;
  }

  /** Made once. */
  get element(): Element {
    if (!this.element_) {
      const holder = createXmlElement("xml");
      this.appendTo(holder);
      this.element_ = holder.firstElementChild as Element;
      this.element_.remove();
    }
    return this.element_;
  }

  appendTo(parent: Element): void {
    const { steps } = this;
    let current = parent;
    // Not one call inside the other: a long stack is nested as deeply.
    for (let index = 0; index < steps.length; index++) {
      if (steps[index] === OPEN) {
        const child = createXmlElement(steps[++index] as string);
        current.append(child);
        current = child;
      } else if (steps[index] === ATTRIBUTE) {
        current.setAttribute(steps[++index] as string, steps[++index] as string);
      } else if (steps[index] === CONTENT) current.append(steps[++index] as string | Element);
      else current = current.parentElement as Element;
    }
  }
}
