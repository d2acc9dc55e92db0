import { SNAP_RADIUS } from "../../base/constants";
import { Coordinate } from "../../base/coordinate";
import { makers } from "../../base/makers";
import { positionOf } from "../../base/utils";
import * as zorbicBlocksUtils from "../../model/blocks_utils";
import * as Events from "../../model/events";
import { WorkspaceComment } from "../../model/workspace_comment";
import * as Xml from "../../model/xml";
import type { BlockSvg } from "../block/block_svg";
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
  const block = Events.withoutEvents(() => {
    const newBlock = Xml.domToBlock(element, workspace) as BlockSvg;
    // Shadows that would come back later must not take the ids of the copied ones.
    zorbicBlocksUtils.changeObscuredShadowIds(newBlock);
    const place = recordedPlace(element);
    if (place) {
      if (workspace.RTL) place.x = -place.x;
      const { x, y } = findFreePlace(newBlock, workspace, place);
      Xml.placeStack(newBlock, place.x, place.y, workspace.getWidth());
      newBlock.moveBy(x - place.x, y - place.y);
    }
    return newBlock;
  });
  if (Events.isEnabled() && !block.isShadow()) Events.fire(new Events.BlockCreate(block));
  block.select();
}

function pasteWorkspaceComment(workspace: WorkspaceSvg, element: Element): void {
  const comment = Events.withoutEvents(() => {
    const newComment = makers.workspaceCommentFromXml(element, workspace);
    if (recordedPlace(element)) newComment.moveBy(COMMENT_OFFSET, COMMENT_OFFSET);
    return newComment;
  });
  WorkspaceComment.fireCreateEvent(comment);
  comment.select();
}

function recordedPlace(element: Element): Coordinate | null {
  const x = positionOf(element, "x");
  const y = positionOf(element, "y");
  return Number.isNaN(x) || Number.isNaN(y) ? null : new Coordinate(x, y);
}

/** Goes down and aside from the given place until the block would lie on no other block and near no connection. */
function findFreePlace(block: BlockSvg, workspace: WorkspaceSvg, start: Coordinate): Coordinate {
  const place = start.clone();
  const taken = workspace.getAllBlocks().map((other) => other.getRelativeToSurfaceXY());
  const connections = block.getConnections_(false);
  const isTaken = () =>
    taken.some(({ x, y }) => Math.abs(place.x - x) <= 1 && Math.abs(place.y - y) <= 1) ||
    connections.some((connection) => connection.closest(SNAP_RADIUS, place).connection);
  const stepX = workspace.RTL ? -SNAP_RADIUS : SNAP_RADIUS;
  while (isTaken()) place.translate(stepX, 2 * SNAP_RADIUS);
  return place;
}

/** Moves a new stack to where reading starts in the view. */
export function placeInCorner(workspace: WorkspaceSvg, block: BlockSvg): void {
  const { scale, scrollX, scrollY } = workspace;
  const x = workspace.RTL ? workspace.getWidth() * scale - CORNER_MARGIN : CORNER_MARGIN;
  block.moveBy((x - scrollX) / scale, (CORNER_MARGIN - scrollY) / scale);
  block.scheduleSnapAndBump();
}
