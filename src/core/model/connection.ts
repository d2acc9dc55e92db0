import { assert } from "../base/assert";
import {
  BUMP_DELAY,
  INPUT_VALUE,
  NEXT_STATEMENT,
  OPPOSITE_TYPE,
  OUTPUT_SHAPE_HEXAGONAL,
  OUTPUT_SHAPE_ROUND,
  OUTPUT_SHAPE_SQUARE,
  PROCEDURES_DEFINITION_BLOCK_TYPE,
  PROCEDURES_PROTOTYPE_BLOCK_TYPE,
} from "../base/constants";
import type { Block } from "./block";
import type { ConnectionDB } from "./connection_db";
import { isAllowedByDragRules, isAllowedOnPrevious } from "./connection_drag_rules";
import * as Events from "./events";
import * as Xml from "./xml";

/** The type names that a connection accepts: one, several, or null for all. */
export type TypeCheck = string | string[] | null;

/** A point at which a block can be joined to another. */
export class Connection {
  static readonly CAN_CONNECT = 0;
  static readonly REASON_SELF_CONNECTION = 1;
  static readonly REASON_WRONG_TYPE = 2;
  static readonly REASON_TARGET_NULL = 3;
  static readonly REASON_CHECKS_FAILED = 4;
  static readonly REASON_DIFFERENT_WORKSPACES = 5;
  static readonly REASON_SHADOW_PARENT = 6;
  static readonly REASON_CUSTOM_PROCEDURE = 7;

  /** The mark on the one highlighted connection. */
  static highlightedPath_: SVGElement | null = null;

  targetConnection: Connection | null = null;
  check_: string[] | null = null;
  /** Describes the shadow block that fills this connection whenever it is empty. */
  shadowDom_: Element | null = null;
  // In workspace units. While the connection is in its database, they don't change.
  x_ = 0;
  y_ = 0;
  inDB_ = false;
  /** The connections of this type on a drawn workspace. */
  db_: ConnectionDB | null = null;
  /** The connections that this one could be joined to. */
  dbOpposite_: ConnectionDB | null = null;
  /** Stays out of its database; null where there is none. */
  hidden_: boolean | null = null;

  constructor(
    public sourceBlock_: Block,
    readonly type: number,
  ) {
    const databases = sourceBlock_.workspace?.connectionDBList;
    if (!databases) return;
    this.db_ = databases[type];
    this.dbOpposite_ = databases[OPPOSITE_TYPE[type]];
    this.hidden_ = !this.db_;
  }

  dispose(): void {
    if (this.isConnected()) throw new Error("Disconnect connection before disposing of it.");
    if (this.inDB_) this.db_?.removeConnection_(this);
    this.db_ = null;
    this.dbOpposite_ = null;
  }

  getSourceBlock(): Block {
    return this.sourceBlock_;
  }

  targetBlock(): Block | null {
    return this.targetConnection?.getSourceBlock() ?? null;
  }

  isConnected(): boolean {
    return !!this.targetConnection;
  }

  isConnectedToNonInsertionMarker(): boolean {
    return this.targetBlock()?.isInsertionMarker() === false;
  }

  /** Whether this connection's block is the parent of whatever is joined to it. */
  isSuperior(): boolean {
    return this.type === INPUT_VALUE || this.type === NEXT_STATEMENT;
  }

  /** Joins two connections, whichever of them is the parent's. */
  connect(otherConnection: Connection | null): void {
    if (this.targetConnection === otherConnection) return;
    this.checkConnection_(otherConnection);
    if (this.isSuperior()) this.connect_(otherConnection);
    else otherConnection.connect_(this);
  }

  /** The join itself, called on the parent's connection. A block that is in the way gives way. */
  connect_(childConnection: Connection): void {
    const parentBlock = this.getSourceBlock();
    const childBlock = childConnection.getSourceBlock();
    const oldPlace = placeOfWrappedStack(this, childConnection);
    if (childConnection.isConnected()) childConnection.disconnect();
    if (oldPlace && parentBlock.previousConnection?.isConnected())
      parentBlock.previousConnection.disconnect();
    if (this.isConnected()) makeWay(this, childBlock);
    if (oldPlace && parentBlock.previousConnection && canJoin(oldPlace, parentBlock.previousConnection)) {
      oldPlace.connect(parentBlock.previousConnection);
    }
    recordMove(childBlock, () => {
      Connection.connectReciprocally_(this, childConnection);
      childBlock.setParent(parentBlock);
    });
  }

  /** The child block becomes a top block where it is; a stored shadow takes its place. */
  disconnect(): void {
    const other = this.targetConnection;
    assert(other, "Source connection not connected.");
    assert(other.targetConnection === this, "Target connection not connected to source connection.");
    const [parentConnection, childConnection] = this.isSuperior() ? [this, other] : [other, this];
    this.disconnectInternal_(parentConnection.getSourceBlock(), childConnection.getSourceBlock());
    parentConnection.respawnShadow_();
  }

  disconnectInternal_(_parentBlock: Block, childBlock: Block): void {
    recordMove(childBlock, () => {
      if (this.targetConnection) this.targetConnection.targetConnection = null;
      this.targetConnection = null;
      childBlock.setParent(null);
    });
  }

  /** Not while an undo or redo runs: the replayed events bring their own blocks back. */
  respawnShadow_(): void {
    const { workspace } = this.getSourceBlock();
    if (!workspace || !this.shadowDom_ || !Events.recordUndo) return;
    const shadow = Xml.domToBlock(this.shadowDom_, workspace);
    const shadowConnection = shadow.outputConnection ?? shadow.previousConnection;
    if (!shadowConnection) throw new Error("Child block does not have output or previous statement.");
    // The description may be older than the types that this connection accepts now.
    if (canJoin(this, shadowConnection)) this.connect(shadowConnection);
    else shadow.dispose();
  }

  static connectReciprocally_(first: Connection | null, second: Connection | null): void {
    assert(first && second, "Cannot connect null connections.");
    first.targetConnection = second;
    second.targetConnection = first;
  }

  /** The block's one value input that the orphan fits into; null when there is none or a choice. */
  static singleConnection_(block: Block, orphanBlock: Block): Connection | null {
    const fitting = block.inputList
      .map((input) => input.connection)
      .filter(
        (connection) =>
          connection?.type === INPUT_VALUE && orphanBlock.outputConnection?.checkType_(connection),
      );
    return fitting.length === 1 ? fitting[0] : null;
  }

  /** One of the reason codes above. */
  canConnectWithReason_(target: Connection | null): number {
    if (!target) return Connection.REASON_TARGET_NULL;
    const [superior, inferior] = this.isSuperior() ? [this, target] : [target, this];
    const parentBlock = superior.getSourceBlock();
    const childBlock = inferior.getSourceBlock();
    if (parentBlock === childBlock) return Connection.REASON_SELF_CONNECTION;
    if (target.type !== OPPOSITE_TYPE[this.type]) return Connection.REASON_WRONG_TYPE;
    if (parentBlock.workspace !== childBlock.workspace) return Connection.REASON_DIFFERENT_WORKSPACES;
    if (!this.checkType_(target)) return Connection.REASON_CHECKS_FAILED;
    if (parentBlock.isShadow() && !childBlock.isShadow()) return Connection.REASON_SHADOW_PARENT;
    if (breaksProcedureRule(superior, childBlock)) return Connection.REASON_CUSTOM_PROCEDURE;
    if (closesRing(superior, inferior)) return Connection.REASON_SELF_CONNECTION;
    return Connection.CAN_CONNECT;
  }

  checkConnection_(target: Connection | null): asserts target is Connection {
    switch (this.canConnectWithReason_(target)) {
      case Connection.CAN_CONNECT:
        return;
      case Connection.REASON_SELF_CONNECTION:
        throw new Error("Attempted to connect a block to itself.");
      case Connection.REASON_WRONG_TYPE:
        throw new Error("Attempt to connect incompatible types.");
      case Connection.REASON_TARGET_NULL:
        throw new Error("Target connection is null.");
      case Connection.REASON_CHECKS_FAILED:
        throw new Error(
          `Connection checks failed. ${this.toString()} expected ${this.check_}, found ${target?.check_}`,
        );
      case Connection.REASON_DIFFERENT_WORKSPACES:
        throw new Error("Blocks not on same workspace.");
      case Connection.REASON_SHADOW_PARENT:
        throw new Error("Connecting non-shadow to shadow block.");
      default:
        throw new Error("Trying to replace a shadow on a custom procedure definition.");
    }
  }

  /** In workspace units. */
  distanceFrom(other: Connection): number {
    return Math.hypot(this.x_ - other.x_, this.y_ - other.y_);
  }

  /** Whether this connection, while its block is dragged, may be offered the candidate. */
  isConnectionAllowed(candidate: Connection, _maxRadius?: number): boolean {
    return isAllowedByDragRules(this, candidate);
  }

  canConnectToPrevious_(candidate: Connection): boolean {
    return isAllowedOnPrevious(this, candidate);
  }

  /** Whether the two accept each other's types. */
  checkType_(otherConnection: Connection): boolean {
    const others = otherConnection.check_;
    return !this.check_ || !others || this.check_.some((typeName) => others.includes(typeName));
  }

  setCheck(check?: TypeCheck): this {
    this.check_ = check ? [check].flat() : null;
    if (this.check_) this.onCheckChanged_();
    return this;
  }

  /** A block that no longer fits is taken off; a shadow goes for good, unless an undo or redo has use for it. */
  onCheckChanged_(): void {
    if (!this.targetConnection || this.checkType_(this.targetConnection)) return;
    const childConnection = this.isSuperior() ? this.targetConnection : this;
    const child = childConnection.getSourceBlock();
    if (child.isShadow() && Events.recordUndo) Events.inGroup(() => child.dispose());
    else child.unplug();
  }

  getOutputShape(): number {
    if (this.check_?.includes("Boolean")) return OUTPUT_SHAPE_HEXAGONAL;
    if (this.check_?.includes("Number")) return OUTPUT_SHAPE_ROUND;
    if (this.check_?.includes("String")) return OUTPUT_SHAPE_SQUARE;
    return OUTPUT_SHAPE_ROUND;
  }

  setShadowDom(shadow: Element | null): void {
    this.shadowDom_ = shadow;
  }

  getShadowDom(): Element | null {
    return this.shadowDom_;
  }

  /** The connections within a radius; only a drawn connection has any. */
  neighbours_(_maxLimit: number): Connection[] {
    return [];
  }

  /** Without a drawing nothing can look joined that isn't. */
  bumpAwayFrom_(_staticConnection: Connection): void {}

  toString(): string {
    const block = this.sourceBlock_ as Block | null;
    if (!block) return "Orphan Connection";
    const name = block.toDevString();
    if (block.outputConnection === this) return `Output Connection of ${name}`;
    if (block.previousConnection === this) return `Previous Connection of ${name}`;
    if (block.nextConnection === this) return `Next Connection of ${name}`;
    const input = block.getInputWithConnection(this);
    if (input) return `Input "${input.name}" connection on ${name}`;
    console.warn("Connection not actually connected to sourceBlock_");
    return "Orphan Connection";
  }
}

/** Fires the move event of a change that gives a block another parent. */
function recordMove(block: Block, move: () => void): void {
  const event = Events.isEnabled() ? new Events.BlockMove(block) : null;
  move();
  event?.recordNew();
  if (event) Events.fire(event);
}

function canJoin(connection: Connection, other: Connection): boolean {
  return connection.canConnectWithReason_(other) === Connection.CAN_CONNECT;
}

function isWithin(block: Block, ancestor: Block): boolean {
  for (let current: Block | null = block; current; current = current.getParent()) {
    if (current === ancestor) return true;
  }
  return false;
}

/**
 * A c-shaped block that takes a stack into its first statement input wraps it: it moves to where the stack hung.
 * Null when the join wraps nothing, or when that place is inside the c-shaped block.
 */
function placeOfWrappedStack(parentConnection: Connection, childConnection: Connection): Connection | null {
  const wrapper = parentConnection.getSourceBlock();
  const place = childConnection.targetConnection;
  if (!place || !wrapper.previousConnection || parentConnection !== wrapper.getFirstStatementConnection())
    return null;
  return isWithin(place.getSourceBlock(), wrapper) ? null : place;
}

/** A block can't hang below itself. A block that wraps the stack above it leaves that stack first, so it may. */
function closesRing(superior: Connection, inferior: Connection): boolean {
  const parentBlock = superior.getSourceBlock();
  if (!isWithin(parentBlock, inferior.getSourceBlock())) return false;
  const place = placeOfWrappedStack(superior, inferior);
  return !place || !parentBlock.previousConnection || !canJoin(place, parentBlock.previousConnection);
}

/** The signature input of a procedure definition holds a signature, and nothing else does. */
function breaksProcedureRule(superior: Connection, childBlock: Block): boolean {
  const parentBlock = superior.getSourceBlock();
  const isSignature = childBlock.type === PROCEDURES_PROTOTYPE_BLOCK_TYPE;
  if (parentBlock.type !== PROCEDURES_DEFINITION_BLOCK_TYPE) return isSignature;
  return !isSignature && parentBlock.getInput("custom_block")?.connection === superior;
}

/** Moves the block on a parent's connection out of the way of the one that is about to be joined there. */
function makeWay(connection: Connection, newBlock: Block): void {
  const orphan = connection.targetBlock();
  if (!orphan) return;
  let shadowDom = connection.getShadowDom();
  // Or the orphan's leaving would bring a new shadow into the way.
  connection.setShadowDom(null);
  try {
    if (orphan.isShadow()) {
      // As it is now: the next shadow shows what was typed into this one.
      shadowDom = Xml.blockToDom(orphan) as Element;
      orphan.dispose(false);
    } else if (connection.type !== NEXT_STATEMENT || !appendToStack(newBlock, orphan)) {
      connection.disconnect();
      bumpLater(orphan, connection);
    }
  } finally {
    connection.setShadowDom(shadowDom);
  }
}

/** False when the stack's end takes no further block, or not this one. */
function appendToStack(stack: Block, orphan: Block): boolean {
  let end = stack.nextConnection;
  for (let next = end?.targetBlock(); next && !next.isShadow(); next = end?.targetBlock())
    end = next.nextConnection;
  if (!end || !orphan.previousConnection || !canJoin(end, orphan.previousConnection)) return false;
  end.connect(orphan.previousConnection);
  return true;
}

/**
 * Moves a block that lost its place clear of it, unless it has another one by then. Not while an undo or redo runs, which
 * puts the orphan where it belongs.
 */
export function bumpLater(orphan: Block, connection: Connection): void {
  if (!Events.recordUndo) return;
  Events.laterInGroup(BUMP_DELAY, () => {
    if (!orphan.workspace || orphan.getParent()) return;
    (orphan.outputConnection ?? orphan.previousConnection)?.bumpAwayFrom_(connection);
  });
}
