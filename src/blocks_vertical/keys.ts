import type { Option } from "../core/fields/option_menu";
import { translatedOptions } from "./definitions";

/** The keys of a keyboard that a program can react to. */
export const keyOptions: Option[] = [
  ...translatedOptions({
    EVENT_WHENKEYPRESSED_SPACE: "space",
    EVENT_WHENKEYPRESSED_UP: "up arrow",
    EVENT_WHENKEYPRESSED_DOWN: "down arrow",
    EVENT_WHENKEYPRESSED_RIGHT: "right arrow",
    EVENT_WHENKEYPRESSED_LEFT: "left arrow",
    EVENT_WHENKEYPRESSED_ANY: "any",
  }),
  ...Array.from("abcdefghijklmnopqrstuvwxyz0123456789", (key): Option => [key, key]),
];
