import type { Block } from "./block";
import { BlockChange, BlockCreate, BlockDelete, BlockMove } from "./block_events";
import { CommentChange, CommentCreate, CommentDelete, CommentMove } from "./comment_events";
import { withoutEvents } from "./event_switches";
import * as types from "./event_types";
import type { Abstract, EventJson } from "./events_abstract";
import { DragBlockOutside, EndBlockDrag, Ui } from "./ui_events";
import { VarCreate, VarDelete, VarRename } from "./variable_events";
import type { Workspace } from "./workspace";
import { getWorkspaceById } from "./workspace_db";

// Every change of the model reaches the outside world through here: import this module, not the ones behind it.
export {
  BlockChange,
  BlockChange as Change,
  BlockCreate,
  BlockCreate as Create,
  BlockDelete,
  BlockDelete as Delete,
  BlockMove,
  BlockMove as Move,
  getDescendantIds_,
  recordMutation,
} from "./block_events";
export * from "./comment_events";
export * from "./event_filter";
export * from "./event_queue";
export * from "./event_switches";
export * from "./event_types";
export {
  Abstract,
  BlockBase,
  type CommentContents,
  type EventJson,
  type EventValue,
} from "./events_abstract";
export * from "./ui_events";
export * from "./variable_events";

/** Reads an event that `toJson` wrote. It can be run forwards only. */
export function fromJson(json: EventJson, workspace: Workspace): Abstract {
  const event = blankEvent(json.type);
  event.fromJson(json);
  event.workspaceId = workspace.id;
  return event;
}

function blankEvent(type: string | undefined): Abstract {
  switch (type) {
    case types.CREATE:
      return new BlockCreate(null);
    case types.DELETE:
      return new BlockDelete(null);
    case types.CHANGE:
      return new BlockChange(null);
    case types.MOVE:
      return new BlockMove(null);
    case types.VAR_CREATE:
      return new VarCreate(null);
    case types.VAR_DELETE:
      return new VarDelete(null);
    case types.VAR_RENAME:
      return new VarRename(null);
    case types.COMMENT_CREATE:
      return new CommentCreate(null);
    case types.COMMENT_CHANGE:
      return new CommentChange(null);
    case types.COMMENT_MOVE:
      return new CommentMove(null);
    case types.COMMENT_DELETE:
      return new CommentDelete(null);
    case types.UI:
      return new Ui(null);
    case types.DRAG_OUTSIDE:
      return new DragBlockOutside(null);
    case types.END_DRAG:
      return new EndBlockDrag(null);
    default:
      throw new Error("Unknown event type.");
  }
}

/** A change listener for a host page: blocks that hang on no stack are disabled until they do. */
export function disableOrphans(event: Abstract): void {
  if (event.type !== types.MOVE && event.type !== types.CREATE) return;
  const workspace = getWorkspaceById(event.workspaceId);
  const block = workspace?.getBlockById(event.blockId ?? "");
  if (!workspace || !block) return;
  withoutEvents(() => {
    const parent = block.getParent();
    if (parent && !parent.disabled) {
      for (const descendant of block.getDescendants(false)) descendant.setDisabled(false);
    } else if ((block.outputConnection || block.previousConnection) && !workspace.isDragging()) {
      for (let next: Block | null = block; next; next = next.getNextBlock()) next.setDisabled(true);
    }
  });
}
