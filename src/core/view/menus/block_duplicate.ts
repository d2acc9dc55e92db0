import * as Touch from "../../base/touch";
import { changeObscuredShadowIds } from "../../model/blocks_utils";
import * as Events from "../../model/events";
import { buildBlock } from "../../model/new_block";
import * as Xml from "../../model/xml";
import type { BlockSvg } from "../block/block_svg";
import { moveToFreePlace } from "../places/free_place";

/** Where a copy made by touch lies beside its original, in workspace units. */
const COPY_OFFSET = 100;

/** The event that chose a menu entry, whatever kind it is. */
type MenuEvent = Pick<Event, "target" | "preventDefault" | "stopPropagation"> & { pointerType?: string };

/** The menu entry "duplicate": by mouse the copy hangs on the pointer, by touch it lies beside the original. */
export function duplicateAndDragCallback(
  oldBlock: BlockSvg,
  event: Touch.PointerLikeEvent,
): (menuEvent: MenuEvent) => void {
  const isOpenedByMouse = Touch.getTouchIdentifierFromEvent(event) === "mouse";
  return (menuEvent) => {
    // On a mouse that nobody holds the copy would hang for ever, and no finger would be heard.
    const isMouse = isOpenedByMouse && menuEvent.pointerType !== "touch";
    // The menu closes first.
    setTimeout(() => {
      if (!oldBlock.workspace || !oldBlock.getSvgRoot()) throw new Error("oldBlock is not rendered.");
      if (isMouse) dragCopy(oldBlock, fakePress(event, menuEvent));
      else copyBlock(oldBlock, moveBeside);
    }, 0);
  };
}

function dragCopy(oldBlock: BlockSvg, press: Touch.PointerLikeEvent): void {
  const { workspace } = oldBlock;
  workspace.cancelCurrentGesture();
  Events.inGroupUntilDrop(() => {
    const copy = copyBlock(oldBlock);
    workspace.startDragWithFakeEvent(press, copy);
    return workspace.isDragging();
  });
}

/** @param move Takes the copy, which lies on the original, to its own place. */
function copyBlock(oldBlock: BlockSvg, move?: (copy: BlockSvg) => void): BlockSvg {
  const { workspace } = oldBlock;
  const build = () => {
    const copy = Xml.domToBlock(Xml.blockToDom(oldBlock), workspace) as BlockSvg;
    changeObscuredShadowIds(copy);
    if (!copy.getSvgRoot()) throw new Error("newBlock is not rendered.");
    const { x, y } = oldBlock.getRelativeToSurfaceXY();
    Xml.placeStack(copy, x, y, workspace.getWidth());
    move?.(copy);
    return copy;
  };
  return workspace.withoutResizes(() => buildBlock(workspace, build));
}

function moveBeside(copy: BlockSvg): void {
  copy.moveBy(copy.RTL ? -COPY_OFFSET : COPY_OFFSET, COPY_OFFSET);
  moveToFreePlace(copy);
}

/** A press at the place where the menu was opened. */
function fakePress(opening: Touch.PointerLikeEvent, menuEvent: MenuEvent): Touch.PointerLikeEvent {
  return {
    type: "mousedown",
    clientX: opening.clientX,
    clientY: opening.clientY,
    target: menuEvent.target,
    preventDefault: () => menuEvent.preventDefault(),
    stopPropagation: () => menuEvent.stopPropagation(),
  };
}
