import { Coordinate } from "../base/coordinate";
import { makers } from "../base/makers";
import type { Box } from "../base/rect";
import { Tessary } from "../base/tessary";
import { genUid, roundPlace, toRadians } from "../base/utils";
import type { ZorbicBlockComment } from "../bubbles/zorbic_block_comment";
import type { Flyout } from "../palette/flyout_base";
import type { Options } from "../view/options";
import { Block } from "./block";
import type { ConnectionDB } from "./connection_db";
import * as Events from "./events";
import { VariableMap } from "./variable_map";
import type { VariableModel } from "./variable_model";
import { WorkspaceComment } from "./workspace_comment";
import { getWorkspaceById, workspaces } from "./workspace_db";

export type ChangeListener = (event: Events.Abstract) => void;

/** A free-standing comment, or the comment of a drawn block. */
export type TopComment = WorkspaceComment | ZorbicBlockComment;

/** A canvas of blocks and comments without any drawing: holds them, finds them, records and replays their changes. */
export class Workspace {
  /** Degrees by which the line that sorts blocks from top to bottom is tilted. */
  static readonly SCAN_ANGLE = 3;
  /** So much lower counts what lies one unit farther from where reading starts. */
  static readonly TILT = Math.sin(toRadians(Workspace.SCAN_ANGLE));
  /** Every workspace that is not disposed. */
  static readonly WorkspaceDB_ = workspaces;

  readonly id = genUid();
  options: Partial<Options>;
  RTL: boolean;
  horizontalLayout: boolean;
  toolboxPosition: number | undefined;
  /** Most events that can be undone; 0 switches undo off. */
  MAX_UNDO = 1024;
  rendered = false;
  isFlyout = false;
  isMutator = false;
  /** True only while `clear` runs. */
  isClearing = false;

  topBlocks_: Block[] = [];
  topComments_: TopComment[] = [];
  commentDB_ = new Map<string, TopComment>();
  /** Kept by the blocks themselves: all of them, nested ones too. */
  blockDB_ = new Map<string, Block>();
  listeners_: ChangeListener[] = [];
  undoStack_: Events.Abstract[] = [];
  redoStack_: Events.Abstract[] = [];
  /** The last step that grew out of the undo limit: what still comes of it is not recorded either. */
  private forgottenGroup = "";
  /** What could be redone until a new action began. */
  private endedRedo: { group: string; steps: Events.Abstract[] } | null = null;
  variableMap_: VariableMap;
  /** Variables that palette blocks name and the workspace doesn't have yet. */
  potentialVariableMap_: VariableMap | null = null;
  /** The workspace that a palette's workspace feeds. */
  targetWorkspace: Workspace | null = null;
  /** By connection type; only a drawn workspace has them. */
  connectionDBList?: ConnectionDB[];

  constructor(options: Partial<Options> = {}) {
    this.options = options;
    this.RTL = !!options.RTL;
    this.horizontalLayout = !!options.horizontalLayout;
    this.toolboxPosition = options.toolboxPosition;
    this.prepare_();
    Workspace.WorkspaceDB_.set(this.id, this);
    this.variableMap_ = new VariableMap(this);
  }

  /** Runs before anything else can call the workspace; a subclass sets up its own here. */
  prepare_(): void {}

  static getById(id: string): Workspace | null {
    return getWorkspaceById(id);
  }

  dispose(): void {
    this.listeners_ = [];
    this.clear();
    // A drop outside the editor asks for its undo a moment later.
    this.undoStack_ = [];
    this.redoStack_ = [];
    Workspace.WorkspaceDB_.delete(this.id);
  }

  clear(): void {
    this.isClearing = true;
    try {
      Events.inGroup(() => {
        while (this.topBlocks_.length) this.topBlocks_[0].dispose(false);
        while (this.topComments_.length) this.topComments_[this.topComments_.length - 1].dispose();
      });
      this.variableMap_.clear();
      // The fields that own them are gone. A workspace that nobody looks at has no popups.
      makers.closePopups?.();
      this.potentialVariableMap_?.clear();
    } finally {
      this.isClearing = false;
    }
  }

  addTopBlock(block: Block): void {
    this.topBlocks_.push(block);
  }

  removeTopBlock(block: Block): void {
    if (!remove(this.topBlocks_, block)) {
      throw new Error("Block not present in workspace's list of top-most blocks.");
    }
  }

  getTopBlocks(ordered = false): Block[] {
    if (!ordered) return [...this.topBlocks_];
    return this.fromTopToBottom(this.topBlocks_, (block) => block.getRelativeToSurfaceXY());
  }

  addTopComment(comment: TopComment): void {
    this.topComments_.push(comment);
    if (this.commentDB_.has(comment.id)) {
      console.warn(`Overriding an existing comment on this workspace, with id "${comment.id}"`);
    }
    this.commentDB_.set(comment.id, comment);
  }

  removeTopComment(comment: TopComment): void {
    if (!remove(this.topComments_, comment)) {
      throw new Error("Comment not present in workspace's list of top-most comments.");
    }
    this.commentDB_.delete(comment.id);
  }

  getTopComments(ordered = false): TopComment[] {
    if (!ordered) return [...this.topComments_];
    return this.fromTopToBottom(this.topComments_, (comment) =>
      "getRelativeToSurfaceXY" in comment ? comment.getRelativeToSurfaceXY() : comment.getXY(),
    );
  }

  private fromTopToBottom<T>(items: readonly T[], place: (item: T) => Coordinate): T[] {
    // Once for all: whoever measures the width takes in every block.
    const rightEdge = this.mirrored(0);
    return items
      .map((item) => {
        const { x, y } = place(item);
        return { item, rank: Workspace.rankOf(new Coordinate(this.RTL ? rightEdge - x : x, y)) };
      })
      .sort((a, b) => a.rank - b.rank)
      .map(({ item }) => item);
  }

  /** Sorts from top to bottom. By whole numbers, as projects hold places: opened again, they would run in another order. */
  static rankOf({ x, y }: Coordinate): number {
    return roundPlace(y) + Workspace.TILT * roundPlace(x);
  }

  /** Every block: ordered, each stack from its top down; else level by level. */
  getAllBlocks(ordered = false): Block[] {
    if (ordered) return this.getTopBlocks(true).flatMap((block) => block.getDescendants(true));
    const blocks = this.getTopBlocks();
    // The list grows while it is walked.
    for (const block of blocks) blocks.push(...block.getChildren(false));
    return blocks;
  }

  /** Also finds the blocks of the workspace's palette. */
  getBlockById(id: string): Block | null {
    return this.blockDB_.get(id) ?? this.getFlyout()?.getWorkspace()?.blockDB_.get(id) ?? null;
  }

  getCommentById(id: string): TopComment | null {
    return this.commentDB_.get(id) ?? null;
  }

  getFlyout(): Flyout | null {
    return null;
  }

  /** The width by which positions are mirrored in a right-to-left workspace. */
  getWidth(): number {
    return 0;
  }

  /** Turns a place that counts from the left into one that counts from where reading starts, and back. */
  mirrored(x: number): number {
    return this.RTL ? this.getWidth() - x : x;
  }

  newBlock(type?: string | null, id?: string | null): Block {
    return new Block(this, type, id);
  }

  allInputsFilled(shadowBlocksAreFilled?: boolean): boolean {
    return this.topBlocks_.every((block) => block.allInputsFilled(shadowBlocksAreFilled));
  }

  /** Reads a free-standing comment of a project; right to left, its place counts from the given width. */
  readComment_(element: Element, _width: number): void {
    WorkspaceComment.fromXml(element, this);
  }

  // What only a drawn workspace has: a palette that shows its variables, a size, a view, drags.

  refreshToolboxSelection_(): void {}

  setToolboxRefreshEnabled(_enabled: boolean): void {}

  withOneToolboxRefresh<T>(action: () => T): T {
    return action();
  }

  withoutResizes<T>(action: () => T): T {
    return action();
  }

  getBlocksBoundingBox(): Box {
    return { x: 0, y: 0, width: 0, height: 0 };
  }

  placeInCorner_(_block: Block): void {}

  isDragging(): boolean {
    return false;
  }

  cancelCurrentGesture(): void {}

  renameVariableById(id: string, newName: string): void {
    this.variableMap_.renameVariableById(id, newName);
  }

  createVariable(
    name: string,
    type?: string | null,
    id?: string | null,
    isLocal?: boolean,
    isCloud?: boolean,
  ): VariableModel {
    return this.variableMap_.createVariable(name, type, id, isLocal, isCloud);
  }

  getVariableUsesById(id: string): Block[] {
    return this.variableMap_.getVariableUsesById(id);
  }

  /** Asks first when several blocks use the variable. */
  deleteVariableById(id: string): void {
    this.variableMap_.deleteVariableById(id);
  }

  deleteVariableInternal_(variable: VariableModel, uses: Block[]): void {
    this.variableMap_.deleteVariableInternal_(variable, uses);
  }

  variableIndexOf(_name: string): number {
    console.warn("Deprecated call to variableIndexOf: variables have ids, not indices.");
    return -1;
  }

  getVariable(name: string, type?: string | null): VariableModel | null {
    return this.variableMap_.getVariable(name, type);
  }

  getVariableById(id: string): VariableModel | null {
    return this.variableMap_.getVariableById(id);
  }

  getVariablesOfType(type?: string | null): VariableModel[] {
    return this.variableMap_.getVariablesOfType(type);
  }

  getVariableTypes(): string[] {
    return this.variableMap_.getVariableTypes();
  }

  getAllVariables(): VariableModel[] {
    return this.variableMap_.getAllVariables();
  }

  getVariableMap(): VariableMap {
    return this.variableMap_;
  }

  getPotentialVariableMap(): VariableMap | null {
    return this.potentialVariableMap_;
  }

  createPotentialVariableMap(): void {
    this.potentialVariableMap_ = new VariableMap(this);
  }

  /** Undoes the last step or, with `redo`, does the last undone one again. */
  undo(redo: boolean): void {
    try {
      deliverActions();
    } finally {
      // Also when a listener fails.
      this.replayLastStep(redo);
    }
  }

  /** Undoes a refused action, if it is the last one. It can't be redone; what could be before it, can be again. */
  takeBack(group: string): void {
    deliverActions();
    if (this.undoStack_[this.undoStack_.length - 1]?.group !== group) return;
    this.undo(false);
    this.redoStack_ = this.endedRedo?.group === group ? this.endedRedo.steps : [];
  }

  private replayLastStep(redo: boolean): void {
    const [from, to] = redo ? [this.redoStack_, this.undoStack_] : [this.undoStack_, this.redoStack_];
    const step = takeLastStep(from);
    if (!step.length) return;
    // All of them, also those that the filter leaves out of this run.
    to.push(...step);
    // The filter merges events in place; the ones on the stacks will be needed as they are.
    const events = Events.filter(step.map(copyEvent), redo);
    Events.withoutUndo(() => {
      Events.withoutEvents(() => Tessary.selected?.unselect());
      for (const event of events) {
        event.run(redo);
        // Opens the notes of blocks that came back: only open ones keep their place beside a block that changes next.
        Events.finishActions();
      }
      for (const event of events) event.finish(redo);
    });
  }

  clearUndo(): void {
    this.undoStack_ = [];
    this.redoStack_ = [];
    // Or what happened before this call would be recorded after it.
    Events.clearPendingUndo();
  }

  hasUndoStack(): boolean {
    return this.undoStack_.length > 0;
  }

  hasRedoStack(): boolean {
    return this.redoStack_.length > 0;
  }

  addChangeListener(listener: ChangeListener): ChangeListener {
    this.listeners_.push(listener);
    return listener;
  }

  removeChangeListener(listener: ChangeListener): void {
    remove(this.listeners_, listener);
  }

  private record(event: Events.Abstract): void {
    if (this.redoStack_.length) this.endedRedo = { group: event.group, steps: this.redoStack_ };
    this.redoStack_ = [];
    if (event.group && event.group === this.forgottenGroup) return;
    this.undoStack_.push(event);
    // Whole steps: the rest of one would be undone to a program that never was.
    if (this.undoStack_.length > this.MAX_UNDO) this.forgottenGroup = takeFirstStep(this.undoStack_)[0].group;
  }

  /** Records an event and hands it to every listener; only then does the first listener's failure go on. */
  fireChangeListener(event: Events.Abstract): void {
    if (event.recordUndo) this.record(event);
    const failures: unknown[] = [];
    for (const listener of [...this.listeners_]) {
      try {
        listener(event);
      } catch (failure) {
        failures.push(failure);
      }
    }
    if (failures.length) throw failures[0];
  }
}

/** The last step may be so new that it is not recorded yet. */
function deliverActions(): void {
  Events.finishActions();
  Events.fireNow_();
}

/** False when the item is not in the list. */
function remove<T>(items: T[], item: T): boolean {
  const index = items.indexOf(item);
  if (index === -1) return false;
  items.splice(index, 1);
  return true;
}

function copyEvent(event: Events.Abstract): Events.Abstract {
  return Object.assign(Object.create(Object.getPrototypeOf(event)), event);
}

/** Takes the oldest event off a stack, with those after it that belong to the same user action. */
function takeFirstStep(stack: Events.Abstract[]): Events.Abstract[] {
  const { group } = stack[0];
  const next = stack.findIndex((event, index) => index > 0 && (!group || event.group !== group));
  return stack.splice(0, next === -1 ? stack.length : next);
}

/** Takes the newest event off a stack, with those before it that belong to the same user action. */
function takeLastStep(stack: Events.Abstract[]): Events.Abstract[] {
  const group = stack[stack.length - 1]?.group;
  const step = stack.splice(-1);
  while (group && stack[stack.length - 1]?.group === group) step.push(...stack.splice(-1));
  return step;
}
