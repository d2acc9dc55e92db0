import type { Block } from "./block";
import { DRAG_OUTSIDE, END_DRAG, UI } from "./event_types";
import {
  Abstract,
  BlockBase,
  type EventJson,
  type EventValue,
  registerEvent,
  whenSet,
} from "./events_abstract";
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

  override toJson(): EventJson {
    const json: EventJson = { ...super.toJson(), element: this.element };
    if (this.newValue !== undefined) json.newValue = this.newValue;
    return { ...json, ...whenSet({ blockId: this.blockId }) };
  }

  override fromJson(json: EventJson): void {
    super.fromJson(json);
    this.element = json.element;
    this.newValue = json.newValue;
    this.blockId = json.blockId;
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

  override toJson(): EventJson {
    return { ...super.toJson(), ...whenSet({ isOutside: this.isOutside }) };
  }

  override fromJson(json: EventJson): void {
    super.fromJson(json);
    this.isOutside = json.isOutside;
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

  override toJson(): EventJson {
    return { ...super.toJson(), ...whenSet({ isOutside: this.isOutside, xml: this.xml }) };
  }

  override fromJson(json: EventJson): void {
    super.fromJson(json);
    this.isOutside = json.isOutside;
    this.xml = json.xml as Element | undefined;
  }
}

registerEvent(UI, Ui);
registerEvent(DRAG_OUTSIDE, DragBlockOutside);
registerEvent(END_DRAG, EndBlockDrag);
