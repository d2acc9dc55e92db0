import { genUid } from "../base/utils";

// The current group: the id that all events of one user action share. Empty while none is open.
let group = "";
// Events are on only at exactly 0.
let disabled = 0;

/** Whether new events can be undone. False exactly while an undo or redo replays events. */
export let recordUndo = true;

export function getGroup(): string {
  return group;
}

/** True opens a new group in place of the current one, false ends it, an id enters that group again. */
export function setGroup(state: boolean | string): void {
  if (typeof state === "string") group = state;
  else group = state ? genUid() : "";
}

export function isEnabled(): boolean {
  return disabled === 0;
}

export function disable(): void {
  disabled++;
}

export function enable(): void {
  disabled--;
}

// What follows switches back without a call: after a tree that was nested too deeply there may be no room for one.

export function withoutEvents<T>(action: () => T): T {
  const before = disabled;
  disabled++;
  try {
    return action();
  } finally {
    disabled = before;
  }
}

export function withoutUndo<T>(action: () => T): T {
  const before = recordUndo;
  recordUndo = false;
  try {
    return action();
  } finally {
    recordUndo = before;
  }
}

/** Joins the caller's group; opens one for this action when none is open. */
export function inGroup<T>(action: () => T): T {
  return group ? action() : inNewGroup(action);
}

/** An undo step of its own, also when the caller has a group open; afterwards none is. */
export function inNewGroup<T>(action: () => T): T {
  setGroup(true);
  try {
    return action();
  } finally {
    group = "";
  }
}

/** Opens a group for an action that may go on in a drag: then it returns true, and the end of the drag ends the group. */
export function inGroupUntilDrop(action: () => boolean): void {
  setGroup(true);
  let goesOn = false;
  try {
    goesOn = action();
  } finally {
    if (!goesOn) group = "";
  }
}

/** Enters a group, and afterwards goes back to the one that was open before. */
export function withGroup<T>(otherGroup: string, action: () => T): T {
  const current = group;
  group = otherGroup;
  try {
    return action();
  } finally {
    group = current;
  }
}

/** What waits to finish an action, by timer, in the order in which it was set. */
const unfinished = new Map<ReturnType<typeof setTimeout>, () => void>();

/** Finishes the action that is under way on a timer: one undo takes back both. */
export function laterInGroup(delay: number, action: () => void): void {
  const current = group;
  const finish = () => {
    clearTimeout(timer);
    unfinished.delete(timer);
    withGroup(current, action);
  };
  const timer = setTimeout(finish, delay);
  unfinished.set(timer, finish);
}

/** Does at once what waits: after an undo it would count as a new action, and during a drag it would be left out. */
export function finishActions(): void {
  for (const finish of unfinished.values()) finish();
}
