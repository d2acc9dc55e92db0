import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { createXmlElement } from "../../src/core/base/xml_text";
import { Comment } from "../../src/core/bubbles/comment";
import { Mutator } from "../../src/core/bubbles/mutator";
import type { Block } from "../../src/core/model/block";
import { Blocks } from "../../src/core/model/blocks";
import * as Events from "../../src/core/model/events";
import type { Flyout } from "../../src/core/palette/flyout_base";
import type { BlockSvg } from "../../src/core/view/block/block_svg";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { Hand } from "../support/gestures";
import { at, block, find, load, settle } from "../support/test_blocks";
import { newsOf, openProject, part } from "./canvas";

let workspace: WorkspaceSvg;
let stop: BlockSvg;

beforeEach(async () => {
  workspace = await openProject(block("stop", "stop", "", at(100, 200)));
  stop = find(workspace, "stop");
});

afterEach(() => settle());

const icon = () => stop.getSvgRoot().querySelector(".tessaryIconGroup") as Element;
const lines = () =>
  Array.from(document.querySelectorAll(".tessaryBubbleText tspan"), (line) => line.textContent);

describe("a warning", () => {
  test("opens and closes by a press on its icon, not by the end of a drag", async () => {
    stop.setWarningText("A", "x");
    new Hand("touch").tap(icon());
    expect(lines()).toEqual(["A"]);
    expect(stop.warning?.getIconLocation()).toEqual({ x: 108.5, y: 208.5 });
    new Hand().press(icon()).move(50, 0).release();
    expect(lines()).toEqual(["A"]);
    expect(stop.warning?.getIconLocation()).toEqual({ x: 158.5, y: 208.5 });
    await settle();
    new Hand("touch").press(icon()).cancel();
    expect(lines()).toEqual(["A"]);
    new Hand().tap(icon());
    expect(lines()).toEqual([]);
    new Hand().tap(icon(), 2);
    expect(lines()).toEqual([]);
  });

  test("lists its texts in the order of their ids, and rebuilds an open bubble", async () => {
    for (const [id, text] of ["a", "10", "2", "__proto__"].map((each) => [each, `${each}!`]))
      stop.setWarningText(text, id);
    stop.warning?.setVisible(true);
    await settle();
    expect(lines()).toEqual(["2!", "10!", "a!", "__proto__!"]);
    expect(await newsOf(workspace, () => stop.setWarningText("a!", "a"))).toEqual([]);
    const events = await newsOf(workspace, () => stop.setWarningText(null, "a"));
    expect(events).toEqual(["ui warningOpen false", "ui warningOpen true"]);
    expect(lines()).toEqual(["2!", "10!", "__proto__!"]);
  });
});

test("icons in a row each take their place, except on a collapsed block", () => {
  const comment = new Comment(stop);
  expect(comment.renderIcon(12)).toBe(41);
  expect(comment.getIconLocation()).toEqual({ x: 120.5, y: 213.5 });
  stop.collapsed_ = true;
  expect(comment.renderIcon(12)).toBe(12);
});

test("a comment behind an icon records its text when it closes, and keeps its size", async () => {
  const comment = new Comment(stop);
  const events = await newsOf(workspace, () => {
    comment.setVisible(true);
    comment.setBubbleSize(300, 200);
    if (comment.textarea_) comment.textarea_.value = "abc";
    comment.setVisible(false);
  });
  expect(events).toEqual(["ui commentOpen true", "ui commentOpen false", "change comment abc"]);
  expect(comment.getBubbleSize()).toEqual({ width: 300, height: 200 });
  stop.setEditable(false);
  comment.setVisible(true);
  expect(comment.textarea_).toBeNull();
  stop.setEditable(true);
  comment.setVisible(false);
  expect(comment.getBubbleSize()).toEqual({ width: 300, height: 200 });
});

describe("a mutator", () => {
  let count: number;
  let shaped: BlockSvg;

  beforeEach(async () => {
    count = 1;
    const members = {
      init(this: Block) {
        this.jsonInit({ previousStatement: null, nextStatement: null });
        this.setMutator(new Mutator(["stop"]));
      },
      mutationToDom() {
        const mutation = createXmlElement("mutation");
        mutation.setAttribute("count", String(count));
        return mutation;
      },
      domToMutation: (mutation: Element) => {
        count = Number(mutation.getAttribute("count"));
      },
      decompose(nested: WorkspaceSvg) {
        load(nested, block("start", "root"));
        return find(nested, "root");
      },
      compose: (root: Block) => {
        count = root.getDescendants(false).length;
      },
    };
    Blocks.shaped = members;
    load(workspace, `<block type="shaped" id="shaped" ${at(400, 400)}/>`);
    shaped = find(workspace, "shaped");
    await settle();
    new Hand("touch").tap(shaped.getSvgRoot().querySelector(".tessaryIconGroup") as Element);
    await settle();
  });

  const rootOf = () => (shaped.mutator as Mutator).rootBlock_ as BlockSvg;

  const pressPart = () => {
    const palette = document.querySelector(".tessaryBubbleCanvas .tessaryFlyout .tessaryPath") as Element;
    const { left, top } = palette.getBoundingClientRect();
    return new Hand("touch").press({ x: left + 8, y: top + 8 });
  };

  test("opens without a step that would undo its own construction", () => {
    expect(rootOf().workspace.hasUndoStack()).toBe(false);
  });

  test("takes a part back that is dropped outside", async () => {
    const hand = pressPart().moveTo({ x: 900, y: 550 });
    // By now the small editor has heard of the new part.
    await settle();
    hand.release();
    await settle();
    expect(rootOf().workspace.getAllBlocks()).toHaveLength(1);
  });

  test("reshapes its block by what is dragged in, as one step of undo", async () => {
    const end = rootOf().svgPath_.getBoundingClientRect();
    const events = await newsOf(workspace, () =>
      pressPart()
        .moveTo({ x: end.right + 8, y: end.top + 20 })
        .release(),
    );
    expect(events).toEqual(['change mutation <mutation count="2"/>']);
    workspace.undo(false);
    expect(count).toBe(1);
    expect(shaped.mutator?.isVisible()).toBe(false);
  });

  test("gives its parts into the hand at any zoom, from right to left too", async () => {
    const options = { rtl: true, zoom: { startScale: 0.5 } };
    workspace = await openProject(`<block type="shaped" id="shaped" ${at(400, 400)}/>`, options);
    shaped = find(workspace, "shaped");
    shaped.mutator?.setVisible(true);
    const palette = rootOf().workspace.getFlyout() as Flyout;
    const [original] = palette.getWorkspace().getTopBlocks();
    const leftOf = (block: BlockSvg) => block.getSvgRoot().getBoundingClientRect().left;
    expect(leftOf(palette.createBlock(original))).toBeCloseTo(leftOf(original), 0);
  });

  test("leaves nothing switched off when the block can't be built", async () => {
    const failure = new Error("no such shape");
    shaped.compose = () => {
      throw failure;
    };
    const mutator = shaped.mutator as Mutator;
    expect(() => mutator.workspaceChanged_()).toThrow(failure);
    expect([shaped.rendered, Events.getGroup()]).toEqual([true, ""]);
  });

  test("closes when its block can't be edited any more", () => {
    const close = vi.spyOn(shaped.mutator as Mutator, "setVisible");
    shaped.setEditable(false);
    expect(close).toHaveBeenCalledWith(false);
    expect(() => part("tessaryMutatorBackground")).toThrow();
    new Hand().tap(shaped.getSvgRoot().querySelector(".tessaryIconGroup") as Element);
    expect(() => part("tessaryMutatorBackground")).toThrow();
  });
});

test("reconnect plugs a block back into an input that was built anew", () => {
  load(workspace, block("repeat", "old", block("end")), block("repeat", "new", block("forever")));
  const child = find(workspace, "end").previousConnection;
  expect(Mutator.reconnect(child, find(workspace, "new"), "SUBSTACK")).toBe(false);
  child?.disconnect();
  expect(Mutator.reconnect(child, find(workspace, "new"), "SUBSTACK")).toBe(true);
  expect(find(workspace, "end").getParent()).toBe(find(workspace, "new"));
  find(workspace, "end").dispose();
  expect(Mutator.reconnect(child, find(workspace, "old"), "SUBSTACK")).toBe(false);
});
