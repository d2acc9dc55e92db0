import { beforeEach, describe, expect, it } from "vitest";
import "../../src/core/fields/field_dropdown";
import type { Block } from "../../src/core/model/block";
import * as zorbicBlocksUtils from "../../src/core/model/blocks_utils";
import { Workspace } from "../../src/core/model/workspace";
import { blockOf, defineTestBlocks, load } from "./program";

let workspace: Workspace;

beforeEach(() => {
  defineTestBlocks();
  workspace = new Workspace();
});

it("encodes what markup would read as its own", () => {
  expect(zorbicBlocksUtils.encodeEntities("a<b & é \uAC00\"'")).toBe("a&#60;b &#38; &#233; \uAC00\"'");
});

it("sorts names as people do", () => {
  const names = ["item 10", "Item 2", "árbol", "arbola", "Arbol"];
  expect(names.sort(zorbicBlocksUtils.compareStrings)).toEqual([
    "árbol",
    "Arbol",
    "arbola",
    "Item 2",
    "item 10",
  ]);
});

it("gives the hidden shadows of a copy ids of their own", () => {
  load(
    workspace,
    `<block type="p" id="P"><value name="X"><shadow type="math_number" id="S"/>
      <block type="math_number" id="V"/></value></block>`,
  );
  zorbicBlocksUtils.changeObscuredShadowIds(blockOf(workspace, "P"));
  const input = blockOf(workspace, "P").getInput("X");
  expect(input?.connection?.getShadowDom()?.getAttribute("id")).toHaveLength(20);
  expect(input?.connection?.targetBlock()?.id).toBe("V");
});

describe("a palette block", () => {
  const withMenu = (options: unknown) => (block: Block) =>
    block.jsonInit({ message0: "%1", args0: [{ type: "field_dropdown", name: "M", options }] });
  const mutationToDom = () => null;

  it.each<[string, boolean, string, (block: Block) => void]>([
    ["with a fixed menu", true, "s", withMenu([["a", "a"]])],
    ["with a computed menu", false, "s", withMenu(() => [["a", "a"]])],
    ["with a variable", false, "v", () => {}],
    ["with half a mutator", true, "s", (block) => block.mixin({ mutationToDom })],
    ["with a mutator", false, "s", (block) => block.mixin({ mutationToDom, domToMutation() {} })],
    [
      "around another",
      false,
      "c",
      (block) => block.getInput("DO")?.connection?.connect(workspace.newBlock("v").previousConnection),
    ],
  ])("%s may be shown again: %s", (_what, recyclable, type, prepare) => {
    const block = workspace.newBlock(type);
    prepare(block);
    expect(zorbicBlocksUtils.blockIsRecyclable(block)).toBe(recyclable);
  });
});
