/** A point, or an offset, in workspace units or pixels. */
export class Coordinate {
  constructor(
    public x = 0,
    public y = 0,
  ) {}

  clone(): Coordinate {
    return new Coordinate(this.x, this.y);
  }

  translate(dx: number, dy: number): this {
    this.x += dx;
    this.y += dy;
    return this;
  }

  scale(factor: number): this {
    this.x *= factor;
    this.y *= factor;
    return this;
  }

  static equals(a: Coordinate | null | undefined, b: Coordinate | null | undefined): boolean {
    if (a === b) return true;
    return !!a && !!b && a.x === b.x && a.y === b.y;
  }

  static sum(a: Coordinate, b: Coordinate): Coordinate {
    return new Coordinate(a.x + b.x, a.y + b.y);
  }

  static difference(a: Coordinate, b: Coordinate): Coordinate {
    return new Coordinate(a.x - b.x, a.y - b.y);
  }

  static distance(a: Coordinate, b: Coordinate): number {
    return Math.hypot(a.x - b.x, a.y - b.y);
  }
}
