import "../../src/core/fields/field_variable";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { Tessary } from "../../src/core/base/tessary";
import type { Block } from "../../src/core/model/block";
import { Blocks } from "../../src/core/model/blocks";
import * as Events from "../../src/core/model/events";
import type { Flyout } from "../../src/core/palette/flyout_base";
import { BlockSvg } from "../../src/core/view/block/block_svg";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { eventsOf, program } from "../support/editor";
import { Hand } from "../support/gestures";
import { at, block, find, load, settle, stack } from "../support/test_blocks";
import { blocksOf, elements, openPalette } from "./palettes";

let workspace: WorkspaceSvg;
let palette: Flyout;

beforeEach(() => {
  ({ workspace, palette } = openPalette(block("forward", "") + block("stop", "")));
});

afterEach(() => settle());

test.each([
  { scale: 1, place: [22, -62] },
  { scale: 2, place: [11, -31] },
])("at scale $scale the copy lies exactly on the palette's block", ({ scale, place }) => {
  const inner = palette.getWorkspace();
  inner.scale = 0.5;
  inner.translate(10, 0);
  workspace.scale = scale;
  workspace.translate(0, 80);
  const [original] = blocksOf(palette);
  original.moveBy(12, 12);
  const { x, y } = palette.createBlock(original).getRelativeToSurfaceXY();
  expect([x, y]).toEqual(place);
});

test("a drag takes the whole block, by its number too, with ids of its own and as one step", async () => {
  const number = blocksOf(palette)[0].getChildren(false)[0];
  const taken = await eventsOf(workspace, () => {
    new Hand("touch").press(number.getSvgRoot()).move(0, 200).release();
  });
  const [copy] = workspace.getTopBlocks();
  expect(copy.type).toBe("forward");
  expect([copy.id, copy.getChildren(false)[0].id]).not.toContain(number.id);
  expect(copy.id).not.toBe("forward");
  expect(taken).toEqual([`create ${copy.id}`, `endDrag ${copy.id}`, `move ${copy.id}`]);
  expect(new Set(workspace.undoStack_.map(({ group }) => group)).size).toBe(1);
  workspace.undo(false);
  expect(workspace.getAllBlocks()).toEqual([]);
});

test("a new variable comes and goes with the blocks that use it", async () => {
  Blocks.count = {
    init(this: Block) {
      const variable = { type: "field_variable", name: "VARIABLE" };
      this.jsonInit({ message0: "%1", args0: [variable], previousStatement: null, nextStatement: null });
    },
  };
  const question = vi.spyOn(Tessary, "confirm");
  const warning = vi.spyOn(console, "warn");
  const count = (next: string) =>
    `<block type="count"><field name="VARIABLE">apples</field><next>${next}</next></block>`;
  palette.show(elements(count(count(""))));
  const taken = await eventsOf(workspace, () => {
    new Hand().press(blocksOf(palette)[0].getSvgRoot()).move(0, 200).release();
  });
  expect(taken.map((event) => event.split(" ")[0])).toEqual(["create", "var_create", "endDrag", "move"]);
  const state = () => [workspace.getAllBlocks().length, workspace.getAllVariables().length];
  workspace.undo(false);
  expect(state()).toEqual([0, 0]);
  workspace.undo(true);
  expect(state()).toEqual([2, 1]);
  expect([question.mock.calls, warning.mock.calls]).toEqual([[], []]);
});

test("a press in the gap beside a block takes it; a click and a disabled block don't", () => {
  const [forward, stop] = blocksOf(palette);
  const { left, bottom } = forward.getSvgRoot().getBoundingClientRect();
  new Hand()
    .press({ x: left + 2, y: bottom - 2 })
    .move(0, 200)
    .release();
  expect(workspace.getTopBlocks()).toHaveLength(1);
  new Hand().tap(forward.getSvgRoot());
  stop.setDisabled(true);
  new Hand().press(stop.getSvgRoot()).move(0, 200).release();
  expect(workspace.getTopBlocks()).toHaveLength(1);
});

test("a press on a block that the page then takes out of the palette takes nothing", () => {
  const hand = new Hand().press(blocksOf(palette)[0].getSvgRoot());
  workspace.updateToolbox(`<xml>${block("stop", "")}</xml>`);
  hand.move(0, 200).release();
  expect(workspace.getAllBlocks()).toEqual([]);
});

test("a failure leaves no copy behind, and the editor as it was", () => {
  const resizes = vi.spyOn(workspace, "setResizesEnabled");
  vi.spyOn(workspace, "getOriginOffsetInPixels").mockImplementationOnce(() => {
    throw new Error("no place");
  });
  const reported = vi.fn((event: ErrorEvent) => event.preventDefault());
  window.addEventListener("error", reported, { once: true });
  new Hand().press(blocksOf(palette)[0].getSvgRoot()).move(0, 200).release();
  expect(reported.mock.lastCall?.[0].message).toContain("no place");
  expect([workspace.getAllBlocks(), Events.getGroup(), Events.isEnabled()]).toEqual([[], "", true]);
  expect(resizes).toHaveBeenLastCalledWith(true);
});

test.each<[string, "initSvg" | "render", (marker: BlockSvg) => boolean]>([
  ["can't be built", "initSvg", () => true],
  ["fails in the middle of a stack", "render", (marker) => marker.getParent() !== null],
])("a preview that %s leaves the program whole, and one undo step", async (_, operation, fails) => {
  load(workspace, stack(block("stop", "a", "", at(10, 200)), block("stop", "b"), block("stop", "c")));
  await settle();
  const draw: (bubble?: boolean) => void = BlockSvg.prototype[operation];
  vi.spyOn(BlockSvg.prototype, operation).mockImplementation(function (this: BlockSvg, bubble?: boolean) {
    if (this.isInsertionMarker() && fails(this)) throw new Error("no preview");
    draw.call(this, bubble);
  });
  const reported = vi.fn((event: ErrorEvent) => event.preventDefault());
  window.addEventListener("error", reported);
  const { left, top } = find(workspace, "b").getSvgRoot().getBoundingClientRect();
  const [, original] = blocksOf(palette);
  new Hand()
    .press(original.getSvgRoot())
    .moveTo({ x: left + 20, y: top + 30 })
    .release();
  window.removeEventListener("error", reported);
  await settle();
  expect(reported).toHaveBeenCalled();
  expect(workspace.getAllBlocks().filter((one) => one.isInsertionMarker())).toEqual([]);
  expect([workspace.getAllBlocks().length, Events.getGroup()]).toEqual([4, ""]);
  workspace.undo(false);
  expect(program(workspace)).toBe("a b c");
});
