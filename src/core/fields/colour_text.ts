/** "#ff8800" as "#f80"; a colour without a short form stays as it is. */
export function shortColour(colour: string): string {
  return colour.replace(/^#(.)\1(.)\2(.)\3$/, "#$1$2$3");
}
