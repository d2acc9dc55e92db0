import { PREVIOUS_STATEMENT } from "../base/constants";
import { Coordinate } from "../base/coordinate";
import { XmlRecord } from "../base/xml_record";
import { createXmlElement } from "../base/xml_text";
import type { Block } from "./block";
import type { Connection } from "./connection";
import { fire } from "./event_queue";
import { CHANGE, CREATE, DELETE, MOVE } from "./event_types";
import {
  type Abstract,
  BlockBase,
  coordinateFromText,
  coordinateToJson,
  type EventJson,
  type EventValue,
  elementFromText,
  elementToText,
  registerEvent,
} from "./events_abstract";
import { StackPlace } from "./stack_place";
import { blockToDom, domToText, domToWorkspace } from "./xml";
import { recordBlockWithXY } from "./xml_writer";

/** A property of a block has another value. Made before the change. */
export class BlockChange extends BlockBase {
  readonly type = CHANGE;
  element?: string;
  name?: string | null;
  oldValue?: EventValue;
  newValue?: EventValue;
  // Of a mutation, which may take an input away with what lies hidden there.
  oldHidden?: HiddenShadows;
  newHidden?: HiddenShadows;

  constructor(
    block: Block | null,
    element?: string,
    name?: string | null,
    oldValue?: EventValue,
    newValue?: EventValue,
  ) {
    super(block);
    if (!block) return;
    this.element = element;
    this.name = name;
    this.oldValue = oldValue;
    this.newValue = newValue;
  }

  override isNull(): boolean {
    // An input that goes and comes again in one action has lost what lay hidden there.
    if (!areSameShadows(this.oldHidden, this.newHidden)) return false;
    // biome-ignore lint/suspicious/noDoubleEquals: a number field's 5 and the text "5" are the same value
    return this.oldValue == this.newValue;
  }

  protected override run_(forward: boolean): void {
    const block = this.getEventWorkspace_().getBlockById(this.blockId ?? "");
    if (!block) {
      console.warn(`Can't change non-existent block: ${this.blockId}`);
      return;
    }
    // Its bubble shows the state before the change.
    block.closeMutator_();
    const value = forward ? this.newValue : this.oldValue;
    switch (this.element) {
      case "field":
        this.runField(block, value);
        break;
      case "comment":
        block.setCommentText((value as string) || null);
        break;
      case "collapsed":
        block.setCollapsed(Boolean(value));
        break;
      case "disabled":
        block.setDisabled(Boolean(value));
        break;
      case "inline":
        block.setInputsInline(Boolean(value));
        break;
      case "mutation":
        runMutation(block, value as string | null | undefined);
        break;
      default:
        console.warn(`Unknown change type: ${this.element}`);
    }
  }

  /** Only now, since the events of the blocks that lie over the shadows change them too. */
  override finish(forward: boolean): void {
    const block = this.getEventWorkspace_().getBlockById(this.blockId ?? "");
    for (const [name, shadow] of (forward ? this.newHidden : this.oldHidden) ?? []) {
      block?.getInput(name)?.connection?.setShadowDom(shadow);
    }
  }

  private runField(block: Block, value: EventValue): void {
    const field = block.getField(this.name ?? "");
    if (!field) {
      console.warn(`Can't set non-existent field: ${this.name}`);
      return;
    }
    // Read from JSON, the event has no old value.
    if (value === undefined) return;
    // The validator keeps what depends on the value up to date; the recorded value itself already passed it.
    field.callValidator(value as string);
    field.setValue(value as string);
  }
}

function runMutation(block: Block, recorded: string | null | undefined): void {
  const before = mutationText(block);
  let value = recorded;
  if (block.domToMutation) {
    value ||= "<mutation></mutation>";
    block.domToMutation(elementFromText(value));
  }
  fire(new BlockChange(block, "mutation", null, before, value));
}

/** Records what an action does to a block's extra shape. Returns whether that is another one now. */
export function recordMutation(block: Block, action: () => void): boolean {
  const before = mutationText(block);
  const oldHidden = hiddenShadows(block);
  action();
  const after = mutationText(block);
  if (before === after) return false;
  const event = new BlockChange(block, "mutation", null, before, after);
  fire(Object.assign(event, { oldHidden, newHidden: hiddenShadows(block) }));
  return true;
}

/** By input: what describes the shadow that comes when the block there leaves; null where none comes. */
type HiddenShadows = Map<string, Element | null>;

function hiddenShadows({ inputList }: Block): HiddenShadows {
  const hiding = inputList.filter(({ connection }) => connection && !connection.targetBlock()?.isShadow());
  return new Map(hiding.map(({ name, connection }) => [name, connection?.getShadowDom() ?? null]));
}

function areSameShadows(before: HiddenShadows = new Map(), after: HiddenShadows = new Map()): boolean {
  const names = [...before.keys(), ...after.keys()];
  return names.every((name) => (before.get(name) ?? null) === (after.get(name) ?? null));
}

function mutationText(block: Block): string | null {
  if (!block.mutationToDom) return "";
  const mutation = block.mutationToDom();
  return mutation && domToText(mutation);
}

/** Holds everything that makes a tree of blocks, so that either direction can bring it back. */
abstract class BlockExistence extends BlockBase {
  /** Of the top block. */
  blockType?: string;
  ids?: string[];
  private place_?: StackPlace;
  private record_?: { readonly element: Element };

  constructor(block: Block | null) {
    super(block);
    if (!block) return;
    this.blockType = block.type;
    this.record_ = recordBlockWithXY(new XmlRecord(true), block);
    this.place_ = new StackPlace(block);
    this.ids = getDescendantIds_(block);
  }

  protected get element_(): Element | undefined {
    return this.record_?.element;
  }

  protected set element_(element: Element | undefined) {
    this.record_ = element && { element };
    this.blockType = element?.getAttribute("type") ?? undefined;
  }

  protected restore_(): void {
    const id = restoreElement(this, this.element_);
    const block = id && this.getEventWorkspace_().getBlockById(id);
    if (block) this.place_?.putBack(block);
  }

  protected remove_(missingRoot: string): void {
    const workspace = this.getEventWorkspace_();
    for (const id of this.ids ?? []) {
      const block = workspace.getBlockById(id);
      if (block) block.dispose(false);
      else if (id === this.blockId) console.warn(`${missingRoot}${id}`);
    }
  }
}

/** A tree of blocks appeared. Made when it is complete. */
export class BlockCreate extends BlockExistence {
  readonly type = CREATE;

  get xml(): Element | undefined {
    return this.element_;
  }

  set xml(element: Element | undefined) {
    this.element_ = element;
  }

  override toJson(): EventJson {
    return { ...super.toJson(), xml: elementToText(this.xml) };
  }

  override fromJson(json: EventJson): void {
    super.fromJson(json);
    if (json.xml) this.xml = elementFromText(json.xml as string);
  }

  protected override run_(forward: boolean): void {
    if (forward) this.restore_();
    else this.remove_("Can't uncreate non-existent block: ");
  }
}

/** A tree of blocks is about to go. Made after it was unplugged and before it is taken apart. */
export class BlockDelete extends BlockExistence {
  readonly type = DELETE;

  constructor(block: Block | null) {
    if (block?.getParent()) throw new Error("Connected blocks cannot be deleted.");
    super(block);
  }

  get oldXml(): Element | undefined {
    return this.element_;
  }

  set oldXml(element: Element | undefined) {
    this.element_ = element;
  }

  protected override run_(forward: boolean): void {
    if (forward) this.remove_("Can't delete non-existent block: ");
    else this.restore_();
  }
}

/** The ids of a block and of all blocks under it, its own first. */
export function getDescendantIds_(block: Block): string[] {
  return block.getDescendants(false).map((descendant) => descendant.id);
}

/** Reads a recorded block or comment back into the event's workspace. Returns the id of the block. */
export function restoreElement(event: Abstract, element: Element | undefined): string | undefined {
  const workspace = event.getEventWorkspace_();
  if (!element) return undefined;
  const root = createXmlElement("xml");
  root.appendChild(element);
  return domToWorkspace(root, workspace)[0];
}

interface Location {
  parentId?: string;
  inputName?: string;
  coordinate?: Coordinate;
}

/** A block hangs somewhere else. Made before the move; `recordNew` completes it afterwards. */
export class BlockMove extends BlockBase {
  readonly type = MOVE;
  oldParentId?: string;
  oldInputName?: string;
  oldCoordinate?: Coordinate;
  newParentId?: string;
  newInputName?: string;
  newCoordinate?: Coordinate;

  constructor(block: Block | null) {
    super(block);
    if (!block) return;
    const { parentId, inputName, coordinate } = this.currentLocation_();
    this.oldParentId = parentId;
    this.oldInputName = inputName;
    this.oldCoordinate = coordinate;
  }

  recordNew(): void {
    const { parentId, inputName, coordinate } = this.currentLocation_();
    this.newParentId = parentId;
    this.newInputName = inputName;
    this.newCoordinate = coordinate;
  }

  /** The block's parent and the input that holds it, or its place when it has no parent. */
  currentLocation_(): Location {
    const workspace = this.getEventWorkspace_();
    const block = workspace.getBlockById(this.blockId ?? "");
    if (!block) return {};
    const parent = block.getParent();
    if (parent) return { parentId: parent.id, inputName: parent.getInputWithBlock(block)?.name };
    const { x, y } = block.getRelativeToSurfaceXY();
    return { coordinate: new Coordinate(workspace.mirrored(x), y) };
  }

  override toJson(): EventJson {
    return { ...super.toJson(), ...coordinateToJson(this.newCoordinate) };
  }

  override fromJson(json: EventJson): void {
    super.fromJson(json);
    this.newCoordinate = coordinateFromText(json.newCoordinate);
  }

  override isNull(): boolean {
    return (
      this.oldParentId === this.newParentId &&
      this.oldInputName === this.newInputName &&
      Coordinate.equals(this.oldCoordinate, this.newCoordinate)
    );
  }

  protected override run_(forward: boolean): void {
    const workspace = this.getEventWorkspace_();
    const block = workspace.getBlockById(this.blockId ?? "");
    if (!block) {
      console.warn(`Can't move non-existent block: ${this.blockId}`);
      return;
    }
    const target = this.location(forward);
    const parent = target.parentId ? workspace.getBlockById(target.parentId) : null;
    if (target.parentId && !parent) {
      console.warn(`Can't connect to non-existent block: ${target.parentId}`);
      return;
    }
    // Read from JSON, the event has no old place.
    if (!parent && !target.coordinate) return;
    if (block.getParent()) {
      rememberShadow(block);
      block.unplug();
    }
    if (target.coordinate) {
      const { x, y } = target.coordinate;
      const current = block.getRelativeToSurfaceXY();
      block.moveBy(workspace.mirrored(x) - current.x, y - current.y);
    } else if (parent) {
      attach(block, parent, target.inputName);
    }
  }

  private location(isNew: boolean): Location {
    return isNew
      ? { parentId: this.newParentId, inputName: this.newInputName, coordinate: this.newCoordinate }
      : { parentId: this.oldParentId, inputName: this.oldInputName, coordinate: this.oldCoordinate };
  }
}

/** What covers the input next must bring back the shadow as it is now, not as a later edit left it. */
function rememberShadow(block: Block): void {
  if (!block.isShadow()) return;
  const own = block.outputConnection ?? block.previousConnection;
  own?.targetConnection?.setShadowDom(blockToDom(block));
}

function attach(block: Block, parent: Block, inputName: string | undefined): void {
  const own = block.outputConnection ?? block.previousConnection;
  let target: Connection | null | undefined;
  if (inputName) target = parent.getInput(inputName)?.connection;
  else if (own?.type === PREVIOUS_STATEMENT) target = parent.nextConnection;
  if (!own || !target) console.warn(`Can't connect to non-existent input: ${inputName}`);
  // The input takes other types by now. Nobody could remove a loose shadow.
  else if (block.isShadow() && !own.checkType_(target)) block.dispose();
  else own.connect(target);
}

registerEvent(CHANGE, BlockChange, ["blockId", "element", "name", "newValue"]);
registerEvent(CREATE, BlockCreate, ["blockId", "ids"]);
registerEvent(DELETE, BlockDelete, ["blockId", "ids"]);
registerEvent(MOVE, BlockMove, ["blockId", "newParentId", "newInputName"]);
