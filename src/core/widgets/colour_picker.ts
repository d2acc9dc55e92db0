import { hsvToHex } from "../base/colour_math";
import { Size } from "../base/size";
import { createHtmlElement, windowBox } from "../base/utils";

/** So few that the whole grid has room on a low screen, with cells for a child's finger. */
const HUES = [0, 28, 48, 120, 212, 290];
/** Saturation and brightness, from the lightest tint to the darkest shade. */
const SHADES = [
  [0.2, 255],
  [0.45, 255],
  [0.7, 255],
  [0.9, 240],
  [1, 195],
  [1, 140],
  [1, 85],
];

/** A row of greys from white to black, then a row for each hue. */
export function simpleColours(): string[] {
  const greys = SHADES.map((_, index) => hsvToHex(0, 0, 255 * (1 - index / (SHADES.length - 1))));
  return [
    ...greys,
    ...HUES.flatMap((hue) => SHADES.map(([saturation, value]) => hsvToHex(hue, saturation, value))),
  ];
}

/** A grid of colours to choose from. */
export class ColourPicker {
  readonly element = createHtmlElement("div", "tessaryColourPicker");
  onChange?: (colour: string) => void;

  constructor(colours: readonly string[], columns: number, selected: string) {
    this.element.style.gridTemplateColumns = `repeat(${columns}, auto)`;
    for (const colour of colours) {
      const cell = createHtmlElement("button", "tessaryColourCell");
      cell.title = colour;
      cell.style.background = colour;
      cell.setAttribute("aria-pressed", String(colour.toLowerCase() === selected.toLowerCase()));
      cell.addEventListener("click", () => this.onChange?.(colour));
      this.element.append(cell);
    }
  }

  render(parent: Element): void {
    parent.append(this.element);
  }

  /** On the page, which may show its whole body smaller or larger. */
  getSize(): Size {
    const { width, height } = windowBox(this.element);
    return new Size(width, height);
  }
}
