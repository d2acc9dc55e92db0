import { bindEvent_ } from "../base/bind_events";
import { mediaFile } from "../base/tessary";
import { createSvgElement, createSvgImage } from "../base/utils";

// All lengths in pixels of the drawing.
/** Inner spacing and border of the container around the piano; the octave buttons reach out to its edge. */
const INSET = 5;
const TOP_MENU_HEIGHT = 32 - INSET;
const EDGE_PADDING = 1;
const SHADOW_HEIGHT = 4;
const SHADOW_COLOR = "#000";
const SHADOW_OPACITY = 0.2;
const WHITE_KEY_COLOR = "#FFFFFF";
const BLACK_KEY_COLOR = "#323133";
const BLACK_KEY_STROKE = "#555555";
const KEY_SELECTED_COLOR = "#b0d6ff";
const NUM_WHITE_KEYS = 8;
const WHITE_KEY_HEIGHT = 72;
const WHITE_KEY_WIDTH = 40;
const BLACK_KEY_HEIGHT = 40;
const BLACK_KEY_WIDTH = 32;
const KEY_RADIUS = 6;
const KEY_LABEL_PADDING = 8;
const ARROW_SVG_PATH = "icons/arrow_button.svg";
const OCTAVE_BUTTON_SIZE = 32;
/** Share of the remaining way that each frame of a slide covers. */
const ANIMATION_FRACTION = 0.2;

const WIDTH = NUM_WHITE_KEYS * WHITE_KEY_WIDTH + EDGE_PADDING;
const HEIGHT = TOP_MENU_HEIGHT + WHITE_KEY_HEIGHT + EDGE_PADDING;

/** The keys of an octave in the order of their pitch, up to the next C. */
const KEY_NAMES = ["C", "C♯", "D", "E♭", "E", "F", "F♯", "G", "G♯", "A", "B♭", "B", "C"];
const isBlack = (pitch: number) => KEY_NAMES[pitch].length > 1;

interface PianoActions {
  pressKey(pitch: number): void;
  enterKey(pitch: number): void;
  changeOctave(octaves: number): void;
}

/** The keys of one octave below a band that names the selected note. */
export class NotePiano {
  readonly element = createSvgElement("svg", {
    version: "1.1",
    width: `${WIDTH}px`,
    height: `${HEIGHT}px`,
  });
  /** The keys that can be played, by pitch. */
  private readonly keys: SVGPathElement[] = [];
  /** All that slides: the octave with its neighbours. */
  private readonly keyboard = createSvgElement("g", {}, this.element);
  private readonly noteName: SVGTextElement;
  private readonly lowCLabel: SVGTextElement;
  private readonly highCLabel: SVGTextElement;
  private animationPos = 0;
  private animationTarget = 0;
  private isClosed = false;

  constructor(
    private readonly outline: string,
    private readonly actions: PianoActions,
  ) {
    const whiteKeys = createSvgElement("g", {}, this.keyboard);
    const blackKeys = createSvgElement("g", {}, this.keyboard);
    for (const left of [-WIDTH + EDGE_PADDING, 0, WIDTH - EDGE_PADDING]) {
      this.addOctave(left, whiteKeys, blackKeys, left === 0);
    }
    this.noteName = this.addText("tessaryText", WIDTH / 2, TOP_MENU_HEIGHT / 2);
    this.noteName.setAttribute("dominant-baseline", "middle");
    const labelY = TOP_MENU_HEIGHT + WHITE_KEY_HEIGHT - KEY_LABEL_PADDING;
    const lastKey = (NUM_WHITE_KEYS - 1) * WHITE_KEY_WIDTH;
    this.lowCLabel = this.addText("zorbicNotePickerKeyLabel", WHITE_KEY_WIDTH / 2, labelY);
    this.highCLabel = this.addText("zorbicNotePickerKeyLabel", WHITE_KEY_WIDTH / 2 + lastKey, labelY);
    this.addLine(0, TOP_MENU_HEIGHT, WIDTH, TOP_MENU_HEIGHT, this.element);
    const shadow = {
      width: WIDTH,
      height: SHADOW_HEIGHT,
      fill: SHADOW_COLOR,
      "fill-opacity": SHADOW_OPACITY,
    };
    createSvgElement("rect", { x: 0, y: TOP_MENU_HEIGHT, ...shadow }, this.element);
    this.addOctaveButton(0, -1);
    this.addOctaveButton(WIDTH + INSET * 2 - OCTAVE_BUTTON_SIZE, 1);
  }

  private addOctave(left: number, whiteKeys: Element, blackKeys: Element, isPlayed: boolean): void {
    let x = left + EDGE_PADDING / 2;
    KEY_NAMES.forEach((_name, pitch) => {
      const black = isBlack(pitch);
      const width = black ? BLACK_KEY_WIDTH : WHITE_KEY_WIDTH;
      const keyX = black ? x - width / 2 : x;
      const height = black ? BLACK_KEY_HEIGHT : WHITE_KEY_HEIGHT;
      const key = createSvgElement(
        "path",
        {
          d: keyPath(keyX, TOP_MENU_HEIGHT, width, height),
          fill: plainColour(pitch),
          stroke: black ? BLACK_KEY_STROKE : this.outline,
        },
        black ? blackKeys : whiteKeys,
      );
      if (!black) x += width;
      if (!isPlayed) return;
      this.keys.push(key);
      bindEvent_(key, "mousedown", null, () => this.actions.pressKey(pitch));
      bindEvent_(key, "mouseenter", null, () => this.actions.enterKey(pitch));
    });
  }

  private addText(className: string, x: number, y: number): SVGTextElement {
    return createSvgElement("text", { x, y, class: className, "text-anchor": "middle" }, this.element);
  }

  private addLine(x1: number, y1: number, x2: number, y2: number, parent: Element): void {
    createSvgElement("line", { x1, y1, x2, y2, stroke: this.outline }, parent);
  }

  /** The button to the lower octave is the mirrored one to the higher. */
  private addOctaveButton(x: number, octaves: number): void {
    const button = createSvgElement("g", {}, this.element);
    const place = { x: x - INSET, y: -INSET, width: OCTAVE_BUTTON_SIZE, height: OCTAVE_BUTTON_SIZE };
    createSvgImage(mediaFile(ARROW_SVG_PATH), place, button);
    this.addLine(x - INSET, 0, x - INSET, TOP_MENU_HEIGHT - INSET, button);
    if (octaves < 0) {
      button.setAttribute("transform", `scale(-1, 1) translate(${-OCTAVE_BUTTON_SIZE + INSET * 2}, 0)`);
    }
    bindEvent_(button, "mousedown", null, () => this.actions.changeOctave(octaves));
  }

  /** Marks a note's key and names it. A note without a key here leaves the old texts. */
  select(note: number, lowC: number): void {
    for (const [pitch, key] of this.keys.entries()) key.setAttribute("fill", plainColour(pitch));
    const pitch = note - lowC;
    const key = this.keys[pitch];
    if (!key) return;
    key.setAttribute("fill", KEY_SELECTED_COLOR);
    this.noteName.textContent = `${KEY_NAMES[pitch]} (${note})`;
    this.lowCLabel.textContent = `C(${lowC})`;
    this.highCLabel.textContent = `C(${lowC + KEY_NAMES.length - 1})`;
  }

  /**
   * Lets the keys, which already show the new octave, come in from the side. A slide under way goes on as well, so
   * that both together are faster.
   */
  slide(octaves: number, onEnd: () => void): void {
    this.animationTarget = -WIDTH * octaves;
    this.animationPos = 0;
    this.stepSlide(onEnd);
    this.showCLabels(false);
  }

  private stepSlide(onEnd: () => void): void {
    if (this.isClosed) return;
    const rest = this.animationTarget - this.animationPos;
    if (Math.abs(rest) < 1) {
      this.keyboard.setAttribute("transform", "translate(0, 0)");
      this.showCLabels(true);
      onEnd();
      return;
    }
    this.animationPos += rest * ANIMATION_FRACTION;
    this.keyboard.setAttribute("transform", `translate(${this.animationPos},0)`);
    requestAnimationFrame(() => this.stepSlide(onEnd));
  }

  private showCLabels(visible: boolean): void {
    const style = { opacity: String(Number(visible)), transition: "opacity 0.1s" };
    for (const label of [this.lowCLabel, this.highCLabel]) Object.assign(label.style, style);
  }

  /** A slide under way stops. */
  close(): void {
    this.isClosed = true;
  }
}

function plainColour(pitch: number): string {
  return isBlack(pitch) ? BLACK_KEY_COLOR : WHITE_KEY_COLOR;
}

/** Rounded at the bottom, open at the top. */
function keyPath(x: number, y: number, width: number, height: number): string {
  const right = x + width;
  const bottom = y + height;
  return [
    `M${x} ${y}`,
    `L${x} ${bottom - KEY_RADIUS}`,
    `Q${x} ${bottom} ${x + KEY_RADIUS} ${bottom}`,
    `L${right - KEY_RADIUS} ${bottom}`,
    `Q${right} ${bottom} ${right} ${bottom - KEY_RADIUS}`,
    `L${right} ${y}`,
    `L${x} ${y}`,
  ].join(" ");
}
