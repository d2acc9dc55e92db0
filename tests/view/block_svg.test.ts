import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { makers } from "../../src/core/base/makers";
import { Tessary } from "../../src/core/base/tessary";
import * as Events from "../../src/core/model/events";
import type { BlockSvg } from "../../src/core/view/block/block_svg";
import { uncoverBlocks } from "../../src/core/view/places/free_place";
import type { Grid } from "../../src/core/view/workspace/grid";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { openEditor } from "../support/editor";
import { at, block, find, load, number, settle, slotBlock, stack } from "../support/test_blocks";

let workspace: WorkspaceSvg;
let events: Events.Abstract[];

beforeEach(() => {
  workspace = openEditor();
  events = [];
  workspace.addChangeListener((event) => events.push(event));
});

afterEach(() => {
  Tessary.selected = null;
  expect([Events.isEnabled(), Events.getGroup()]).toEqual([true, ""]);
});

function placeOf(id: string): [number, number] {
  const { x, y } = find(workspace, id).getRelativeToSurfaceXY();
  return [x, y];
}

/** Every connection that others can find stands where its block's drawing has it. */
function expectConnectionsInPlace(): void {
  for (const each of workspace.getAllBlocks(false) as BlockSvg[]) {
    const { x, y } = each.getRelativeToSurfaceXY();
    for (const connection of each.getConnections_(false)) {
      const offset = connection.offsetInBlock_;
      expect([connection.x_, connection.y_]).toEqual([x + offset.x, y + offset.y]);
      expect(connection.inDB_).toBe(true);
    }
  }
}

describe("selection", () => {
  test("a change is one event, and a default number stands for its block", async () => {
    load(workspace, block("forward", "a"), block("forward", "b"));
    const [a, b] = [find(workspace, "a"), find(workspace, "b")];
    a.select();
    a.select();
    await settle();
    events.length = 0;
    slotBlock(b)?.select();
    await settle();
    expect(events.map((event) => event.toJson())).toMatchObject([
      { type: "ui", element: "selected", newValue: "b" },
    ]);
    expect(Tessary.selected).toBe(b);
    expect([a, b].map((each) => each.getSvgRoot().classList.contains("tessarySelected"))).toEqual([
      false,
      true,
    ]);
  });
});

describe("connecting", () => {
  test("a displaced block moves aside, in the same undo step", async () => {
    load(
      workspace,
      stack(block("forward", "a", "", at(100, 200)), block("forward", "b")),
      block("forever", "f"),
    );
    await settle();
    workspace.clearUndo();
    Events.inNewGroup(() =>
      find(workspace, "a").nextConnection?.connect(find(workspace, "f").previousConnection),
    );
    await settle();
    expect(find(workspace, "b").getParent()).toBeNull();
    expect(placeOf("b")).toEqual([212, 248]);
    expectConnectionsInPlace();
    workspace.undo(false);
    expect(find(workspace, "b").getParent()?.id).toBe("a");
    await settle();
    expectConnectionsInPlace();
  });

  test("a block that leaves its stack stays where it was", async () => {
    load(workspace, stack(block("start", "a", "", at(40, 100)), block("forward", "b"), block("stop", "c")));
    await settle();
    find(workspace, "b").unplug();
    expect(placeOf("b")).toEqual([108, 100]);
    expect(find(workspace, "b").getSvgRoot().parentNode).toBe(workspace.getCanvas());
    expectConnectionsInPlace();
  });
});

describe("reshaping", () => {
  test("what a drawn block gets later is found in its place", async () => {
    load(workspace, block("repeat", "a", block("stop", "b"), at(300, 100)));
    await settle();
    const drawn = find(workspace, "a");
    drawn.removeInput("SUBSTACK");
    // It would look connected.
    expect(placeOf("b")).toEqual([412, 148]);
    drawn.setPreviousStatement(false);
    drawn.setOutput(true);
    drawn.setNextStatement(false);
    drawn.setNextStatement(true);
    drawn.appendStatementInput("SUBSTACK");
    expectConnectionsInPlace();
  });
});

describe("collapsing", () => {
  test("what was hidden is found again where the block has moved to", async () => {
    load(workspace, block("repeat", "a", stack(block("forward", "b"), block("stop", "c")), at(100, 100)));
    await settle();
    const drawn = find(workspace, "a");
    drawn.setCollapsed(true);
    expect(drawn.toString().length).toBeLessThanOrEqual(30);
    expect(find(workspace, "b").getSvgRoot().style.display).toBe("none");
    expect(find(workspace, "b").previousConnection?.inDB_).toBe(false);
    drawn.moveBy(300, 0);
    drawn.setCollapsed(false);
    const { x_, y_ } = find(workspace, "b").previousConnection ?? {};
    expect([x_, y_]).toEqual([424, 168]);
    expect(drawn.inputList.map((input) => input.name)).not.toContain("_TEMP_COLLAPSED_INPUT");
    expectConnectionsInPlace();
  });
});

describe("dragging", () => {
  test("moves the surface alone, until the drop moves the connections", async () => {
    load(workspace, stack(block("forward", "a", "", at(100, 100)), block("forward", "b")));
    await settle();
    const a = find(workspace, "a");
    a.setDragging(true);
    a.moveToDragSurface_();
    expect(placeOf("a")).toEqual([100, 100]);
    a.moveDuringDrag(a.getRelativeToSurfaceXY().translate(50, 20));
    expect(placeOf("b")).toEqual([214, 120]);
    expect(a.nextConnection?.x_).toBe(164);
    expect(Tessary.draggingConnections_).toContain(find(workspace, "b").nextConnection);

    a.moveOffDragSurface_(a.getRelativeToSurfaceXY());
    a.moveConnections_(50, 20);
    a.setDragging(false);
    expect(placeOf("a")).toEqual([150, 120]);
    expect(Tessary.draggingConnections_).toEqual([]);
    expectConnectionsInPlace();
  });
});

describe("grid and neighbours", () => {
  const grid = { shouldSnap: () => true, getSpacing: () => 20 } as Grid;

  test.each([
    [0, 0, 10, 10],
    [20, 20, 30, 30],
    [-10, 50, -10, 50],
    [3.7, 10, 9.7, 10],
    [9.7, 10, 9.7, 10],
  ])("a block at %d,%d snaps to %d,%d", (x, y, snappedX, snappedY) => {
    vi.spyOn(workspace, "getGrid").mockReturnValue(grid);
    load(workspace, block("stop", "a", "", at(0, 0)));
    const drawn = find(workspace, "a");
    drawn.moveBy(x, y);
    drawn.snapToGrid();
    expect(placeOf("a")).toEqual([snappedX, snappedY]);
  });

  test.each([
    ["the block that could follow moves aside", "", [212, 148]],
    ["a fixed one stays and the other moves", 'movable="false"', [194, 100]],
  ])("%s", async (_name, attributes, place) => {
    const follower = block("stop", "b", "", `${at(194, 100)} ${attributes}`);
    load(workspace, block("stop", "a", "", at(100, 100)), follower);
    await settle();
    find(workspace, "a").bumpNeighbours_();
    expect(placeOf("b")).toEqual(place);
    expect(placeOf("a")).toEqual(attributes ? [148, 52] : [100, 100]);
    expectConnectionsInPlace();
  });

  test("a block that moves aside hides no other one", async () => {
    const [follower, beyond] = [block("stop", "b", "", at(194, 100)), block("stop", "c", "", at(215, 150))];
    load(workspace, block("stop", "a", "", at(100, 100)), follower, beyond);
    await settle();
    find(workspace, "a").bumpNeighbours_();
    expect([placeOf("a"), placeOf("c")]).toEqual([
      [100, 100],
      [215, 150],
    ]);
    expect(placeOf("b")).not.toEqual([194, 100]);
    expect(placeOf("b")).not.toEqual([212, 148]);
  });

  test("what a fraction keeps in sight is hidden once the project is stored", () => {
    load(workspace, block("stop", "a", "", at(100, 100)), block("stop", "b", "", at(110, 100)));
    find(workspace, "b").moveBy(0.4, 0);
    uncoverBlocks(find(workspace, "b"));
    expect(placeOf("b")).not.toEqual([110.4, 100]);
  });

  test("the moves after a drop belong to its undo step, and not to a deleted block", async () => {
    load(
      workspace,
      block("stop", "a", "", at(100, 100)),
      block("stop", "b", "", at(194, 100)),
      block("stop", "c"),
    );
    await settle();
    events.length = 0;
    Events.setGroup("drop");
    find(workspace, "b").scheduleSnapAndBump();
    find(workspace, "c").scheduleSnapAndBump();
    Events.withoutEvents(() => find(workspace, "c").dispose());
    Events.setGroup(false);
    await expect.poll(() => events.map((event) => [event.type, event.group])).toEqual([["move", "drop"]]);
  });
});

describe("disposing", () => {
  test.each([
    ["heals the stack", true],
    ["takes the rest along", false],
  ])("from the middle of a stack, it %s", async (_name, heal) => {
    load(workspace, stack(block("start", "a"), block("forward", "b"), block("stop", "c")));
    await settle();
    events.length = 0;
    const root = find(workspace, "b").getSvgRoot();
    find(workspace, "b").dispose(heal, true);
    await settle();
    expect(workspace.getTopBlocks().map((top) => top.id)).toEqual(["a"]);
    expect(find(workspace, "a").getNextBlock()?.id).toBe(heal ? "c" : undefined);
    expect(root.isConnected).toBe(false);
    expect(events.filter((event) => event.type === "delete")).toHaveLength(1);
  });

  test("a deletion can be undone with the block's comment", async () => {
    const comment = {
      id: "note",
      getText: () => "to the wall",
      getHeightWidth: () => ({ height: 100, width: 200 }),
      getXY: () => ({ x: 5, y: 6 }),
      isPinned: () => true,
      isMinimized: () => false,
      setVisible() {},
      computeIconLocation() {},
      createIcon() {},
      dispose: vi.fn(),
    };
    makers.blockComment = () => comment as never;
    load(workspace, block("stop", "a"));
    find(workspace, "a").setCommentText("to the wall");
    await settle();
    events.length = 0;
    find(workspace, "a").dispose();
    await settle();
    expect(comment.dispose).toHaveBeenCalledOnce();
    expect((events.at(-1) as Events.BlockDelete).oldXml?.querySelector("comment")?.textContent).toBe(
      "to the wall",
    );
  });

  test("clearing leaves nothing behind", async () => {
    load(workspace, stack(block("start"), block("repeat", "r", block("forward"))), number(1, "block"));
    await settle();
    workspace.clear();
    expect(workspace.getCanvas().childElementCount).toBe(0);
    expect(workspace.connectionDBList.flatMap((database) => database?.connections_ ?? [])).toEqual([]);
  });

  test("a long stack goes like a short one", () => {
    const above = 1800;
    const open = '<block type="stop"><next>'.repeat(above);
    load(workspace, open + block("stop") + "</next></block>".repeat(above));
    workspace.clear();
    expect(workspace.blockDB_.size).toBe(0);
  });
});

describe("warnings", () => {
  test("wait for the end of a drag; only the last one for an id counts", async () => {
    load(workspace, block("stop", "a"));
    const isDragging = vi.spyOn(workspace, "isDragging").mockReturnValue(true);
    const drawn = find(workspace, "a");
    drawn.setWarningText("first", "x");
    drawn.setWarningText("second", "x");
    await settle(110);
    expect(drawn.warning).toBeNull();
    isDragging.mockReturnValue(false);
    await settle(110);
    expect(drawn.warning?.getText()).toBe("second");
  });
});
