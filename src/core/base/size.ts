export class Size {
  constructor(
    public width: number,
    public height: number,
  ) {}
}
