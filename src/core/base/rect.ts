import type { Coordinate } from "./coordinate";

export class Rect {
  constructor(
    public left: number,
    public top: number,
    public width: number,
    public height: number,
  ) {}

  contains(point: Coordinate): boolean {
    return (
      point.x >= this.left &&
      point.x <= this.left + this.width &&
      point.y >= this.top &&
      point.y <= this.top + this.height
    );
  }
}
