import { createSvgElement } from "../core/base/utils";

/** The first element that fits; for those without which the page can't work. */
export function need<T extends HTMLElement = HTMLElement>(selector: string): T {
  const element = document.querySelector<T>(selector);
  if (!element) throw new Error(`The page has no ${selector}`);
  return element;
}

/** An element that the page may lack. */
export function find<T extends HTMLElement = HTMLElement>(id: string): T | null {
  return document.getElementById(id) as T | null;
}

/** The text of an input, empty where the page lacks it. */
export function inputText(id: string): string {
  return find<HTMLInputElement>(id)?.value ?? "";
}

export function onClick(id: string, action: () => void): void {
  find(id)?.addEventListener("click", action);
}

/** One of the pictures that the page's markup defines. */
export type IconName =
  | "bluetooth"
  | "check"
  | "circle"
  | "download"
  | "exclamation"
  | "globe"
  | "letter-i"
  | "padlock"
  | "spinner"
  | "trash"
  | "warning"
  | "x";

export function icon(name: IconName): SVGSVGElement {
  const svg = createSvgElement("svg", { class: name === "spinner" ? "icon spinning" : "icon" });
  createSvgElement("use", { href: `#icon-${name}` }, svg);
  return svg;
}

/** Keeps a button from being pressed again, and shows that it is at work, until the work is done. */
export async function whileBusy<T>(
  button: HTMLButtonElement,
  label: string,
  work: () => Promise<T>,
): Promise<T> {
  const content = [...button.childNodes];
  button.disabled = true;
  button.replaceChildren(icon("spinner"), label);
  try {
    return await work();
  } finally {
    button.disabled = false;
    button.replaceChildren(...content);
  }
}
