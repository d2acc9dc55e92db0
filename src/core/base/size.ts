export class Size {
  constructor(
    public width: number,
    public height: number,
  ) {}

  static equals(a: Size, b: Size): boolean {
    return a.width === b.width && a.height === b.height;
  }
}
