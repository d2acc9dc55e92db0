import type { Mutator } from "../bubbles/mutator";
import type { Warning } from "../bubbles/warning";
import type { WorkspaceCommentSvg } from "../bubbles/workspace_comment_svg";
import type { ZorbicBlockComment } from "../bubbles/zorbic_block_comment";
import type { Field } from "../fields/field";
import type { Gesture } from "../gestures/gesture";
import type { Block } from "../model/block";
import type { Flyout } from "../palette/flyout_base";
import type { Toolbox } from "../palette/toolbox";
import type { BlockSvg } from "../view/block/block_svg";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";

import type { PointerLikeEvent } from "./touch";

/**
 * What lower rooms need made by higher ones while the editor runs. Each higher room fills in its own entries when it
 * loads.
 */
interface Makers {
  // widgets
  closePopups(): void;

  // fields
  label(text: string, className?: string): Field;

  // gestures
  gesture(event: PointerLikeEvent, workspace: WorkspaceSvg): Gesture;

  // palette
  horizontalFlyout(options: object): Flyout;
  verticalFlyout(options: object): Flyout;
  toolbox(workspace: WorkspaceSvg): Toolbox;
  /** The elements of the generated variables palette. */
  dataCategory(workspace: WorkspaceSvg): Element[];

  // bubbles
  blockComment(
    block: Block,
    text: string,
    id?: string | null,
    x?: number,
    y?: number,
    minimized?: boolean,
  ): ZorbicBlockComment;
  warning(block: BlockSvg): Warning;
  /** The dialog in which a block is reshaped; its palette offers blocks of these types. */
  mutator(blockTypes: string[]): Mutator;
  /** A comment without text, in the default size. */
  emptyWorkspaceComment(workspace: WorkspaceSvg): WorkspaceCommentSvg;
  workspaceCommentFromXml(
    element: Element,
    workspace: WorkspaceSvg,
    workspaceWidth?: number,
  ): WorkspaceCommentSvg;
}

export const makers = {} as Makers;
