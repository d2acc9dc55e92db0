import { createSvgElement } from "../../base/utils";
import type { GridOptions } from "../options";

/** Tile of a pattern without dots: some browsers can't tile an area of no size. */
const EMPTY_TILE = 100;

/** The lattice of dots behind the blocks: one pattern that follows the zoom and the scroll of the workspace. */
export class Grid {
  constructor(
    private readonly gridPattern_: SVGPatternElement,
    private readonly options: GridOptions,
  ) {}

  /** Builds the pattern; `rnd` keeps the ids of two editors on one page apart. */
  static createDom(rnd: string, gridOptions: GridOptions, defs: Element): SVGPatternElement {
    console.log("🎨 CUSTOM GRID: Creating DOTTED grid pattern");
    console.log("📊 Grid options:", gridOptions);
    const attributes = { id: `tessaryGridPattern${rnd}`, patternUnits: "userSpaceOnUse" };
    const pattern = createSvgElement("pattern", attributes, defs);
    const { spacing, colour } = gridOptions;
    if (spacing > 0) {
      pattern.setAttribute("width", String(spacing));
      pattern.setAttribute("height", String(spacing));
      console.log("✅ Creating CIRCLE element for dotted grid");
      const dot = { cx: spacing / 2, cy: spacing / 2, r: 1, fill: colour || "#cbd5e1", opacity: "0.5" };
      createSvgElement("circle", dot, pattern);
    } else {
      console.log("⚠️ No spacing - creating empty circle");
      createSvgElement("circle", {}, pattern);
    }
    // A copy: the console keeps what it shows, and with the pattern it would keep the whole editor.
    console.log("🎨 Grid pattern created:", pattern.cloneNode(true));
    return pattern;
  }

  getPatternId(): string {
    return this.gridPattern_.id;
  }

  getSpacing(): number {
    return this.options.spacing;
  }

  shouldSnap(): boolean {
    return this.options.snap;
  }

  /** The pattern is measured in pixels, so it has to be told the workspace's scale. */
  update(scale: number): void {
    const { spacing } = this.options;
    const tile = String(spacing * scale || EMPTY_TILE);
    this.gridPattern_.setAttribute("width", tile);
    this.gridPattern_.setAttribute("height", tile);
    const dot = this.gridPattern_.firstElementChild;
    if (!dot || spacing <= 0) return;
    const middle = String((spacing / 2) * scale);
    dot.setAttribute("cx", middle);
    dot.setAttribute("cy", middle);
    dot.setAttribute("r", String(Math.max(0.5, scale)));
  }

  /** Pixels. */
  moveTo(x: number, y: number): void {
    this.gridPattern_.setAttribute("x", String(x));
    this.gridPattern_.setAttribute("y", String(y));
  }
}
