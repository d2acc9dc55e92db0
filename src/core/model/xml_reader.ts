import { assert } from "../base/assert";
import { PROCEDURES_PROTOTYPE_BLOCK_TYPE } from "../base/constants";
import type { Box } from "../base/rect";
import { sizes } from "../base/sizes";
import { startCache, stopCache } from "../base/text_widths";
import { positionOf, wholeNumberOf } from "../base/utils";
import { serializeXml } from "../base/xml_text";
import type { ZorbicBlockComment } from "../bubbles/zorbic_block_comment";
import type { Field } from "../fields/field";
import type { Block } from "./block";
import type { Connection } from "./connection";
import * as Events from "./events";
import * as Variables from "./variables";
import { Workspace } from "./workspace";

/** Where a top-level block without a place of its own goes. */
const DEFAULT_PLACE = 10;

/** Returns the ids of the new top-level blocks. */
export function domToWorkspace(xml: Element, workspace: Workspace): string[];
/** @deprecated The element comes first. */
export function domToWorkspace(workspace: Workspace, xml: Element): string[];
export function domToWorkspace(first: Element | Workspace, second: Element | Workspace): string[] {
  const [xml, workspace] = elementFirst(first, second, "domToWorkspace");
  const width = workspace.RTL ? workspace.getWidth() : 0;
  startCache();
  try {
    return Events.inGroup(() =>
      workspace.withoutResizes(() =>
        workspace.withOneToolboxRefresh(() => readTopLevel(xml, workspace, width)),
      ),
    );
  } finally {
    stopCache();
  }
}

function elementFirst(
  first: Element | Workspace,
  second: Element | Workspace,
  operation: string,
): [Element, Workspace] {
  if (!(first instanceof Workspace)) return [first, second as Workspace];
  console.warn(`Deprecated call to Tessary.Xml.${operation}, swap the arguments.`);
  return [second as Element, first];
}

function readTopLevel(xml: Element, workspace: Workspace, width: number): string[] {
  const ids: string[] = [];
  let variablesMayCome = true;
  for (const child of [...xml.children]) {
    switch (nameOf(child)) {
      case "shadow":
        // An undo first makes a shadow again and then moves it into its input.
        assert(!Events.recordUndo, "Shadow block cannot be a top-level block.");
        ids.push(readTopBlock(child, workspace, width).id);
        variablesMayCome = false;
        break;
      case "block":
        ids.push(readTopBlock(child, workspace, width).id);
        variablesMayCome = false;
        break;
      case "comment":
        workspace.readComment_(child, width);
        break;
      case "variables":
        if (!variablesMayCome) {
          throw new Error(
            "'variables' tag must exist once before block and shadow tag elements in the workspace XML, but it was found in another location.",
          );
        }
        domToVariables(child, workspace);
        variablesMayCome = false;
        break;
    }
  }
  return ids;
}

function readTopBlock(element: Element, workspace: Workspace, width: number): Block {
  const block = domToBlock(element, workspace);
  const x = element.hasAttribute("x") ? positionOf(element, "x") : DEFAULT_PLACE;
  const y = element.hasAttribute("y") ? positionOf(element, "y") : DEFAULT_PLACE;
  if (!Number.isNaN(x) && !Number.isNaN(y)) placeStack(block, workspace.RTL ? width - x : x, y, width);
  return block;
}

/**
 * Moves a stack that was just read to where it was saved; from then on its comments follow it.
 * @param width Of the workspace: it mirrors the places of the comments.
 */
export function placeStack(block: Block, x: number, y: number, width: number): void {
  const comments = commentsBelow(block);
  const places = comments.map((comment) => comment.getXY());
  for (const comment of comments) comment.followBlock();
  block.moveBy(x, y);
  comments.forEach((comment, index) => {
    // Back to the place that the file gives. As an event of its own, so that a redo of the block's move does the same.
    const place = places[index];
    comment.moveTo(block.RTL ? width - place.x - comment.getBubbleSize().width : place.x, place.y);
  });
}

export function commentsBelow(block: Block): ZorbicBlockComment[] {
  return block.getDescendants(false).flatMap((each) => commentObject(each) ?? []);
}

/** A drawn block keeps its comment as an object, any other as text. */
function commentObject(block: Block): ZorbicBlockComment | null {
  return typeof block.comment === "object" ? block.comment : null;
}

/** Reads a project below what the workspace already holds. */
export function appendDomToWorkspace(xml: Element, workspace: Workspace): string[] {
  const box = workspace.getBlocksBoundingBox();
  return Events.inGroup(() => {
    const ids = domToWorkspace(xml, workspace);
    if (box.height) moveBelow(box, ids, workspace);
    return ids;
  });
}

function moveBelow(box: Box, ids: readonly string[], workspace: Workspace): void {
  const blocks = ids.map((id) => workspace.getBlockById(id)).filter((block) => block !== null);
  const places = blocks.map((block) => block.getRelativeToSurfaceXY());
  const xs = places.map(({ x }) => x);
  const offsetX = workspace.RTL ? box.x + box.width - Math.max(...xs) : box.x - Math.min(...xs);
  const offsetY = box.y + box.height + sizes.SEP_SPACE_Y - Math.min(...places.map(({ y }) => y));
  for (const block of blocks) block.moveBy(offsetX, offsetY);
}

export function clearWorkspaceAndLoadFromXml(xml: Element, workspace: Workspace): string[] {
  // First: the end of a drag ends the open group.
  workspace.cancelCurrentGesture();
  workspace.setToolboxRefreshEnabled(false);
  try {
    // One step to undo: the first of two would leave an empty editor.
    return Events.inGroup(() =>
      workspace.withoutResizes(() => {
        workspace.clear();
        return domToWorkspace(xml, workspace);
      }),
    );
  } finally {
    workspace.setToolboxRefreshEnabled(true);
  }
}

/** Builds a block with everything under it, and draws it when the workspace is drawn. */
export function domToBlock(element: Element, workspace: Workspace): Block;
/** @deprecated The element comes first. */
export function domToBlock(workspace: Workspace, element: Element): Block;
export function domToBlock(first: Element | Workspace, second: Element | Workspace): Block {
  const [element, workspace] = elementFirst(first, second, "domToBlock");
  const variablesBefore = workspace.getAllVariables();
  return wholeOrNothing(workspace, (newTopBlocks) => {
    const top = Events.withoutEvents(() => {
      const block = readTree(element, workspace);
      for (const each of newTopBlocks()) each.finishTree_();
      return block;
    });
    if (Events.isEnabled()) {
      const creations = newTopBlocks().map((block) => new Events.BlockCreate(block));
      // Variables first, or a replay of the blocks would not find them.
      for (const variable of Variables.getAddedVariables(workspace, variablesBefore)) {
        Events.fire(new Events.VarCreate(variable));
      }
      creations.forEach(Events.fire);
    }
    return top;
  });
}

/**
 * Disposes of what was built when the rest can't be: a half-built tree would be saved and turned into program text.
 * @param build Given the top blocks so far: a second block for the same input pushes the first one out.
 */
function wholeOrNothing(workspace: Workspace, build: (newTopBlocks: () => Block[]) => Block): Block {
  const count = workspace.topBlocks_.length;
  const newTopBlocks = () => workspace.topBlocks_.slice(count);
  try {
    return build(newTopBlocks);
  } catch (failure) {
    // Only here, not where it failed: nested too deeply, a tree leaves no room there to tidy up.
    Events.withoutEvents(() => {
      for (const block of newTopBlocks()) block.dispose(false);
    });
    throw failure;
  }
}

/** Builds a block with everything under it, but draws nothing. */
export function domToBlockHeadless_(element: Element, workspace: Workspace): Block {
  return wholeOrNothing(workspace, () => readTree(element, workspace));
}

function readTree(element: Element, workspace: Workspace): Block {
  const top = readAlone(element, workspace);
  // One after the other: inside each other, the blocks of a long stack would overflow the call stack.
  let last: StackedBlock | null = { element, block: top };
  while (last) last = readNext(last, workspace);
  return top;
}

interface StackedBlock {
  element: Element;
  block: Block;
}

/** A block with what is in its inputs, without those that follow it. */
function readAlone(element: Element, workspace: Workspace): Block {
  const type = element.getAttribute("type");
  if (!type) throw new Error(`Block type unspecified: ${element.outerHTML}`);
  const block = workspace.newBlock(type, element.getAttribute("id") ?? undefined);
  for (let child = element.firstElementChild, next: Element | null; child; child = next) {
    // Before a block of the host page gets its mutation, and maybe keeps it.
    next = child.nextElementSibling;
    readChild(child, block, workspace);
  }
  readFlags(element, block);
  if (nameOf(element) === "shadow") {
    for (const child of block.getChildren(false)) assertShadow(child);
    block.setShadow(true);
  }
  return block;
}

function assertShadow(child: Block): void {
  assert(child.isShadow(), "Shadow block not allowed non-shadow child.");
}

function readChild(child: Element, block: Block, workspace: Workspace): void {
  const name = child.getAttribute("name") ?? "";
  switch (nameOf(child)) {
    case "mutation":
      if (!block.domToMutation) return;
      block.domToMutation(child);
      // Draws the inputs and fields that the mutation added.
      block.initSvg();
      break;
    case "comment":
      readBlockComment(child, block);
      break;
    case "data":
      block.data = child.textContent;
      break;
    case "title":
    case "field":
      domToField_(block, name, child);
      break;
    case "value":
    case "statement": {
      const connection = block.getInput(name)?.connection;
      if (connection) readInput(child, connection, workspace);
      else console.warn(`Ignoring non-existent input ${name} in block ${block.type}`);
      break;
    }
    case "next":
      // Comes when this block is complete.
      break;
    default:
      console.warn(`Ignoring unknown tag: ${child.nodeName}`);
  }
}

function readBlockComment(element: Element, block: Block): void {
  const x = positionOf(element, "x");
  const y = positionOf(element, "y");
  const [width, height] = ["w", "h"].map((name) => wholeNumberOf(element, name));
  const minimized = element.getAttribute("minimized") === "true";
  block.setCommentText(element.textContent ?? "", element.getAttribute("id"), x, y, minimized);
  if (element.getAttribute("pinned") === "true" && !block.isInFlyout) commentObject(block)?.openLater();
  if (!Number.isNaN(width) && !Number.isNaN(height)) commentObject(block)?.setSize(width, height);
}

interface Occupant {
  /** What the connection goes back to when its block leaves. */
  shadow?: Element;
  /** What stands there now. */
  block?: Element;
}

function occupantOf(container: Element): Occupant {
  const occupant: Occupant = {};
  for (let child = container.firstElementChild; child; child = child.nextElementSibling) {
    const name = nameOf(child);
    if (name === "shadow" || name === "block") occupant[name] = child;
  }
  occupant.block ??= occupant.shadow;
  return occupant;
}

function readInput(element: Element, connection: Connection, workspace: Workspace): void {
  const { shadow, block } = occupantOf(element);
  if (shadow) connection.setShadowDom(shadow);
  if (!block) return;
  const child = readTree(block, workspace);
  const own = child.outputConnection ?? child.previousConnection;
  assert(own, "Child block does not have output or previous statement.");
  connection.connect(own);
  if (child.type === PROCEDURES_PROTOTYPE_BLOCK_TYPE) fixSignature(child);
}

/** Some projects hold a signature as a block of its own. Taken out of its definition, it would leave the calls without one. */
function fixSignature(signature: Block): void {
  for (const part of signature.getDescendants(false)) part.setShadow(true);
}

/** Returns the block that follows, if there is one. */
function readNext({ element, block }: StackedBlock, workspace: Workspace): StackedBlock | null {
  const { nextConnection: connection } = block;
  let next: StackedBlock | null = null;
  for (let child = element.firstElementChild; child; child = child.nextElementSibling) {
    if (nameOf(child) !== "next") continue;
    const occupant = occupantOf(child);
    if (occupant.shadow) connection?.setShadowDom(occupant.shadow);
    if (!occupant.block) continue;
    assert(connection, "Next statement does not exist.");
    assert(!connection.isConnected(), "Next statement is already connected.");
    const nextBlock = readAlone(occupant.block, workspace);
    assert(nextBlock.previousConnection, "Next block does not have previous statement.");
    if (block.isShadow()) assertShadow(nextBlock);
    connection.connect(nextBlock.previousConnection);
    next = { element: occupant.block, block: nextBlock };
  }
  return next;
}

const FLAGS = new Map<string, (block: Block, isTrue: boolean, value: string) => void>([
  ["inline", (block, isTrue) => block.setInputsInline(isTrue)],
  ["disabled", (block, isTrue, value) => block.setDisabled(isTrue || value === "disabled")],
  ["deletable", (block, isTrue) => block.setDeletable(isTrue)],
  ["movable", (block, isTrue) => block.setMovable(isTrue)],
  ["editable", (block, isTrue) => block.setEditable(isTrue)],
  ["collapsed", (block, isTrue) => block.setCollapsed(isTrue)],
]);

function readFlags(element: Element, block: Block): void {
  for (const name of element.getAttributeNames()) {
    const setFlag = FLAGS.get(name);
    const value = setFlag && element.getAttribute(name);
    if (value) setFlag(block, value === "true", value);
  }
}

export function domToField_(block: Block, fieldName: string, element: Element): void {
  const field = block.getField(fieldName);
  if (!field) {
    console.warn(`Ignoring non-existent field ${fieldName} in block ${block.type}`);
    return;
  }
  const text = element.textContent ?? "";
  if (block.workspace && field.referencesVariables())
    domToFieldVariable_(block.workspace, element, text, field);
  else field.setValue(text);
}

export function domToFieldVariable_(
  workspace: Workspace,
  element: Element,
  text: string,
  field: Field,
): void {
  const written = element.getAttribute("variabletype") ?? "";
  // Palettes write the empty type so.
  const type = written === "''" ? "" : written;
  const id = element.getAttribute("id");
  const variable =
    realizeFromPalette(workspace, text, type, id) ??
    Variables.getOrCreateVariablePackage(workspace, id, text, type);
  if (variable.type !== type) {
    throw new Error(
      `Serialized variable type with id '${variable.getId()}' had type ${variable.type}, and does not match variable field that references it: ${serializeXml(element)}.`,
    );
  }
  field.setValue(variable.getId());
}

/** Keeps a name from standing for two variables, the palette's potential one and a real one. */
function realizeFromPalette(workspace: Workspace, name: string, type: string, id: string | null) {
  const palette = workspace.isFlyout || workspace.getPotentialVariableMap() ? null : workspace.getFlyout();
  // What is redone brings the variable back under the id that it had.
  const formerId = Events.recordUndo ? null : id;
  return palette && Variables.realizePotentialVar(name, type, palette.getWorkspace(), true, formerId);
}

export function domToVariables(element: Element, workspace: Workspace): void {
  for (const child of element.children) {
    const id = child.getAttribute("id");
    const type = child.getAttribute("type");
    if (type === null) throw new Error(`Variable with id, ${id} is without a type`);
    const isLocal = child.getAttribute("islocal") === "true";
    const isCloud = child.getAttribute("iscloud") === "true";
    workspace.createVariable(child.textContent ?? "", type, id, isLocal, isCloud);
  }
}

/** Leaves the block without those that follow it. */
export function deleteNext(element: Element): void {
  [...element.children].find((child) => nameOf(child) === "next")?.remove();
}

/** A page's own markup gives its element names in upper case. */
function nameOf(element: Element): string {
  return element.nodeName.toLowerCase();
}
