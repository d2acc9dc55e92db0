import type { Block } from "./block";
import { DRAG_OUTSIDE, END_DRAG, UI } from "./event_types";
import { Abstract, BlockBase, type EventValue, registerEvent } from "./events_abstract";
import { blockToDom } from "./xml";

/** Something happened on screen that changes no program: a selection, a click, a bubble. Never undone. */
export class Ui extends Abstract {
  readonly type = UI;
  element?: string;
  oldValue?: EventValue;
  newValue?: EventValue;

  /** Without a block, the caller sets `workspaceId` afterwards. */
  constructor(block?: Block | null, element?: string, oldValue?: EventValue, newValue?: EventValue) {
    super();
    this.blockId = block?.id ?? null;
    this.workspaceId = block?.workspace?.id ?? null;
    this.element = element;
    this.oldValue = oldValue;
    this.newValue = newValue;
    this.recordUndo = false;
  }
}

/** A dragged block has left the blocks area, or has come back. Its maker sets `isOutside`. */
export class DragBlockOutside extends BlockBase {
  readonly type = DRAG_OUTSIDE;
  isOutside?: boolean;

  constructor(block: Block | null) {
    super(block);
    this.recordUndo = false;
  }
}

export class EndBlockDrag extends BlockBase {
  readonly type = END_DRAG;
  isOutside?: boolean;
  /** The dragged blocks, without ids, when they were dropped outside the blocks area. */
  xml?: Element;

  constructor(block: Block | null, isOutside?: boolean) {
    super(block);
    this.recordUndo = false;
    if (!block) return;
    this.isOutside = isOutside;
    if (isOutside) this.xml = blockToDom(block, true);
  }
}

registerEvent(UI, Ui, ["element", "newValue", "blockId"]);
registerEvent(DRAG_OUTSIDE, DragBlockOutside, ["blockId", "isOutside"]);
registerEvent(END_DRAG, EndBlockDrag, ["blockId", "isOutside", "xml"]);
