import { Coordinate } from "../base/coordinate";
import { roundPlace } from "../base/utils";
import type { Block } from "./block";
import { getGroup, recordUndo, withoutUndo } from "./event_switches";
import { domToText, textToDom } from "./project_text";
import type { Workspace } from "./workspace";
import { getWorkspaceById } from "./workspace_db";

export type EventValue = string | number | boolean | null | undefined;

/** What a comment's change event records: one of the three, the size always as a pair. */
export interface CommentContents {
  minimized?: boolean;
  text?: string;
  width?: number;
  height?: number;
}

/** An event as plain data. It holds the new state only, so an event read from it can't be undone. */
export interface EventJson {
  type?: string;
  group?: string;
  blockId?: string | null;
  element?: string;
  name?: string;
  newValue?: EventValue;
  xml?: string | Element;
  ids?: string[];
  newParentId?: string;
  newInputName?: string;
  newCoordinate?: string;
  isOutside?: boolean;
  commentId?: string;
  newContents?: CommentContents;
  varId?: string;
  varType?: string;
  varName?: string;
  isLocal?: boolean;
  isCloud?: boolean;
  oldName?: string;
  newName?: string;
}

/** An event's JSON has these only when they are set. Of the others, an empty text, null and `false` say something too. */
const WHEN_SET: ReadonlySet<keyof EventJson> = new Set([
  "group",
  "blockId",
  "commentId",
  "name",
  "newParentId",
  "newInputName",
  "isOutside",
]);

/** Of a host page's own kinds of events: what they have from the class that they extend. */
const BASE_MEMBERS: readonly (keyof EventJson)[] = ["commentId", "blockId", "varId"];

/** One change of the model. */
export abstract class Abstract {
  abstract readonly type: string;
  workspaceId?: string | null;
  blockId?: string | null;
  group = "";
  recordUndo = false;

  /** A blank event belongs to no action; `fromJson` fills it. */
  constructor(blank = false) {
    if (blank) return;
    this.group = getGroup();
    this.recordUndo = recordUndo;
  }

  toJson(): EventJson {
    const json: EventJson = { type: this.type };
    for (const name of this.jsonMembers_()) {
      const value = Reflect.get(this, name);
      if (value || (value !== undefined && !WHEN_SET.has(name))) Object.assign(json, { [name]: value });
    }
    return json;
  }

  fromJson(json: EventJson): void {
    for (const name of this.jsonMembers_()) Reflect.set(this, name, json[name]);
    this.group = json.group ?? "";
  }

  private jsonMembers_(): readonly (keyof EventJson)[] {
    return ["group", ...(eventKinds.get(this.type)?.members ?? BASE_MEMBERS)];
  }

  /** True when the event records no change. */
  isNull(): boolean {
    return false;
  }

  /**
   * Applies the change again, or takes it back. What that brings about is no new action: nobody can undo it, and no
   * default value appears by itself, as it has an event of its own.
   */
  run(forward: boolean): void {
    withoutUndo(() => this.run_(forward));
  }

  protected run_(_forward: boolean): void {}

  /** Comes last in an undo or redo, when all events of the action have run. */
  finish(_forward: boolean): void {}

  getEventWorkspace_(): Workspace {
    const workspace = getWorkspaceById(this.workspaceId);
    if (workspace) return workspace;
    throw new Error("Workspace is null. Event must have been generated from real Tessary events.");
  }
}

interface EventKind {
  eventClass: new (nothing: null) => Abstract;
  members: readonly (keyof EventJson)[];
}

const eventKinds = new Map<string, EventKind>();

/**
 * Lets events of a type become JSON and come back from it. Each class registers itself when it loads.
 * @param members Those that the JSON holds as they are, under the same names.
 */
export function registerEvent<E extends Abstract>(
  type: string,
  eventClass: new (nothing: null) => E,
  members: readonly (keyof E & keyof EventJson)[],
): void {
  eventKinds.set(type, { eventClass, members });
}

/** Reads an event that `toJson` wrote. It can be run forwards only. */
export function fromJson(json: EventJson, workspace: Workspace): Abstract {
  const kind = eventKinds.get(json.type ?? "");
  if (!kind) throw new Error("Unknown event type.");
  const event = new kind.eventClass(null);
  event.fromJson(json);
  event.workspaceId = workspace.id;
  return event;
}

/** A change of one block. */
export abstract class BlockBase extends Abstract {
  constructor(block: Block | null) {
    super(!block);
    if (!block) return;
    this.blockId = block.id;
    this.workspaceId = block.workspace?.id;
  }
}

export function coordinateToJson(coordinate: Coordinate | null | undefined): EventJson {
  return coordinate ? { newCoordinate: `${roundPlace(coordinate.x)},${roundPlace(coordinate.y)}` } : {};
}

export function coordinateFromText(text: string | undefined): Coordinate | undefined {
  if (!text) return undefined;
  const [x = "", y = ""] = text.split(",");
  return new Coordinate(Number.parseFloat(x), Number.parseFloat(y));
}

/** The one element that a text describes. */
export function elementFromText(text: string): Element {
  return textToDom(`<xml>${text}</xml>`).firstElementChild as Element;
}

export function elementToText(element: Element | undefined): string | undefined {
  return element && domToText(element);
}
