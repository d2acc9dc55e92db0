import { DUMMY_INPUT, INPUT_VALUE } from "../base/constants";
import { type Attributes, setAttributes } from "../base/utils";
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
  const width = mirrorWidth(block);
  const element = blockToDom(block, noId);
  const { x, y } = block.getRelativeToSurfaceXY();
  setAttributes(element, { x: wholeNumber(width === null ? x : width - x), y: wholeNumber(y) });
  return element;
}

/** Right to left, places are written as distances from the right edge. Null left to right: measuring costs layout. */
function mirrorWidth(block: Block): number | null {
  return block.workspace?.RTL ? block.workspace.getWidth() : null;
}

function wholeNumber(value: number): string {
  return String(Math.round(value));
}

export function blockToDom(block: Block, noId?: boolean): Element {
  const { type, id } = block;
  const element = createXmlElement(block.isShadow() ? "shadow" : "block", noId ? { type } : { type, id });
  appendMutation(block, element);
  allFieldsToDom_(block, element);
  zorbicCommentToDom_(block, element);
  if (block.data) element.append(createXmlElement("data", {}, block.data));
  for (const input of block.inputList) appendInput(input, element, noId);
  setAttributes(element, flagsOf(block));
  appendNext(block, element, noId);
  return element;
}

function appendMutation(block: Block, element: Element): void {
  const mutation = block.mutationToDom?.();
  if (mutation && (mutation.hasChildNodes() || mutation.hasAttributes())) element.append(mutation);
}

export function allFieldsToDom_(block: Block, element: Element): void {
  for (const input of block.inputList) {
    for (const field of input.fieldRow) {
      const fieldElement = fieldToDom_(field);
      if (fieldElement) element.append(fieldElement);
    }
  }
}

export function fieldToDom_(field: Field): Element | null {
  if (!field.name || !field.SERIALIZABLE) return null;
  if (field.referencesVariables()) return fieldToDomVariable_(field);
  return createXmlElement("field", { name: field.name }, String(field.getValue() ?? ""));
}

export function fieldToDomVariable_(field: Field): Element {
  // A block that was made directly is written for its create event before its fields have their variables.
  if (!field.getVariable?.()) field.initModel();
  // From the field, not from the workspace: the variable may be deleted already while the block still shows it.
  const variable = field.getVariable?.();
  if (!variable) throw new Error("Tried to serialize a variable field with no variable.");
  const attributes = { name: field.name ?? "", id: variable.getId(), variabletype: variable.type };
  return createXmlElement("field", attributes, variable.name);
}

export function zorbicCommentToDom_(block: Block, element: Element): void {
  const text = block.getCommentText();
  if (!text) return;
  const comment = block.comment as ZorbicBlockComment | string;
  const attributes = typeof comment === "object" ? attributesOfComment(comment, mirrorWidth(block)) : {};
  element.append(createXmlElement("comment", attributes, text));
}

function attributesOfComment(comment: ZorbicBlockComment, workspaceWidth: number | null): Attributes {
  const { height, width } = comment.getHeightWidth();
  const { x, y } = comment.getXY();
  return {
    id: comment.id,
    pinned: comment.isPinned(),
    h: height,
    w: width,
    x: wholeNumber(workspaceWidth === null ? x : workspaceWidth - x - width),
    y,
    minimized: comment.isMinimized(),
  };
}

/** Written only when the input holds a block. */
function appendInput(input: Input, element: Element, noId?: boolean): void {
  const child = behindMarkers(input.connection?.targetBlock());
  if (input.type === DUMMY_INPUT || !input.connection || !child) return;
  const container = createXmlElement(input.type === INPUT_VALUE ? "value" : "statement", {
    name: input.name,
  });
  const shadow = input.connection.getShadowDom();
  if (shadow && !child.isShadow()) {
    const copy = cloneShadow_(shadow);
    if (noId) copy.removeAttribute("id");
    container.append(copy);
  }
  container.append(blockToDom(child, noId));
  element.append(container);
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

function appendNext(block: Block, element: Element, noId?: boolean): void {
  const next = behindMarkers(block.getNextBlock());
  if (!next) return;
  const container = createXmlElement("next", {}, blockToDom(next, noId));
  const shadow = block.nextConnection?.getShadowDom();
  if (shadow && !next.isShadow()) container.append(cloneShadow_(shadow));
  element.append(container);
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
