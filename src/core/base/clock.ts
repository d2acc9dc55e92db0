/** Milliseconds on a clock that a change of the device's time can't set back. */
export function now(): number {
  return performance.now();
}
