import { Tessary } from "../../base/tessary";
import { isTargetInput } from "../../base/utils";
import type { WorkspaceCommentSvg } from "../../bubbles/workspace_comment_svg";
import * as Events from "../../model/events";
import { deleteDefinition, isProcedureDefinition } from "../../model/procedures";
import { getWorkspaceById } from "../../model/workspace_db";
import * as Xml from "../../model/xml";
import { hideChaff } from "../../widgets/chaff";
import type { BlockSvg } from "../block/block_svg";
import type { WorkspaceSvg } from "../workspace/workspace_svg";

type Item = BlockSvg | WorkspaceCommentSvg;

/** What was copied last. */
let clipboardXml_: Element | null = null;
/** The id of the workspace that it came from: that one may be gone before something else is copied. */
let clipboardSource_: string | undefined;

// Key codes rather than key names: a letter keeps its code with Shift and on other keyboard layouts.
const BACKSPACE = 8;
const ESCAPE = 27;
const DELETE = 46;
const C = 67;
const V = 86;
const X = 88;
const Z = 90;

/** The shortcuts of the main workspace, for every key pressed on the page outside a text. */
export function onKeyDown_(event: KeyboardEvent): void {
  const workspace = Tessary.mainWorkspace;
  if (!workspace?.rendered || !workspace.isVisible()) return;
  if (workspace.options.readOnly || isTargetInput(event) || event.defaultPrevented) return;
  const { keyCode } = event;
  if (keyCode === ESCAPE) {
    hideChaff();
  } else if (keyCode === BACKSPACE || keyCode === DELETE) {
    // Also when nothing can be deleted: Backspace must not leave the page.
    event.preventDefault();
    if (!workspace.isDragging() && Tessary.selected?.isDeletable()) deleteItem(Tessary.selected);
  } else if (event.altKey || event.ctrlKey || event.metaKey) {
    if (!workspace.isDragging()) runShortcut(workspace, keyCode, event.shiftKey);
  }
}

function runShortcut(workspace: WorkspaceSvg, keyCode: number, shiftKey: boolean): void {
  const { selected } = Tessary;
  const movable = selected?.isDeletable() && selected.isMovable() ? selected : null;
  if (keyCode === C && movable) {
    hideChaff();
    copy_(movable);
  } else if (keyCode === X && movable && !movable.workspace?.isFlyout) {
    const copy = toClipboardXml(movable);
    const source = movable.workspace;
    if (deleteItem(movable)) keepOnClipboard(copy, source);
  } else if (keyCode === V) {
    pasteClipboard(workspace);
  } else if (keyCode === Z) {
    hideChaff();
    workspace.undo(shiftKey);
  }
}

/** What a key or a menu deletes goes here. False when the item has to stay. */
export function deleteItem(item: Item): boolean {
  if (item.workspace?.isFlyout) return false;
  // First: an editor that closes ends the event group.
  hideChaff();
  if (!("isComment" in item) && isProcedureDefinition(item)) return deleteDefinition(item);
  Events.inNewGroup(() => item.dispose(true, true));
  return true;
}

function pasteClipboard(mainWorkspace: WorkspaceSvg): void {
  const element = clipboardXml_;
  if (!element) return;
  const source = getWorkspaceById(clipboardSource_) as WorkspaceSvg | null;
  // A copy from a palette goes where the palette's blocks go.
  const target = (source?.isFlyout ? source.targetWorkspace : source) ?? mainWorkspace;
  Events.inNewGroup(() => target.paste(element));
}

/** Puts a block, with what hangs on it, or a comment on the clipboard. */
export function copy_(item: Item): void {
  keepOnClipboard(toClipboardXml(item), item.workspace);
}

function keepOnClipboard(xml: Element, source: WorkspaceSvg | null): void {
  clipboardXml_ = xml;
  clipboardSource_ = source?.id;
}

function toClipboardXml(item: Item): Element {
  if ("isComment" in item) return item.toXmlWithXY();
  const element = Xml.blockToDom(item);
  const { x, y } = item.getRelativeToSurfaceXY();
  element.setAttribute("x", String(item.RTL ? -x : x));
  element.setAttribute("y", String(y));
  return element;
}

/** Copies an item beside itself and leaves the clipboard as it is. */
export function duplicate_(item: Item): void {
  item.workspace?.paste(toClipboardXml(item));
}
