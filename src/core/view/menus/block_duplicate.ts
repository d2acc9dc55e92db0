import { Coordinate } from "../../base/coordinate";
import * as Touch from "../../base/touch";
import { changeObscuredShadowIds } from "../../model/blocks_utils";
import * as Events from "../../model/events";
import { buildBlock } from "../../model/new_block";
import * as Xml from "../../model/xml";
import type { BlockSvg } from "../block/block_svg";
import { findFreePlace } from "../places/free_place";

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
      else copyBlock(oldBlock, findPlaceBeside);
    }, 0);
  };
}

function dragCopy(oldBlock: BlockSvg, press: Touch.PointerLikeEvent): void {
  const { workspace } = oldBlock;
  workspace.cancelCurrentGesture();
  Events.inGroupUntilDrop(() => {
    const copy = copyBlock(oldBlock, (_copy, place) => place);
    workspace.startDragWithFakeEvent(press, copy);
    return workspace.isDragging();
  });
}

/** @param findPlace Given where the original lies. */
function copyBlock(
  oldBlock: BlockSvg,
  findPlace: (copy: BlockSvg, place: Coordinate) => Coordinate,
): BlockSvg {
  const { workspace } = oldBlock;
  const build = () => {
    const copy = Xml.domToBlock(Xml.blockToDom(oldBlock), workspace) as BlockSvg;
    changeObscuredShadowIds(copy);
    if (!copy.getSvgRoot()) throw new Error("newBlock is not rendered.");
    const place = oldBlock.getRelativeToSurfaceXY();
    Xml.placeStack(copy, place.x, place.y, workspace.getWidth());
    const { x, y } = Coordinate.difference(findPlace(copy, place), place);
    copy.moveBy(x, y);
    return copy;
  };
  return workspace.withoutResizes(() => buildBlock(workspace, build));
}

function findPlaceBeside(copy: BlockSvg, { x, y }: Coordinate): Coordinate {
  return findFreePlace(copy, new Coordinate(x + (copy.RTL ? -COPY_OFFSET : COPY_OFFSET), y + COPY_OFFSET));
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
