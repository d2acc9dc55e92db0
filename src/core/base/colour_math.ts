import { HSV_SATURATION, HSV_VALUE } from "./constants";

type Rgb = [red: number, green: number, blue: number];

/** Reads "#rgb" or "#rrggbb". */
function hexToRgb(hex: string): Rgb {
  const digits = hex.length === 4 ? hex.replace(/[0-9a-f]/gi, "$&$&") : hex;
  const value = Number.parseInt(digits.slice(1), 16);
  return [(value >> 16) & 255, (value >> 8) & 255, value & 255];
}

function rgbToHex(red: number, green: number, blue: number): string {
  const value = (Math.round(red) << 16) | (Math.round(green) << 8) | Math.round(blue);
  return `#${value.toString(16).padStart(6, "0")}`;
}

/** Hue in degrees, saturation 0 to 1, brightness 0 to 255. */
export function hsvToHex(hue: number, saturation: number, brightness: number): string {
  const channel = (offset: number) => {
    const sector = (offset + hue / 60) % 6;
    return brightness * (1 - saturation * Math.max(0, Math.min(sector, 4 - sector, 1)));
  };
  return rgbToHex(channel(5), channel(3), channel(1));
}

/** The reverse of `hsvToHex`. */
export function hexToHsv(hex: string): [hue: number, saturation: number, brightness: number] {
  const [red, green, blue] = hexToRgb(hex);
  const brightness = Math.max(red, green, blue);
  const span = brightness - Math.min(red, green, blue);
  if (span === 0) return [0, 0, brightness];
  let sector: number;
  if (brightness === red) sector = (green - blue) / span;
  else if (brightness === green) sector = 2 + (blue - red) / span;
  else sector = 4 + (red - green) / span;
  return [((sector + 6) % 6) * 60, span / brightness, brightness];
}

/** The colour of a block whose colour is given as a hue in degrees. */
export function hueToRgb(hue: number): string {
  return hsvToHex(((hue % 360) + 360) % 360, HSV_SATURATION, HSV_VALUE * 255);
}

/** Whether black can be read better on a colour than white, to the eye. */
export function isLight(hex: string): boolean {
  const [red, green, blue] = hexToRgb(hex);
  return 0.299 * red + 0.587 * green + 0.114 * blue > 135;
}

/** Mixes a colour with black: `by` 0 keeps it, 1 gives black. */
export function darken(hex: string, by: number): string {
  const [red, green, blue] = hexToRgb(hex);
  return rgbToHex(red * (1 - by), green * (1 - by), blue * (1 - by));
}
