import type { Block } from "../core/model/block";
import * as Events from "../core/model/events";
import type { BlockSvg } from "../core/view/block/block_svg";

/** Makes a shadow block for an input of the given block. One event tells of it, once it is complete. */
export function createShadow(parent: Block, type: string, fieldName: string, value: string): Block {
  const { workspace } = parent;
  if (!workspace) throw new Error("A disposed block gets no shadows.");
  const shadow = Events.withoutEvents(() => {
    const block = workspace.newBlock(type);
    block.setFieldValue(value, fieldName);
    block.setShadow(true);
    if (workspace.rendered && !parent.isInsertionMarker()) {
      (block as BlockSvg).initSvg();
      (block as BlockSvg).render(false);
    }
    return block;
  });
  if (Events.isEnabled()) Events.fire(new Events.BlockCreate(shadow));
  return shadow;
}
