import { INPUT_VALUE } from "../base/constants";
import { createSvgElement } from "../base/utils";
import type { Field } from "../fields/field";
import { Input } from "../model/input";
import type { BlockSvg } from "./block_svg";
import type { RenderedConnection } from "./rendered_connection";

/** The row of a drawn block: it draws its fields, and whatever changes it has the block laid out anew. */
export class RenderedInput extends Input {
  declare sourceBlock_: BlockSvg | null;
  declare connection: RenderedConnection | null;
  /** The shape of an empty value input, for a renderer that draws one. */
  outlinePath: SVGPathElement | null = null;

  override init(): void {
    if (!this.sourceBlock_?.workspace?.rendered) return;
    for (const field of this.fieldRow) field.init();
  }

  initOutlinePath(svgRoot: SVGElement): void {
    if (!this.sourceBlock_?.workspace?.rendered || this.outlinePath || this.type !== INPUT_VALUE) return;
    this.outlinePath = createSvgElement(
      "path",
      { class: "tessaryPath", style: "visibility: hidden", d: "" },
      svgRoot,
    );
  }

  override initField_(field: Field): void {
    if (this.sourceBlock_?.rendered) field.init();
  }

  override fieldsChanged_(): void {
    if (!this.sourceBlock_?.rendered) return;
    this.sourceBlock_.render();
    this.sourceBlock_.bumpNeighbours_();
  }

  override setVisible(visible: boolean): BlockSvg[] {
    if (this.visible_ === visible) return [];
    super.setVisible(visible);
    const { connection } = this;
    if (!connection) return [];

    const toRender = visible ? connection.unhideAll() : [];
    if (!visible) connection.hideAll();
    const child = connection.targetBlock();
    if (child) {
      child.getSvgRoot().style.display = visible ? "block" : "none";
      // It is drawn anew when it shows again.
      if (!visible) child.rendered = false;
    }
    return toRender;
  }

  override setAlign(align: number): this {
    super.setAlign(align);
    if (this.sourceBlock_?.rendered) this.sourceBlock_.render();
    return this;
  }

  override dispose(): void {
    this.outlinePath?.remove();
    super.dispose();
  }
}
