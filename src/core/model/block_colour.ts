import { hueToRgb } from "../base/colour_math";

/** A hue in degrees, as a number or a text, or "#RRGGBB". */
export type Colour = number | string;

/** The colour as "#RRGGBB". */
export function blockColour(colour: Colour): string {
  if (typeof colour === "string" && /^#[0-9a-f]{6}$/i.test(colour)) return colour;
  const hue = typeof colour === "string" && !colour.trim() ? Number.NaN : Number(colour);
  if (Number.isFinite(hue)) return hueToRgb(hue);
  throw new Error(`Invalid colour: ${colour}`);
}
