import { Coordinate } from "../base/coordinate";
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

/** The members that an event's JSON holds under the same names; those with a "?" only when they are set. */
export type JsonKeys = readonly (keyof EventJson | `${keyof EventJson}?`)[];

/** One change of the model. */
export abstract class Abstract {
  static readonly JSON_KEYS: JsonKeys = ["group?"];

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
    for (const [name, isOptional] of this.jsonMembers_()) {
      const value = Reflect.get(this, name);
      if (isOptional ? value : value !== undefined) Object.assign(json, { [name]: value });
    }
    return json;
  }

  fromJson(json: EventJson): void {
    for (const [name] of this.jsonMembers_()) Reflect.set(this, name, json[name]);
    this.group = json.group ?? "";
  }

  private jsonMembers_(): [name: keyof EventJson, isOptional: boolean][] {
    const { JSON_KEYS } = this.constructor as typeof Abstract;
    return JSON_KEYS.map((key) => [key.replace("?", "") as keyof EventJson, key.endsWith("?")]);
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

type EventClass = new (nothing: null) => Abstract;

const eventClasses = new Map<string, EventClass>();

/** Lets `fromJson` make events of a type. Each class registers itself when it loads. */
export function registerEvent(type: string, eventClass: EventClass): void {
  eventClasses.set(type, eventClass);
}

/** Reads an event that `toJson` wrote. It can be run forwards only. */
export function fromJson(json: EventJson, workspace: Workspace): Abstract {
  const eventClass = eventClasses.get(json.type ?? "");
  if (!eventClass) throw new Error("Unknown event type.");
  const event = new eventClass(null);
  event.fromJson(json);
  event.workspaceId = workspace.id;
  return event;
}

/** A change of one block. */
export abstract class BlockBase extends Abstract {
  static override readonly JSON_KEYS: JsonKeys = [...Abstract.JSON_KEYS, "blockId"];

  constructor(block: Block | null) {
    super(!block);
    if (!block) return;
    this.blockId = block.id;
    this.workspaceId = block.workspace?.id;
  }
}

export function coordinateToJson(coordinate: Coordinate | null | undefined): EventJson {
  return coordinate ? { newCoordinate: `${Math.round(coordinate.x)},${Math.round(coordinate.y)}` } : {};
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
