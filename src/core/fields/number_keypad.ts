import { Colours } from "../base/colours";
import { createHtmlElement, createSvgElement, visibleBox, windowBox } from "../base/utils";
import type { Block } from "../model/block";
import type { BlockSvg } from "../view/block/block_svg";
import { PADDING_Y } from "../widgets/drop_down_div";
import type { Field } from "./field";
import type { NumberConstraints } from "./number_text";
import { holderOf } from "./pickers";

/** A key with the space around it, in pixels. */
const KEY_SIZE = 56;
/** Borders and inner spacing of the container around the keys, top and bottom together. */
const FRAME_HEIGHT = 10;
const EMPTY_CELL = " ";
export const ERASE_KEY = "erase";

const CALCULATOR_COLUMNS = 3;
const CALCULATOR_KEYS = ["7", "8", "9", "4", "5", "6", "1", "2", "3", ".", "0", "-", EMPTY_CELL];

/** A key that points left, with a cross in it. */
const ERASE_SHAPE =
  "M14 9h19a4 4 0 0 1 4 4v14a4 4 0 0 1-4 4H14a4 4 0 0 1-3-1.4L3.7 21.5a2.3 2.3 0 0 1 0-3L11 10.4A4 4 0 0 1 14 9z" +
  "M19 14l-2 2 4 4-4 4 2 2 4-4 4 4 2-2-4-4 4-4-2-2-4 4z";

/** Where a keypad can go around the number it belongs to, in pixels of the window. */
export interface KeypadPlace {
  bounds: HTMLElement;
  /** The middle of the number. */
  x: number;
  top: number;
  bottom: number;
  /** Of the block that holds the number. */
  blockTop: number;
  roomAboveBlock: number;
  roomBelow: number;
}

interface KeypadLayout {
  keys: string[];
  width: number;
  /** With the container around the keys. */
  height: number;
}

export function placeAround(field: Field, block: BlockSvg): KeypadPlace {
  const scale = block.workspace.getScreenScale();
  const target = field.getClickTarget_();
  // A number that stands on a block of the program itself is no slot: that block's size would take in all that follows.
  const isSlot = target === block.getSvgRoot();
  const { width, height } = isSlot ? block.getHeightWidth() : field.getSize();
  const { left, top } = windowBox(target);
  const bottom = top + height * scale;
  const bounds = block.workspace.getInjectionDiv();
  const edges = visibleBox(bounds);
  const blockTop = windowBox(((isSlot ? holderOf(block) : block) as BlockSvg).svgPath_).top;
  return {
    bounds,
    x: left + (width * scale) / 2,
    top,
    bottom,
    blockTop,
    roomAboveBlock: blockTop - edges.top - PADDING_Y,
    roomBelow: edges.bottom - bottom - PADDING_Y,
  };
}

/** A calculator's keys, or two long rows of them on a screen too low for that. */
export function layoutFor(allowed: NumberConstraints, place: KeypadPlace): KeypadLayout {
  const room = Math.max(place.roomAboveBlock, place.roomBelow);
  const calculator = layOut(calculatorKeys(allowed), CALCULATOR_COLUMNS);
  if (calculator.height <= room) return calculator;
  const rows = twoRows(allowed);
  const long = layOut(rows.flat(), rows[0].length);
  return long.width + FRAME_HEIGHT <= place.bounds.offsetWidth ? long : calculator;
}

function layOut(keys: string[], columns: number): KeypadLayout {
  return {
    keys,
    width: columns * KEY_SIZE,
    height: Math.ceil(keys.length / columns) * KEY_SIZE + FRAME_HEIGHT,
  };
}

function calculatorKeys(allowed: NumberConstraints): string[] {
  const keys = allowed.negativeAllowed_
    ? CALCULATOR_KEYS
    : CALCULATOR_KEYS.filter((key) => key !== "-" && key !== EMPTY_CELL);
  return [...keys, ERASE_KEY];
}

function twoRows(allowed: NumberConstraints): [string[], string[]] {
  const signs = [];
  if (allowed.decimalAllowed_) signs.push(".");
  if (allowed.negativeAllowed_) signs.push("-");
  const gap = signs.length > 1 ? [EMPTY_CELL] : [];
  return [
    ["1", "2", "3", "4", "5", ...gap, ERASE_KEY],
    ["6", "7", "8", "9", "0", ...signs],
  ];
}

export interface KeyColours {
  key: string;
  border: string;
}

/** Those of the block that holds the number. */
export function keypadColours(block: Block): KeyColours {
  const holder = holderOf(block);
  // A number lying loose is white, as the signs on the keys are.
  if (holder.getColour().toLowerCase() === Colours.textField.toLowerCase()) {
    return { key: Colours.numPadBackground, border: Colours.numPadBorder };
  }
  return { key: holder.getColour(), border: holder.getColourTertiary() };
}

export function createKey(key: string, allowed: NumberConstraints, colours: KeyColours): HTMLButtonElement {
  const button = createHtmlElement("button", "tessaryNumPadButton");
  button.setAttribute("role", "menuitem");
  if (key === EMPTY_CELL || (key === "." && !allowed.decimalAllowed_)) {
    // It keeps its place among the keys.
    button.style.visibility = "hidden";
  } else {
    button.style.background = colours.key;
    button.style.border = `1px solid ${colours.border}`;
  }
  if (key === ERASE_KEY) {
    const icon = createSvgElement("svg", { viewBox: "0 0 40 40" }, button);
    createSvgElement("path", { d: ERASE_SHAPE, fill: Colours.numPadText, "fill-rule": "evenodd" }, icon);
    button.title = "Delete";
  } else {
    button.title = key;
    button.textContent = key;
  }
  return button;
}
