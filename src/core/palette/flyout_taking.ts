import { Coordinate } from "../base/coordinate";
import * as Events from "../model/events";
import * as Variables from "../model/variables";
import * as Xml from "../model/xml";
import type { BlockSvg } from "../view/block/block_svg";
import { hideChaff } from "../widgets/chaff";
import type { Flyout } from "./flyout_base";

/** Leaves its new event group open, for what else belongs to the same undo step. The gesture ends it. */
export function createBlock(flyout: Flyout, originalBlock: BlockSvg): BlockSvg {
  const target = flyout.targetWorkspace_;
  const variablesBefore = target.getAllVariables();
  const newBlock = Events.withoutEvents(() => {
    hideChaff();
    return placeNewBlock_(flyout, originalBlock);
  });
  if (Events.isEnabled()) {
    Events.setGroup(true);
    Events.fire(new Events.BlockCreate(newBlock));
    for (const variable of Variables.getAddedVariables(target, variablesBefore)) {
      Events.fire(new Events.VarCreate(variable));
    }
  }
  if (flyout.autoClose) flyout.hide();
  return newBlock;
}

function placeNewBlock_(flyout: Flyout, oldBlock: BlockSvg): BlockSvg {
  const { workspace_: palette, targetWorkspace_: target } = flyout;
  if (!oldBlock.getSvgRoot()) throw new Error("oldBlock is not rendered.");
  const block = Xml.domToBlock(Xml.blockToDom(oldBlock), target) as BlockSvg;
  try {
    if (!block.getSvgRoot()) throw new Error("block is not rendered.");
    // Pixels of the editor's container: both workspaces lie in it, each with its own scale.
    const place = oldBlock.getRelativeToSurfaceXY().scale(palette.scale);
    const origins = Coordinate.difference(
      palette.getOriginOffsetInPixels(),
      target.getOriginOffsetInPixels(),
    );
    const { x, y } = Coordinate.sum(place, origins).scale(1 / target.scale);
    block.moveBy(x, y);
    return block;
  } catch (failure) {
    block.dispose(false, false);
    throw failure;
  }
}
