import type { BlockChange, BlockCreate, BlockDelete, BlockMove } from "./block_events";
import { CHANGE, CREATE, DELETE, MOVE, UI, VAR_CREATE } from "./event_types";
import type { Abstract } from "./events_abstract";
import type { Ui } from "./ui_events";

/**
 * Drops events that change nothing and merges those that continue an earlier one; the earlier event is changed in
 * place. `forward` is false for an undo, whose events come newest first.
 */
export function filter(queueIn: readonly Abstract[], forward: boolean): Abstract[] {
  const oldestFirst = forward ? queueIn : [...queueIn].reverse();
  const merged = mergeRepeated(oldestFirst).filter((event) => !event.isNull());
  return mutationsFirst(forward ? merged : createdBlocksFirst(merged.reverse()));
}

/**
 * A block out of the palette is recorded before the variables that it brought. Undone before the block, a variable
 * would ask whether its uses may go.
 */
function createdBlocksFirst(newestFirst: readonly Abstract[]): Abstract[] {
  const output: Abstract[] = [];
  for (const event of newestFirst) {
    let position = output.length;
    if (event.type === CREATE) while (output[position - 1]?.type === VAR_CREATE) position--;
    output.splice(position, 0, event);
  }
  return output;
}

function mergeRepeated(events: readonly Abstract[]): Abstract[] {
  const output: Abstract[] = [];
  const latest = new Map<string, { event: Abstract; position: number }>();
  // A project that opens brings many blocks, and no change.
  const hasChanges = events.some(({ type }) => type === CHANGE);
  events.forEach((event, position) => {
    if (event.isNull()) return;
    // A later change is one of the new block, which comes with all earlier ones.
    if (hasChanges) for (const id of madeOrDeleted(event)) latest.delete(mergeKey(event, CHANGE, id));
    const key = mergeKey(event);
    const entry = latest.get(key);
    if (entry && mergeInto(entry.event, event, entry.position === position - 1)) {
      entry.position = position;
    } else {
      latest.set(key, { event, position });
      output.push(event);
    }
  });
  return output;
}

/**
 * What an undo replays must not swallow a change that follows it at once: that one can be undone itself. Nor must one
 * undo step swallow a part of the next.
 */
function mergeKey(event: Abstract, type = event.type, blockId = event.blockId): string {
  return `${type} ${blockId ?? ""} ${event.workspaceId ?? ""} ${event.recordUndo} ${event.group}`;
}

/** False when the later event stands for itself. Both have the same type and block. */
function mergeInto(earlier: Abstract, later: Abstract, adjacent: boolean): boolean {
  switch (later.type) {
    case MOVE:
      return adjacent && mergeMove(earlier as BlockMove, later as BlockMove);
    case CHANGE:
      return mergeChange(earlier as BlockChange, later as BlockChange);
    case UI:
      return mergeClick(earlier as Ui, later as Ui);
    default:
      return false;
  }
}

function mergeMove(earlier: BlockMove, later: BlockMove): boolean {
  earlier.newParentId = later.newParentId;
  earlier.newInputName = later.newInputName;
  earlier.newCoordinate = later.newCoordinate;
  return true;
}

function mergeChange(earlier: BlockChange, later: BlockChange): boolean {
  if (earlier.element !== later.element || (earlier.name ?? null) !== (later.name ?? null)) return false;
  earlier.newValue = later.newValue;
  earlier.newHidden = later.newHidden;
  return true;
}

/** The click that opened a bubble says nothing new. */
function mergeClick(earlier: Ui, later: Ui): boolean {
  if (later.element !== "click") return false;
  if (!["commentOpen", "mutatorOpen", "warningOpen"].includes(earlier.element ?? "")) return false;
  earlier.newValue = later.newValue;
  return true;
}

/**
 * A mutation makes the inputs and fields that the other events speak of. It can't go before its own block is there, nor
 * back to before that was deleted, nor into an earlier undo step.
 */
function mutationsFirst(events: readonly Abstract[]): Abstract[] {
  const output: Abstract[] = [];
  for (const event of events) {
    let position = output.length;
    if (isMutation(event)) {
      const canPass = (other?: Abstract) =>
        other?.group === event.group && !madeOrDeleted(other).includes(event.blockId ?? "");
      while (canPass(output[position - 1])) position--;
      while (position < output.length && isMutation(output[position])) position++;
    }
    output.splice(position, 0, event);
  }
  return output;
}

function isMutation(event: Abstract): boolean {
  return event.type === CHANGE && (event as BlockChange).element === "mutation";
}

/** The ids of the blocks that an event brings or takes. */
function madeOrDeleted(event: Abstract): readonly string[] {
  if (event.type !== CREATE && event.type !== DELETE) return [];
  return (event as BlockCreate | BlockDelete).ids ?? [];
}
