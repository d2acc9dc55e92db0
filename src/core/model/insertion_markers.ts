import type { Block } from "./block";

/**
 * The block that stands here once the preview of a drop is gone. The markers of a preview are really connected, but
 * they are no part of the program: whoever writes one down looks behind them.
 */
export function behindMarkers(block: Block | null | undefined): Block | null {
  let real = block ?? null;
  while (real?.isInsertionMarker()) {
    real = real.getFirstStatementConnection()?.targetBlock() ?? real.getNextBlock();
  }
  return real;
}
