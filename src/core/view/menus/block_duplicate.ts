import * as Touch from "../../base/touch";
import { changeObscuredShadowIds } from "../../model/blocks_utils";
import * as Events from "../../model/events";
import * as Xml from "../../model/xml";
import type { BlockSvg } from "../block/block_svg";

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
      const { workspace } = oldBlock;
      if (!workspace || !oldBlock.getSvgRoot()) throw new Error("oldBlock is not rendered.");
      const copy = workspace.withoutResizes(() => Events.withoutEvents(() => copyBlock(oldBlock, isMouse)));
      if (Events.isEnabled()) Events.fire(new Events.BlockCreate(copy));
      if (isMouse) workspace.startDragWithFakeEvent(fakePress(event, menuEvent), copy);
    }, 0);
  };
}

function copyBlock(oldBlock: BlockSvg, isMouse: boolean): BlockSvg {
  const copy = Xml.domToBlock(Xml.blockToDom(oldBlock), oldBlock.workspace) as BlockSvg;
  changeObscuredShadowIds(copy);
  if (!copy.getSvgRoot()) throw new Error("newBlock is not rendered.");
  const { x, y } = oldBlock.getRelativeToSurfaceXY();
  Xml.placeStack(copy, x, y, copy.workspace.getWidth());
  if (!isMouse) copy.moveBy(oldBlock.RTL ? -COPY_OFFSET : COPY_OFFSET, COPY_OFFSET);
  return copy;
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
