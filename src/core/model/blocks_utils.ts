import * as Touch from "../base/touch";
import { genUid } from "../base/utils";
import type { BlockSvg } from "../view/block_svg";
import type { Block } from "./block";
import * as Events from "./events";
import * as Xml from "./xml";

/** Where a copy made by touch lies beside its original, in workspace units. */
const COPY_OFFSET = 100;

const collator = new Intl.Collator(undefined, { sensitivity: "base", numeric: true });

/** The event that chose a menu entry, whatever kind it is. */
type MenuEvent = Pick<Event, "target" | "preventDefault" | "stopPropagation">;

/** Width in pixels; the size and the weight as a style sheet writes them. */
export function measureText(fontSize: string, fontFamily: string, fontWeight: string, text: string): number {
  const context = document.createElement("canvas").getContext("2d");
  if (!context) return 0;
  context.font = `${fontWeight} ${fontSize} ${fontFamily}`;
  return context.measureText(text).width;
}

export function encodeEntities(rawStr: string): string {
  return rawStr.replace(/[\u00A0-\u9999<>&]/g, (char) => `&#${char.charCodeAt(0)};`);
}

/** After copying: or a shadow that the copy brings back would ask for the id of the original's. */
export function changeObscuredShadowIds(block: Block): void {
  for (const descendant of block.getDescendants(false)) {
    for (const { connection } of descendant.inputList)
      connection?.getShadowDom()?.setAttribute("id", genUid());
  }
}

export function isShadowArgumentReporter(block: Block): boolean {
  return (
    block.isShadow() &&
    (block.type === "argument_reporter_boolean" || block.type === "argument_reporter_string_number")
  );
}

/** Sorts names as people do: case and accents don't count, and "item 2" comes before "item 10". */
export function compareStrings(str1: string, str2: string): number {
  return collator.compare(str1, str2);
}

/** Whether a palette may show the same block again. Not one whose shape or menus depend on the program. */
export function blockIsRecyclable(block: Block): boolean {
  if (block.mutationToDom && block.domToMutation) return false;
  if (block.getFields_().some((field) => field.referencesVariables() || field.isOptionListDynamic?.()))
    return false;
  return block.inputList.every(({ connection }) => {
    const child = connection?.targetBlock();
    return !child || blockIsRecyclable(child);
  });
}

/** The menu entry "duplicate": by mouse the copy hangs on the pointer, by touch it lies beside the original. */
export function duplicateAndDragCallback(
  oldBlock: BlockSvg,
  event: Touch.PointerLikeEvent,
): (menuEvent: MenuEvent) => void {
  const isMouse = Touch.getTouchIdentifierFromEvent(event) === "mouse";
  return (menuEvent) => {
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
  copy.moveBy(x, y);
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
