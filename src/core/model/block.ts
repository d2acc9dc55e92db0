import { assert } from "../base/assert";
import { darken } from "../base/colour_math";
import { Colours } from "../base/colours";
import {
  DUMMY_INPUT,
  INPUT_VALUE,
  NEXT_STATEMENT,
  OUTPUT_VALUE,
  PREVIOUS_STATEMENT,
} from "../base/constants";
import { Coordinate } from "../base/coordinate";
import { genUid, replaceMessageReferences } from "../base/utils";
import type { ZorbicBlockComment } from "../bubbles/zorbic_block_comment";
import type { Field, FieldValue } from "../fields/field";
import type { MenuOption } from "../widgets/context_menu";
import type { TooltipValue } from "../widgets/tooltip";
import { blockColour, type Colour } from "./block_colour";
import { type ArgumentJson, type BlockJson, interpolate, jsonInit } from "./block_json";
import { areInputsInline, moveRow, moveRowBefore, removeRow } from "./block_rows";
import { blockToText } from "./block_text";
import * as tree from "./block_tree";
import { definitionOf } from "./blocks";
import { Connection, type TypeCheck } from "./connection";
import * as Events from "./events";
import { Input } from "./input";
import type { VariableModel } from "./variable_model";
import type { ChangeListener, Workspace } from "./workspace";

/** One block of a program: its rows, its connections, and its place in a tree of blocks. */
export class Block {
  /** The row that stands for all others while a block is collapsed. */
  static readonly COLLAPSED_INPUT_NAME = "_TEMP_COLLAPSED_INPUT";

  readonly id: string;
  /** Null once the block is disposed. */
  workspace: Workspace | null;
  /** Names the block's definition; empty for a block without one. */
  type = "";

  // Never both an output and a previous connection.
  outputConnection: Connection | null = null;
  nextConnection: Connection | null = null;
  previousConnection: Connection | null = null;
  inputList: Input[] = [];
  /** Unset: the rows decide. */
  inputsInline: boolean | undefined = true;
  /** The definition's own choice: project files record only a different one. */
  inputsInlineDefault: boolean | undefined;
  disabled = false;
  tooltip: TooltipValue = "";
  /** The block's own tooltip, while it may show that of the block around it. */
  tooltipWhenNotConnected_?: TooltipValue;
  helpUrl?: string | (() => string) | null;
  contextMenu = true;
  /** On a drawn block an object with a bubble. */
  comment: string | ZorbicBlockComment | null = null;
  /** Free text that project files keep. */
  data: string | null = null;

  parentBlock_: Block | null = null;
  childBlocks_: Block[] = [];
  deletable_ = true;
  movable_ = true;
  editable_ = true;
  isShadow_ = false;
  collapsed_ = false;
  checkboxInFlyout_ = false;
  isInsertionMarker_ = false;
  /** Belongs to an add-on and shows its icon first, on a taller block. */
  isZorbicExtension = false;
  outputShape_: number | null = null;
  category_: string | null = null;
  colour_ = "#FF0000";
  colourSecondary_ = "#FF0000";
  colourTertiary_ = "#FF0000";
  colourQuaternary_ = "#FF0000";
  shadowColour_: string | null = null;
  /** Replaced, never changed: events keep the old one. */
  xy_ = new Coordinate(0, 0);

  readonly isInFlyout: boolean;
  readonly isInMutator: boolean;
  readonly RTL: boolean;
  /** Drawn at least once. */
  rendered = false;
  onchangeWrapper_: ChangeListener | null = null;

  // What a definition may bring.
  onchange?: ChangeListener | null;
  init?(): void;
  mutationToDom?(generateShadows?: boolean): Element | null;
  domToMutation?(mutation: Element): void;
  decompose?(workspace: Workspace): Block;
  compose?(rootBlock: Block): void;
  saveConnections?(rootBlock: Block): void;
  customContextMenu?(options: MenuOption[]): void;
  getProcCode?(): string;
  getDeveloperVars?(): string[];

  constructor(workspace: Workspace, type?: string | null, id?: string | null) {
    const definition = type ? definitionOf(type) : null;
    this.workspace = workspace;
    // The palette's blocks count too: one of them may move over with its id.
    this.id = id && !workspace.getBlockById(id) ? id : genUid();
    this.isInFlyout = workspace.isFlyout;
    this.isInMutator = workspace.isMutator;
    this.RTL = workspace.RTL;
    this.prepare_();
    if (type) this.type = type;
    Object.assign(this, definition);
    // Before `init`, whose events look the block up by its id.
    workspace.addTopBlock(this);
    workspace.blockDB_.set(this.id, this);
    try {
      this.init?.();
      this.inputsInlineDefault = this.inputsInline;
      if (Events.isEnabled()) Events.inGroup(() => Events.fire(new Events.BlockCreate(this)));
      if (this.onchange) this.setOnChange(this.onchange);
    } catch (failure) {
      // Nobody gets to hold a half-built block, so nobody could remove it.
      Events.withoutEvents(() => this.dispose());
      throw failure;
    }
  }

  /** Runs before the block's definition builds it; a subclass sets up here what that needs. */
  prepare_(): void {}

  /**
   * Takes the block apart with everything attached to it.
   * @param healStack Leave the blocks below it, joined to the block above.
   */
  dispose(healStack = false, _animate = false): void {
    const { workspace } = this;
    if (!workspace) return;
    this.unplug(healStack);
    // One event stands for the whole tree.
    if (Events.isEnabled()) Events.fire(new Events.BlockDelete(this));
    Events.withoutEvents(() => {
      workspace.removeTopBlock(this);
      // One after the other: inside each other, the blocks of a long stack would overflow the call stack.
      const blocks = this.getDescendants(false);
      // All of them first: a block that is taken off its parent leaves a shadow there while that has a workspace.
      for (const block of blocks) block.leaveWorkspace_();
      for (const block of blocks) block.takeApart_();
    });
  }

  /** The first half of the end: nobody finds the block any more. */
  leaveWorkspace_(): void {
    if (this.onchangeWrapper_) this.workspace?.removeChangeListener(this.onchangeWrapper_);
    this.workspace?.blockDB_.delete(this.id);
    this.workspace = null;
  }

  /** The second half. By now all blocks of the tree have left. */
  takeApart_(): void {
    for (const connection of this.getConnections_(true)) {
      if (connection.isConnected()) connection.disconnect();
    }
    for (const input of this.inputList) input.dispose();
    this.inputList = [];
    for (const connection of this.getConnections_(true)) connection.dispose();
  }

  /** Prepares the fields that refer to the workspace; may be called again. */
  initModel(): void {
    for (const field of this.getFields_()) field.initModel();
  }

  /** Draws the parts of a drawn block. */
  initSvg(): void {}

  /** Called on the top block of a tree that was read, once all of it is there. */
  finishTree_(): void {
    for (const block of this.getDescendants(false).reverse()) block.initModel();
  }

  /** Takes the block off its parent; the blocks below it come along unless the stack is healed. */
  unplug(healStack = false): void {
    if (this.outputConnection) {
      if (this.outputConnection.isConnected()) this.outputConnection.disconnect();
      return;
    }
    const above = this.previousConnection?.targetConnection;
    if (above) this.previousConnection?.disconnect();
    const below = tree.getFollowingBlock(this)?.previousConnection;
    if (!healStack || !below) return;
    below.disconnect();
    if (above?.checkType_(below)) above.connect(below);
  }

  /** Only connections call this, once they are joined or separated. */
  setParent(newParent: Block | null): void {
    if (newParent === this.parentBlock_) return;
    if (this.parentBlock_) {
      if (this.previousConnection?.isConnected()) throw new Error("Still connected to previous block.");
      if (this.outputConnection?.isConnected()) throw new Error("Still connected to parent block.");
      const siblings = this.parentBlock_.childBlocks_;
      siblings.splice(siblings.indexOf(this), 1);
    } else {
      this.workspace?.removeTopBlock(this);
    }
    this.parentBlock_ = newParent;
    if (newParent) newParent.childBlocks_.push(this);
    else this.workspace?.addTopBlock(this);
  }

  getParent(): Block | null {
    return this.parentBlock_;
  }

  getRootBlock(): Block {
    let root: Block = this;
    while (root.parentBlock_) root = root.parentBlock_;
    return root;
  }

  /** The block that holds this one, or the stack it stands in, in one of its inputs. */
  getSurroundParent(): Block | null {
    return tree.getSurroundParent(this);
  }

  getNextBlock(): Block | null {
    return this.nextConnection?.targetBlock() ?? null;
  }

  getPreviousBlock(): Block | null {
    return this.previousConnection?.targetBlock() ?? null;
  }

  /** Ordered: by rows, the next block last. Else the block's own list, which callers must not change. */
  getChildren(ordered: boolean): Block[] {
    if (!ordered) return this.childBlocks_;
    const connections = [...this.inputList.map((input) => input.connection), this.nextConnection];
    return connections.flatMap((connection) => connection?.targetBlock() ?? []);
  }

  /** The block itself and all blocks under it, each before the blocks under it. */
  getDescendants(ordered: boolean, ignoreShadows = false): Block[] {
    return tree.getDescendants(this, ordered, ignoreShadows);
  }

  /** The free connection at the end of the stack; null where the stack takes no further block. */
  lastConnectionInStack(): Connection | null {
    return tree.lastConnectionInStack(this);
  }

  getFirstStatementConnection(): Connection | null {
    return this.inputList.find((input) => input.connection?.type === NEXT_STATEMENT)?.connection ?? null;
  }

  getInputWithBlock(block: Block): Input | null {
    return this.inputList.find((input) => input.connection?.targetBlock() === block) ?? null;
  }

  getInputWithConnection(connection: Connection): Input | null {
    return this.inputList.find((input) => input.connection === connection) ?? null;
  }

  /** A drawn block leaves out those that can't be seen, unless it is asked for all. */
  getConnections_(_all: boolean): Connection[] {
    const inputConnections = this.inputList.map((input) => input.connection);
    return [this.outputConnection, this.previousConnection, this.nextConnection, ...inputConnections].filter(
      (connection) => connection !== null,
    );
  }

  /** This block's counterpart of a connection of a block of the same shape. */
  getMatchingConnection(otherBlock: Block, connection: Connection): Connection | null {
    return tree.getMatchingConnection(this, otherBlock, connection);
  }

  allInputsFilled(shadowBlocksAreFilled = true): boolean {
    return tree.allInputsFilled(this, shadowBlocksAreFilled);
  }

  /** Only a drawn block can be too close to others. */
  bumpNeighbours_(): void {
    console.warn(
      "Not expected to reach this bumpNeighbours_ function. The BlockSvg function for bumpNeighbours_ was expected to be called instead.",
    );
  }

  isDeletable(): boolean {
    return this.deletable_ && !this.isShadow_ && !this.workspace?.options.readOnly;
  }

  setDeletable(deletable: boolean): void {
    this.deletable_ = deletable;
  }

  isMovable(): boolean {
    return this.movable_ && !this.isShadow_ && !this.workspace?.options.readOnly;
  }

  setMovable(movable: boolean): void {
    this.movable_ = movable;
  }

  isShadow(): boolean {
    return this.isShadow_;
  }

  setShadow(shadow: boolean): void {
    this.isShadow_ = shadow;
  }

  isInsertionMarker(): boolean {
    return this.isInsertionMarker_;
  }

  /** Turns the block into the preview of a drop. There is no way back. */
  setInsertionMarker(insertionMarker: boolean): void {
    if (this.isInsertionMarker_ === insertionMarker) return;
    this.isInsertionMarker_ = insertionMarker;
    if (insertionMarker) this.setColour(Colours.insertionMarker);
  }

  isEditable(): boolean {
    return this.editable_ && !this.workspace?.options.readOnly;
  }

  setEditable(editable: boolean): void {
    this.editable_ = editable;
    for (const field of this.getFields_()) field.updateEditable();
  }

  setDisabled(disabled: boolean): void {
    if (this.disabled === disabled) return;
    fireChange(this, "disabled", this.disabled, disabled);
    this.disabled = disabled;
  }

  /** Whether a block around this one is disabled. */
  getInheritedDisabled(): boolean {
    for (let block = this.getSurroundParent(); block; block = block.getSurroundParent()) {
      if (block.disabled) return true;
    }
    return false;
  }

  isCollapsed(): boolean {
    return this.collapsed_;
  }

  setCollapsed(collapsed: boolean): void {
    if (this.collapsed_ === collapsed) return;
    fireChange(this, "collapsed", this.collapsed_, collapsed);
    this.collapsed_ = collapsed;
  }

  /** In workspace units. */
  getRelativeToSurfaceXY(): Coordinate {
    return this.xy_;
  }

  moveBy(dx: number, dy: number): void {
    assert(!this.parentBlock_, "Block has parent.");
    const event = new Events.BlockMove(this);
    this.xy_ = Coordinate.sum(this.xy_, new Coordinate(dx, dy));
    event.recordNew();
    Events.fire(event);
  }

  /** The block's text for people; `emptyToken` stands for an empty input. */
  toString(maxLength?: number, emptyToken = "?"): string {
    return blockToText(this, maxLength, emptyToken);
  }

  toDevString(): string {
    const name = this.type ? `"${this.type}" block` : "Block";
    return this.id ? `${name} (id="${this.id}")` : name;
  }

  getCommentText(): string {
    return (this.comment as string | null) ?? "";
  }

  /** What follows the text is for the bubble of a drawn block. */
  setCommentText(
    text: string | null,
    _id?: string | null,
    _x?: number,
    _y?: number,
    _minimized?: boolean,
  ): void {
    if (this.comment === text) return;
    fireChange(this, "comment", this.comment as string | null, text ?? "");
    this.comment = text;
  }

  setWarningText(_text: string | null, _id?: string): void {}

  setMutator(_mutator: unknown): void {}

  closeMutator_(): void {}

  setOnChange(onchange: ChangeListener | null): void {
    if (onchange !== null && typeof onchange !== "function") throw new Error("onchange must be a function.");
    if (this.onchangeWrapper_) this.workspace?.removeChangeListener(this.onchangeWrapper_);
    this.onchange = onchange;
    this.onchangeWrapper_ = onchange && ((event) => onchange.call(this, event));
    if (this.onchangeWrapper_) this.workspace?.addChangeListener(this.onchangeWrapper_);
  }

  setHelpUrl(url: string | (() => string) | null): void {
    this.helpUrl = url;
  }

  setTooltip(tooltip: TooltipValue): void {
    this.tooltip = tooltip;
  }

  getColour(): string {
    return this.colour_;
  }

  getColourSecondary(): string {
    return this.colourSecondary_;
  }

  getColourTertiary(): string {
    return this.colourTertiary_;
  }

  getColourQuaternary(): string {
    return this.colourQuaternary_;
  }

  getShadowColour(): string | null {
    return this.shadowColour_;
  }

  setShadowColour(colour: Colour): void {
    this.shadowColour_ = this.makeColour_(colour);
    this.colourChanged_();
  }

  clearShadowColour(): void {
    this.shadowColour_ = null;
    this.colourChanged_();
  }

  /** Only a drawn block shows its colours. */
  colourChanged_(): void {}

  makeColour_(colour: Colour): string {
    return blockColour(colour);
  }

  /** Colours that aren't given are made from the primary one. */
  setColour(
    colour: Colour,
    colourSecondary?: Colour | null,
    colourTertiary?: Colour | null,
    colourQuaternary?: Colour | null,
  ): void {
    this.colour_ = this.makeColour_(colour);
    this.colourSecondary_ = this.makeColour_(colourSecondary ?? darken(this.colour_, 0.1));
    this.colourTertiary_ = this.makeColour_(colourTertiary ?? darken(this.colour_, 0.2));
    this.colourQuaternary_ = this.makeColour_(colourQuaternary ?? this.colourTertiary_);
    this.colourChanged_();
  }

  /** The colours may be written as references to messages. */
  setColourFromRawValues_(...colours: Parameters<Block["setColour"]>): void {
    this.setColour(...(colours.map(replaceMessageReferences) as typeof colours));
  }

  setColourFromJson_(json: BlockJson): void {
    const { colour, colourSecondary, colourTertiary, colourQuaternary } = json;
    this.setColourFromRawValues_(colour as Colour, colourSecondary, colourTertiary, colourQuaternary);
  }

  setOutputShape(outputShape: number | null): void {
    this.outputShape_ = outputShape;
  }

  getOutputShape(): number | null {
    return this.outputShape_;
  }

  setCategory(category: string | null): void {
    this.category_ = category;
  }

  getCategory(): string | null {
    return this.category_;
  }

  setCheckboxInFlyout(hasCheckbox: boolean): void {
    this.checkboxInFlyout_ = hasCheckbox;
  }

  hasCheckboxInFlyout(): boolean {
    return this.checkboxInFlyout_;
  }

  /** Builds the block's shape from its description. */
  jsonInit(json: BlockJson): void {
    jsonInit(this, json);
  }

  /** Turns a message with its arguments into rows. */
  interpolate_(message: string, args: ArgumentJson[], lastDummyAlign?: string): void {
    interpolate(this, message, args, lastDummyAlign);
  }

  /** Gives the block further members; unless the check is off, none that it has already. */
  mixin(members: object, disableCheck?: boolean): void {
    if (disableCheck !== undefined && typeof disableCheck !== "boolean") {
      throw new Error("opt_disableCheck must be a boolean if provided");
    }
    const taken = Object.keys(members).filter((name) => Reflect.get(this, name) !== undefined);
    if (!disableCheck && taken.length) {
      throw new Error(`Mixin will overwrite block members: ${JSON.stringify(taken)}`);
    }
    Object.assign(this, members);
  }

  setPreviousStatement(hasPrevious: boolean, check?: TypeCheck): void {
    assert(
      !hasPrevious || !this.outputConnection,
      "Remove output connection prior to adding previous connection.",
    );
    this.previousConnection = ownConnection(
      this,
      PREVIOUS_STATEMENT,
      this.previousConnection,
      hasPrevious,
      check,
    );
  }

  setNextStatement(hasNext: boolean, check?: TypeCheck): void {
    this.nextConnection = ownConnection(this, NEXT_STATEMENT, this.nextConnection, hasNext, check);
  }

  setOutput(hasOutput: boolean, check?: TypeCheck): void {
    assert(
      !hasOutput || !this.previousConnection,
      "Remove previous connection prior to adding output connection.",
    );
    this.outputConnection = ownConnection(this, OUTPUT_VALUE, this.outputConnection, hasOutput, check);
  }

  makeConnection_(type: number): Connection {
    return new Connection(this, type);
  }

  makeInput_(type: number, name: string, connection: Connection | null): Input {
    return new Input(type, name, this, connection);
  }

  appendValueInput(name: string): Input {
    return this.appendInput_(INPUT_VALUE, name);
  }

  appendStatementInput(name: string): Input {
    return this.appendInput_(NEXT_STATEMENT, name);
  }

  appendDummyInput(name = ""): Input {
    return this.appendInput_(DUMMY_INPUT, name);
  }

  appendInput_(type: number, name: string): Input {
    const input = this.makeInput_(type, name, type === DUMMY_INPUT ? null : this.makeConnection_(type));
    this.inputList.push(input);
    return input;
  }

  /** Without a reference row the row moves to the end. */
  moveInputBefore(name: string, refName: string | null): void {
    moveRowBefore(this, name, refName);
  }

  moveNumberedInputBefore(inputIndex: number, refIndex: number): void {
    moveRow(this, inputIndex, refIndex);
  }

  /** @param quiet Accept that there is no such row. */
  removeInput(name: string, quiet = false): void {
    removeRow(this, name, quiet);
  }

  getInput(name: string): Input | null {
    return this.inputList.find((input) => input.name === name) ?? null;
  }

  getInputTargetBlock(name: string): Block | null {
    return this.getInput(name)?.connection?.targetBlock() ?? null;
  }

  setInputsInline(inputsInline: boolean): void {
    if (this.inputsInline === inputsInline) return;
    fireChange(this, "inline", this.inputsInline, inputsInline);
    this.inputsInline = inputsInline;
  }

  getInputsInline(): boolean {
    return this.inputsInline ?? areInputsInline(this.inputList);
  }

  getFields_(): Field[] {
    const fields: Field[] = [];
    for (const input of this.inputList) fields.push(...input.fieldRow);
    return fields;
  }

  getField(name: string): Field | null {
    return this.getFields_().find((field) => field.name === name) ?? null;
  }

  getFieldValue(name: string): string | null {
    return this.getField(name)?.getValue() ?? null;
  }

  /** The value comes first. */
  setFieldValue(newValue: FieldValue, name: string): void {
    const field = this.getField(name);
    assert(field, 'Field "%s" not found.', name);
    field.setValue(newValue);
  }

  /** The ids of the variables that the block's fields name. */
  getVars(): string[] {
    return this.getVariableFields().flatMap((field) => field.getValue() ?? []);
  }

  /** Without those that only the palette knows so far. */
  getVarModels(): VariableModel[] {
    return this.getVars().flatMap((id) => this.workspace?.getVariableById(id) ?? []);
  }

  /** Shows a variable's new name. */
  updateVarName(variable: VariableModel): void {
    for (const field of this.getVariableFields()) {
      if (field.getValue() === variable.getId()) field.setText(variable.name);
    }
  }

  renameVarById(oldId: string, newId: string): void {
    for (const field of this.getVariableFields()) {
      if (field.getValue() === oldId) field.setValue(newId);
    }
  }

  private getVariableFields(): Field[] {
    return this.getFields_().filter((field) => field.referencesVariables());
  }
}

function fireChange(block: Block, element: string, oldValue: FieldValue, newValue: FieldValue): void {
  Events.fire(new Events.BlockChange(block, element, null, oldValue, newValue));
}

const CONNECTION_NAMES: Readonly<Record<number, string>> = {
  [OUTPUT_VALUE]: "output value",
  [NEXT_STATEMENT]: "next statement",
  [PREVIOUS_STATEMENT]: "previous statement",
};

/** Gives a block one of its own connections or takes it away; returns the connection that it has then. */
function ownConnection(
  block: Block,
  type: number,
  current: Connection | null,
  wanted: boolean,
  check?: TypeCheck,
): Connection | null {
  if (wanted) return (current ?? block.makeConnection_(type)).setCheck(check);
  assert(!current?.isConnected(), "Must disconnect %s before removing connection.", CONNECTION_NAMES[type]);
  current?.dispose();
  return null;
}
