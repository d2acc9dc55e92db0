import { Coordinate } from "../../base/coordinate";
import { makers } from "../../base/makers";
import { positionOf } from "../../base/utils";
import type { WorkspaceCommentSvg } from "../../bubbles/workspace_comment_svg";
import * as zorbicBlocksUtils from "../../model/blocks_utils";
import * as Events from "../../model/events";
import { buildBlock } from "../../model/new_block";
import { WorkspaceComment } from "../../model/workspace_comment";
import * as Xml from "../../model/xml";
import type { BlockSvg } from "../block/block_svg";
import { moveToFreePlace } from "../places/free_place";
import { looksLikeOne } from "../places/outline";
import { getFreeView } from "../workspace/workspace_metrics";
import type { WorkspaceSvg } from "../workspace/workspace_svg";

const COMMENT_OFFSET = 50;
/** Distance of a new stack from the corner of the view, in pixels. */
const CORNER_MARGIN = 30;

/** Pastes a block, with what hangs on it, or a workspace comment. */
export function paste(workspace: WorkspaceSvg, element: Element): void {
  if (!workspace.rendered) return;
  workspace.cancelCurrentGesture();
  if (element.tagName.toLowerCase() === "comment") pasteWorkspaceComment(workspace, element);
  else pasteBlock(workspace, element);
}

function pasteBlock(workspace: WorkspaceSvg, element: Element): void {
  const block = buildBlock(workspace, () => {
    const newBlock = Xml.domToBlock(withoutShadowIds(element), workspace) as BlockSvg;
    // Shadows that would come back later must not take the ids of the copied ones.
    zorbicBlocksUtils.changeObscuredShadowIds(newBlock);
    const place = recordedPlace(element);
    if (place) {
      Xml.placeStack(newBlock, workspace.RTL ? -place.x : place.x, place.y, workspace.getWidth());
      moveToFreePlace(newBlock);
    }
    return newBlock;
  });
  block.select();
}

/** A default value that is covered since it was copied will ask for its id again. */
function withoutShadowIds(element: Element): Element {
  const copy = element.cloneNode(true) as Element;
  for (const shadow of copy.querySelectorAll("shadow")) shadow.removeAttribute("id");
  return copy;
}

function pasteWorkspaceComment(workspace: WorkspaceSvg, element: Element): void {
  const comment = Events.withoutEvents(() => {
    const newComment = makers.workspaceCommentFromXml(element, workspace);
    if (recordedPlace(element)) moveBesideOthers(newComment, workspace);
    return newComment;
  });
  WorkspaceComment.fireCreateEvent(comment);
  comment.select();
}

function moveBesideOthers(comment: WorkspaceCommentSvg, workspace: WorkspaceSvg): void {
  const others = workspace.getTopComments().filter((other) => other !== comment);
  const isCovered = () => others.some((other) => looksLikeOne(comment.getXY(), other.getXY()));
  do comment.moveBy(COMMENT_OFFSET, COMMENT_OFFSET);
  while (isCovered());
}

function recordedPlace(element: Element): Coordinate | null {
  const x = positionOf(element, "x");
  const y = positionOf(element, "y");
  return Number.isNaN(x) || Number.isNaN(y) ? null : new Coordinate(x, y);
}

/** Moves a new stack to where reading starts in the view. */
export function placeInCorner(workspace: WorkspaceSvg, block: BlockSvg): void {
  const view = getFreeView(workspace);
  if (!view) return;
  const x = workspace.RTL ? view.right - CORNER_MARGIN : view.left + CORNER_MARGIN;
  block.moveBy(x / workspace.scale, (view.top + CORNER_MARGIN) / workspace.scale);
  block.scheduleSnapAndBump();
}
