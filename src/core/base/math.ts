export function toRadians(degrees: number): number {
  return (degrees * Math.PI) / 180;
}

export function toDegrees(radians: number): number {
  return (radians * 180) / Math.PI;
}

/** Where the bounds cross, the lower one wins. */
export function clamp(value: number, lowest: number, highest: number): number {
  return Math.max(lowest, Math.min(value, highest));
}

/** Rounds a half away from zero, which `Math.round` doesn't do below zero. */
export function roundHalfAway(value: number): number {
  return Math.sign(value) * Math.round(Math.abs(value));
}

/** As projects and events hold places. These are sums: at half a unit, a rounding error would make a whole one. */
export function roundPlace(value: number): number {
  return Math.round(Math.round(value * 1e6) / 1e6);
}
