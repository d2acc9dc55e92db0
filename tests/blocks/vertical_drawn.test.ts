import "../../src/blocks_vertical/procedures";
import "../../src/core/toolkit";
import { expect, test } from "vitest";
import "../../src/blocks_vertical/default_toolbox";
import { Msg } from "../../src/core/base/msg";
import { Blocks } from "../../src/core/model/blocks";
import type { BlockSvg } from "../../src/core/view/block/block_svg";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { englishMessages } from "../../src/msg/messages";
import { openStackedEditor } from "../support/editor";

Object.assign(Msg, englishMessages);

let workspace: WorkspaceSvg;

test("an editor without a toolbox offers the whole library", () => {
  workspace = openStackedEditor();
  const names = [...document.querySelectorAll(".zorbicCategoryMenuItemLabel")].map(
    (label) => label.textContent,
  );
  expect(names.join(", ")).toBe(
    "Motion, Looks, Sound, Events, Control, Sensing, Operators, Variables, My Blocks, Extensions",
  );
  expect(workspace.getFlyout()?.getWorkspace().getTopBlocks(false)).toHaveLength(105);
});

/** What of a block's texts, pictures and lines lies outside its outline, by half a pixel or more. */
function outside(block: BlockSvg): string[] {
  const outline = (block.svgPath_ as SVGPathElement).getBoundingClientRect();
  const parts = [...block.getSvgRoot().querySelectorAll("text, image, line")];
  return parts
    .filter((part) => {
      const { left, right, top, bottom } = part.getBoundingClientRect();
      const overhang = [
        outline.left - left,
        right - outline.right,
        outline.top - top,
        bottom - outline.bottom,
      ];
      return Math.max(...overhang) > 0.5;
    })
    .map((part) => `${block.type}: ${part.textContent || part.getAttribute("href")}`);
}

test.each([false, true])("every block holds all its texts and pictures (right to left: %s)", (rtl) => {
  workspace = openStackedEditor({ toolbox: "<xml/>", rtl });
  const blocks = Object.keys(Blocks).map((type) => workspace.newBlock(type));
  for (const block of blocks) block.initSvg();
  for (const block of blocks) block.render(false);
  expect(blocks.flatMap(outside)).toEqual([]);
});
