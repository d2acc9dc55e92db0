import { createSvgElement } from "../../base/utils";
import type { Field } from "../../fields/field";
import { Input } from "../../model/input";
import type { BlockSvg } from "./block_svg";
import type { RenderedConnection } from "./rendered_connection";

/** The row of a drawn block: it draws its fields, and whatever changes it has the block laid out anew. */
export class RenderedInput extends Input {
  declare sourceBlock_: BlockSvg | null;
  declare connection: RenderedConnection | null;
  /** The shape of an empty value input, once a renderer has drawn one. */
  outlinePath: SVGPathElement | null = null;

  override init(): void {
    if (!this.sourceBlock_?.workspace?.rendered) return;
    for (const field of this.fieldRow) field.init();
  }

  /** A preview of a drop shows no slots. */
  initOutlinePath(): SVGPathElement | null {
    const block = this.sourceBlock_;
    if (!block || block.isInsertionMarker()) return null;
    const attributes = { class: "tessaryPath", fill: block.getColourTertiary() };
    this.outlinePath ??= createSvgElement("path", attributes, block.getSvgRoot());
    return this.outlinePath;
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
    if (this.outlinePath) this.outlinePath.style.display = visible ? "block" : "none";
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
