import { Coordinate } from "../base/coordinate";
import { pixelsToWorkspaceUnits } from "../gestures/workspace_units";
import { buildBlock } from "../model/new_block";
import * as Xml from "../model/xml";
import type { BlockSvg } from "../view/block/block_svg";
import { hideChaff } from "../widgets/chaff";
import type { Flyout } from "./flyout_base";

export function createBlock(flyout: Flyout, originalBlock: BlockSvg): BlockSvg {
  const target = flyout.targetWorkspace_;
  const newBlock = buildBlock(target, () => {
    hideChaff();
    return placeNewBlock_(flyout, originalBlock);
  });
  if (flyout.autoClose) flyout.hide();
  return newBlock;
}

function placeNewBlock_(flyout: Flyout, oldBlock: BlockSvg): BlockSvg {
  const { workspace_: palette, targetWorkspace_: target } = flyout;
  if (!oldBlock.getSvgRoot()) throw new Error("oldBlock is not rendered.");
  const block = Xml.domToBlock(Xml.blockToDom(oldBlock), target) as BlockSvg;
  try {
    if (!block.getSvgRoot()) throw new Error("block is not rendered.");
    // Both workspaces lie in the editor's container, each with its own scale.
    const place = oldBlock.getRelativeToSurfaceXY().scale(palette.scale / target.scale);
    const origins = Coordinate.difference(
      palette.getOriginOffsetInPixels(),
      target.getOriginOffsetInPixels(),
    );
    const { x, y } = Coordinate.sum(place, pixelsToWorkspaceUnits(origins, target));
    block.moveBy(x, y);
    return block;
  } catch (failure) {
    block.dispose(false, false);
    throw failure;
  }
}
