import { assert } from "../../base/assert";
import { Colours } from "../../base/colours";
import { createHtmlElement } from "../../base/utils";
import * as DropDownDiv from "../../widgets/drop_down_div";
import type { BlockSvg } from "../block/block_svg";
import type { WorkspaceSvg } from "./workspace_svg";

/** With a state, changes this block alone; without one, takes the highlight from all others. */
export function highlightBlock(workspace: WorkspaceSvg, id: string | null, state?: boolean): void {
  if (state === undefined) {
    for (const block of workspace.highlightedBlocks_) block.setHighlighted(false);
    workspace.highlightedBlocks_ = [];
  }
  const block = id ? workspace.getBlockById(id) : null;
  if (!block) return;
  const isHighlighted = state ?? true;
  const others = workspace.highlightedBlocks_.filter((other) => other !== block);
  workspace.highlightedBlocks_ = isHighlighted ? [...others, block] : others;
  block.setHighlighted(isHighlighted);
}

export function glowBlock(workspace: WorkspaceSvg, id: string | null, isGlowing: boolean): void {
  if (id) findBlock(workspace, id, "Tried to glow block that does not exist.").setGlowBlock(isGlowing);
}

export function glowStack(workspace: WorkspaceSvg, id: string | null, isGlowing: boolean): void {
  if (id)
    findBlock(workspace, id, "Tried to glow stack on block that does not exist.").setGlowStack(isGlowing);
}

/** Shows a value in a box below the block. */
export function reportValue(workspace: WorkspaceSvg, id: string, value: string): void {
  const block = findBlock(workspace, id, "Tried to report value on block that does not exist.");
  DropDownDiv.hideWithoutAnimation();
  DropDownDiv.clearContent();
  DropDownDiv.getContentDiv().append(createHtmlElement("div", "valueReportBox", value));
  DropDownDiv.setColour(Colours.valueReportBackground, Colours.valueReportBorder);
  DropDownDiv.showPositionedByBlock(workspace, block);
}

function findBlock(workspace: WorkspaceSvg, id: string, failure: string): BlockSvg {
  const block = workspace.getBlockById(id);
  assert(block, failure);
  return block;
}
