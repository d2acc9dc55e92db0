import type { Coordinate } from "./coordinate";

/** The sides of a rectangle, each measured from the same origin. */
export interface Edges {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** A corner and the size, as the browser gives them for drawings. */
export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface Corners {
  topLeft: Coordinate;
  bottomRight: Coordinate;
}

/** Pixels: farther than any screen reaches. */
export const BIG_NUM = 1000000000;

export class Rect {
  constructor(
    public left: number,
    public top: number,
    public width: number,
    public height: number,
  ) {}

  static equals(a: Rect | null, b: Rect | null): boolean {
    if (!a || !b) return a === b;
    return a.left === b.left && a.top === b.top && a.width === b.width && a.height === b.height;
  }

  contains(point: Coordinate): boolean {
    return (
      point.x >= this.left &&
      point.x <= this.left + this.width &&
      point.y >= this.top &&
      point.y <= this.top + this.height
    );
  }
}
