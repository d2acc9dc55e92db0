import type { Block } from "./block";
import { withoutEvents } from "./event_switches";
import { CREATE, MOVE } from "./event_types";
import type { Abstract } from "./events_abstract";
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
  fromJson,
} from "./events_abstract";
export * from "./ui_events";
export * from "./variable_events";

/** A change listener for a host page: blocks that hang on no stack are disabled until they do. */
export function disableOrphans(event: Abstract): void {
  if (event.type !== MOVE && event.type !== CREATE) return;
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
