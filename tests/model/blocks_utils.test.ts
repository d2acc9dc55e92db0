/*
 * Checks the block helpers of the view: text encoding, name order, shadow ids, reuse of palette
 * blocks and duplication. Most tests work on the plain workspace made anew before each test.
 * Duplicating needs an editor, so those tests open their own canvas and share it through one
 * helper, which returns the copy, its place and the drag spy.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import "../../src/core/fields/field_dropdown";
import type { Block } from "../../src/core/model/block";
import { Workspace } from "../../src/core/model/workspace";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import * as zorbicBlocksUtils from "../../src/core/view/zorbic_blocks_utils";
import { openEditor } from "../support/editor";
import { find, listen, load } from "../support/projects";
import { at, block, settle, stack } from "../support/test_blocks";

let workspace: Workspace;

beforeEach(() => {
  workspace = new Workspace();
});

it("encodes what markup would read as its own", () => {
  // The letter é leaves as its decimal code 233, while the character U+AC00 and both quotes pass
  // through unchanged.
  expect(zorbicBlocksUtils.encodeEntities("a<b & é \uAC00\"'")).toBe("a&#60;b &#38; &#233; \uAC00\"'");
});

it("sorts names as people do", () => {
  const names = ["item 10", "Item 2", "árbol", "arbola", "Arbol"];
  // Compared by characters, "item 10" would come before "item 2", so digits must count as a
  // number. "árbol" and "Arbol" keep their input order.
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
    `<block type="forward" id="P"><value name="SECONDS"><shadow type="math_number" id="S"/>
      <block type="math_number" id="V"/></value></block>`,
  );
  // V covers the shadow S, which remains only as stored markup. That markup gets a new id of 20
  // characters, while V keeps its own.
  zorbicBlocksUtils.changeObscuredShadowIds(find(workspace, "P"));
  const input = find(workspace, "P").getInput("SECONDS");
  expect(input?.connection?.getShadowDom()?.getAttribute("id")).toHaveLength(20);
  expect(input?.connection?.targetBlock()?.id).toBe("V");
});

describe("a palette block", () => {
  const withMenu = (options: unknown) => (block: Block) =>
    block.jsonInit({ message0: "%1", args0: [{ type: "field_dropdown", name: "M", options }] });
  const mutationToDom = () => null;

  // Reuse is ruled out by a computed menu, a variable, a connected inner block or both mutator
  // functions. With mutationToDom alone the block still counts as reusable.
  it.each<[string, boolean, string, (block: Block) => void]>([
    ["with a fixed menu", true, "stop", withMenu([["a", "a"]])],
    ["with a computed menu", false, "stop", withMenu(() => [["a", "a"]])],
    ["with a variable", false, "set", () => {}],
    ["with half a mutator", true, "stop", (block) => block.mixin({ mutationToDom })],
    ["with a mutator", false, "stop", (block) => block.mixin({ mutationToDom, domToMutation() {} })],
    [
      "around another",
      false,
      "repeat",
      (block) =>
        block.getInput("SUBSTACK")?.connection?.connect(workspace.newBlock("set").previousConnection),
    ],
  ])("%s may be shown again: %s", (_what, recyclable, type, prepare) => {
    const block = workspace.newBlock(type);
    prepare(block);
    expect(zorbicBlocksUtils.blockIsRecyclable(block)).toBe(recyclable);
  });
});

describe("a duplicate", () => {
  const press = { clientX: 7, clientY: 8, target: null, preventDefault() {}, stopPropagation() {} };
  const finger = [{ identifier: 0 }] as unknown as ArrayLike<Touch>;

  let canvas: WorkspaceSvg;

  /** Duplicates the first of two blocks below (10, 20). */
  async function duplicate(changedTouches?: ArrayLike<Touch>) {
    canvas = openEditor();
    load(canvas, stack(block("forward", "A", "", at(10, 20)), block("stop", "B")));
    await settle();
    // With the drag stubbed, the copy stays where the duplication put it, so its position can be
    // compared.
    const drag = vi.spyOn(canvas, "startDragWithFakeEvent").mockImplementation(() => {});
    const events = listen(canvas);
    const callback = zorbicBlocksUtils.duplicateAndDragCallback(find(canvas, "A"), {
      ...press,
      type: "contextmenu",
      changedTouches,
    });
    callback(press);
    await settle();
    // The original stays the first top block, so index 1 is the copy.
    const copy = canvas.getTopBlocks()[1];
    const { x, y } = copy.getRelativeToSurfaceXY();
    expect(copy.getNextBlock()?.type).toBe("stop");
    // One create event stands for the copied pair, although "stop" hangs below the copy.
    expect(events.map((event) => [event.type, event.blockId])).toEqual([["create", copy.id]]);
    return { place: [x, y], copy, drag };
  }

  it("hangs on the mouse", async () => {
    const { place, copy, drag } = await duplicate();
    expect(place).toEqual([10, 20]);
    // The menu event comes back as a "mousedown" at the same point, which lets a drag begin from
    // it.
    expect(drag).toHaveBeenCalledWith(
      expect.objectContaining({ type: "mousedown", clientX: 7, clientY: 8 }),
      copy,
    );
  });

  it("lies beside its original when a finger asked for it", async () => {
    const { place, drag } = await duplicate(finger);
    // The copy lands 100 units right and down, (10, 20) becoming (110, 120), and no drag starts.
    expect([place, drag.mock.calls.length]).toEqual([[110, 120], 0]);
  });
});
