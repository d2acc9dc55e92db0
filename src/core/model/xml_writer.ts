import { DUMMY_INPUT, INPUT_VALUE } from "../base/constants";
import { type Attributes, roundPlace } from "../base/utils";
import { XmlRecord } from "../base/xml_record";
import { createXmlElement } from "../base/xml_text";
import type { ZorbicBlockComment } from "../bubbles/zorbic_block_comment";
import type { Field } from "../fields/field";
import type { Block } from "./block";
import type { Input } from "./input";
import { behindMarkers } from "./insertion_markers";
import type { VariableModel } from "./variable_model";
import type { Workspace } from "./workspace";
import { WorkspaceComment } from "./workspace_comment";

export function workspaceToDom(workspace: Workspace, noId?: boolean): Element {
  const xml = createXmlElement("xml");
  xml.append(variablesToDom(workspace.getAllVariables()));
  for (const comment of workspace.getTopComments(true)) {
    if (comment instanceof WorkspaceComment) xml.append(comment.toXmlWithXY(noId));
  }
  for (const topBlock of workspace.getTopBlocks(true)) {
    const block = behindMarkers(topBlock);
    // A default value that lost its place is no work of anybody, and the reader refuses the whole project for it.
    if (block && !block.isShadow()) xml.append(blockToDomWithXY(block, noId));
  }
  return xml;
}

export function variablesToDom(variables: readonly VariableModel[]): Element {
  const list = createXmlElement("variables");
  for (const variable of variables) {
    const { type, isLocal, isCloud } = variable;
    const attributes = { type, id: variable.getId(), islocal: isLocal, iscloud: isCloud };
    list.append(createXmlElement("variable", attributes, variable.name));
  }
  return list;
}

export function blockToDomWithXY(block: Block, noId?: boolean): Element {
  return recordBlockWithXY(new XmlRecord(), block, noId).element;
}

export function recordBlockWithXY(record: XmlRecord, block: Block, noId?: boolean): XmlRecord {
  const width = mirrorWidth(block);
  const { x, y } = block.getRelativeToSurfaceXY();
  const place = { x: roundPlace(width === null ? x : width - x), y: roundPlace(y) };
  return recordBlock(record, block, noId, place);
}

/** Right to left, places are written as distances from the right edge. Null left to right: measuring costs layout. */
function mirrorWidth(block: Block): number | null {
  return block.workspace?.RTL ? block.workspace.getWidth() : null;
}

export function blockToDom(block: Block, noId?: boolean): Element {
  return recordBlock(new XmlRecord(), block, noId).element;
}

export function allFieldsToDom_(block: Block, element: Element): void {
  recordFields(new XmlRecord(), block).appendTo(element);
}

export function fieldToDom_(field: Field): Element | null {
  return isSaved(field) ? recordField(new XmlRecord(), field).element : null;
}

export function fieldToDomVariable_(field: Field): Element {
  return recordVariableField(new XmlRecord(), field).element;
}

export function zorbicCommentToDom_(block: Block, element: Element): void {
  recordComment(new XmlRecord(), block).appendTo(element);
}

/** A block with those that follow it. */
function recordBlock(record: XmlRecord, first: Block, noId?: boolean, place?: Attributes): XmlRecord {
  const stack: Block[] = [];
  // One after the other: inside each other, the blocks of a long stack would overflow the call stack.
  for (let block: Block | null = first; block; block = behindMarkers(block.getNextBlock())) {
    if (stack.length) record.open("next");
    openBlock(record, block, noId, block === first ? place : undefined);
    stack.push(block);
  }
  for (let last = stack.pop(); last; last = stack.pop()) {
    record.close();
    const above = stack[stack.length - 1];
    if (!above) break;
    const shadow = above.nextConnection?.getShadowDom();
    if (shadow && !last.isShadow()) record.append(cloneShadow_(shadow));
    record.close();
  }
  return record;
}

function openBlock(record: XmlRecord, block: Block, noId?: boolean, place: Attributes = {}): void {
  const { type, id } = block;
  record.open(block.isShadow() ? "shadow" : "block", noId ? { type } : { type, id });
  record.set(flagsOf(block)).set(place);
  const mutation = block.mutationToDom?.();
  if (mutation && (mutation.hasChildNodes() || mutation.hasAttributes())) {
    // A host page's block may go on with the one that it gives away.
    record.append(mutation.cloneNode(true) as Element);
  }
  recordFields(record, block);
  recordComment(record, block);
  if (block.data) record.open("data").append(block.data).close();
  for (const input of block.inputList) recordInput(record, input, noId);
}

function recordFields(record: XmlRecord, block: Block): XmlRecord {
  for (const input of block.inputList) {
    for (const field of input.fieldRow) if (isSaved(field)) recordField(record, field);
  }
  return record;
}

function isSaved(field: Field): boolean {
  return !!field.name && field.SERIALIZABLE;
}

function recordField(record: XmlRecord, field: Field): XmlRecord {
  if (field.referencesVariables()) return recordVariableField(record, field);
  const value = String(field.getValue() ?? "");
  return record
    .open("field", { name: field.name ?? "" })
    .append(value)
    .close();
}

function recordVariableField(record: XmlRecord, field: Field): XmlRecord {
  // A block that was made directly is written for its create event before its fields have their variables.
  if (!field.getVariable?.()) field.initModel();
  // From the field, not from the workspace: the variable may be deleted already while the block still shows it.
  const variable = field.getVariable?.();
  if (!variable) throw new Error("Tried to serialize a variable field with no variable.");
  const attributes = { name: field.name ?? "", id: variable.getId(), variabletype: variable.type };
  return record.open("field", attributes).append(variable.name).close();
}

function recordComment(record: XmlRecord, block: Block): XmlRecord {
  const text = block.getCommentText();
  // Undo may bring back the text of a note that has none.
  if (!text && !(record.isForUndo && block.comment)) return record;
  const comment = block.comment as ZorbicBlockComment | string;
  const attributes = typeof comment === "object" ? attributesOfComment(comment, mirrorWidth(block)) : {};
  return record.open("comment", attributes).append(text).close();
}

function attributesOfComment(comment: ZorbicBlockComment, workspaceWidth: number | null): Attributes {
  const { height, width } = comment.getHeightWidth();
  const { x, y } = comment.getXY();
  return {
    id: comment.id,
    pinned: comment.isPinned(),
    h: height,
    w: width,
    x: roundPlace(workspaceWidth === null ? x : workspaceWidth - x - width),
    y,
    minimized: comment.isMinimized(),
  };
}

/** Written only when the input holds a block. */
function recordInput(record: XmlRecord, input: Input, noId?: boolean): void {
  const child = behindMarkers(input.connection?.targetBlock());
  if (input.type === DUMMY_INPUT || !input.connection || !child) return;
  record.open(input.type === INPUT_VALUE ? "value" : "statement", { name: input.name });
  const shadow = input.connection.getShadowDom();
  if (shadow && !child.isShadow()) {
    const copy = cloneShadow_(shadow);
    if (noId) copy.removeAttribute("id");
    record.append(copy);
  }
  recordBlock(record, child, noId);
  record.close();
}

/** The block's own flags: in a read-only editor every block is locked, but its program is not. */
function flagsOf(block: Block): Attributes {
  const flags: Attributes = {};
  if (block.inputsInline !== block.inputsInlineDefault) flags.inline = Boolean(block.inputsInline);
  if (block.isCollapsed()) flags.collapsed = true;
  if (block.disabled) flags.disabled = true;
  if (!block.deletable_ && !block.isShadow()) flags.deletable = false;
  if (!block.movable_ && !block.isShadow()) flags.movable = false;
  if (!block.editable_) flags.editable = false;
  return flags;
}

/**
 * A copy without the white space between its elements. It is made anew rather than cloned, since a description read
 * from a page's markup would bring its namespace along.
 */
export function cloneShadow_(shadow: Element): Element {
  const copy = createXmlElement(shadow.localName);
  for (const { name, value } of shadow.attributes) {
    if (!name.startsWith("xmlns")) copy.setAttribute(name, value);
  }
  for (const child of shadow.childNodes) {
    if (child instanceof Element) copy.append(cloneShadow_(child));
    else if (child instanceof Text && (child.data.trim() || shadow.childNodes.length === 1))
      copy.append(child.data);
  }
  return copy;
}
