import { filter } from "./event_filter";
import { isEnabled } from "./event_switches";
import type { Abstract } from "./events_abstract";
import { getWorkspaceById } from "./workspace_db";

let queue: Abstract[] = [];
let timer: ReturnType<typeof setTimeout>;

/** Hands an event to its workspace's listeners as soon as the thread is free; drops it while events are off. */
export function fire(event: Abstract): void {
  if (!isEnabled()) return;
  // A timer, not a microtask: other steps of an action rely on timers running in the order in which they were set.
  if (!queue.length) timer = setTimeout(fireNow_, 0);
  queue.push(event);
}

export function fireNow_(): void {
  clearTimeout(timer);
  const events = filter(queue, true);
  queue = [];
  const failures: unknown[] = [];
  for (const event of events) {
    try {
      getWorkspaceById(event.workspaceId)?.fireChangeListener(event);
    } catch (failure) {
      // The other events still have to reach their listeners and the undo stack.
      failures.push(failure);
    }
  }
  if (failures.length) throw failures[0];
}

/** Keeps the events that still wait off the undo stacks. */
export function clearPendingUndo(): void {
  for (const event of queue) event.recordUndo = false;
}
