import { Coordinate } from "./coordinate";

/** The sides of a rectangle, each measured from the same origin. */
export interface Edges {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export function doOverlap(a: Edges, b: Edges): boolean {
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

export function moveEdges({ left, top, right, bottom }: Edges, { x, y }: Coordinate): Edges {
  return { left: left + x, top: top + y, right: right + x, bottom: bottom + y };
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

/** Of a box with this top left corner. */
export function cornersOf(x: number, y: number, width: number, height: number): Corners {
  return { topLeft: new Coordinate(x, y), bottomRight: new Coordinate(x + width, y + height) };
}

/** Around all of them; a point at the origin where there are none. */
export function boxAround(boxes: readonly Corners[]): Box {
  if (!boxes.length) return { x: 0, y: 0, width: 0, height: 0 };
  const x = Math.min(...boxes.map(({ topLeft }) => topLeft.x));
  const y = Math.min(...boxes.map(({ topLeft }) => topLeft.y));
  const right = Math.max(...boxes.map(({ bottomRight }) => bottomRight.x));
  const bottom = Math.max(...boxes.map(({ bottomRight }) => bottomRight.y));
  return { x, y, width: right - x, height: bottom - y };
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
