import type { Size } from "../../base/size";
import type { BlockSvg } from "../block/block_svg";

/** One grammar's way of drawing blocks. `BlockSvg` asks it for everything that differs between grammars. */
interface BlockRenderer {
  /**
   * Measures a block and, where the measure changed, draws it: outline, size and fields, and the offset of each
   * connection in the block. It moves no connection and no other block, `BlockSvg` does that afterwards.
   */
  draw(block: BlockSvg): void;
  updateColour(block: BlockSvg): void;
  /** The size of a block together with the blocks that follow it in its stack. */
  getHeightWidth(block: BlockSvg, ignoreFields: boolean): Size;
  /** How far the bay of a new block grows upwards around these blocks. */
  getBayRise(first: BlockSvg): number;
}

export let renderer: BlockRenderer;

/** To be called by one renderer, before the first block is drawn. */
export function installRenderer(value: BlockRenderer): void {
  renderer = value;
}
