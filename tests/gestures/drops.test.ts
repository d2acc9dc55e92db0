import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { Coordinate } from "../../src/core/base/coordinate";
import type { BlockSvg } from "../../src/core/view/block/block_svg";
import type { RenderedConnection } from "../../src/core/view/block/rendered_connection";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { bodyOf, openEditor, openStackedEditor, program } from "../support/editor";
import { Hand } from "../support/gestures";
import { at, block, find, load, settle, stack } from "../support/test_blocks";

let workspace: WorkspaceSvg;
/** What the hands' own clock shows. */
let now: number;

beforeEach(() => {
  now = 0;
  vi.spyOn(performance, "now").mockImplementation(() => now);
});

afterEach(() => settle());

type End = "start" | "end" | "mouth";

function connectionAt(id: string, end: End): RenderedConnection {
  const { previousConnection, nextConnection, getFirstStatementConnection } = find(workspace, id);
  const ends = { start: previousConnection, end: nextConnection };
  const connection = end === "mouth" ? getFirstStatementConnection.call(find(workspace, id)) : ends[end];
  return connection as RenderedConnection;
}

const placeOf = (id: string, end: End) => connectionAt(id, end).getDrawnPlace();

/** Leads an end of the held block straight to where an end of another one is now, or so many pixels beside. */
function lead(hand: Hand, [id, end]: [string, End], goal: [string, End], dx = 0, dy = 0): Hand {
  const from = placeOf(id, end);
  const to = placeOf(...goal);
  return hand.move(to.x - from.x + dx, to.y - from.y + dy, 20);
}

const hold = (id: string) => new Hand().press(bodyOf(find(workspace, id)));

/** What the preview hangs on, or holds. */
function shownAt(): string | undefined {
  const marker = workspace
    .getAllBlocks(false)
    .find(
      (one: BlockSvg) => one.isInsertionMarker() && one.getSvgRoot().getAttribute("visibility") === "visible",
    );
  return (
    marker && `${marker.getParent()?.id}[${marker.getFirstStatementConnection()?.targetBlock()?.id ?? ""}]`
  );
}

describe.each([
  ["from left to right", openEditor],
  ["from top to bottom", openStackedEditor],
])("in a program %s", (_name, open) => {
  const MOUTH = stack(block("forward", "c"), block("stop", "d"));
  const PROGRAM = stack(
    block("start", "start", "", at(250, 40)),
    block("forward", "a"),
    block("repeat", "b", MOUTH),
    block("stop", "e"),
  );

  async function show(dragged: string): Promise<void> {
    if (!workspace?.rendered || !workspace.getInjectionDiv()?.isConnected) workspace = open();
    workspace.clear();
    load(workspace, PROGRAM, dragged);
    await settle();
  }

  beforeEach(() => {
    workspace = open();
  });

  test("a block lands where a quick hand leads it, whatever gives way meanwhile", async () => {
    const drops: [string, End, [string, End], string][] = [
      ["stop", "start", ["start", "end"], "start new a b[c d] e"],
      ["stop", "start", ["a", "end"], "start a new b[c d] e"],
      ["stop", "start", ["b", "mouth"], "start a b[new c d] e"],
      ["stop", "start", ["c", "end"], "start a b[c new d] e"],
      ["stop", "start", ["d", "end"], "start a b[c d new] e"],
      ["stop", "start", ["b", "end"], "start a b[c d] new e"],
      ["stop", "start", ["e", "end"], "start a b[c d] e new"],
      ["repeat", "start", ["e", "end"], "start a b[c d] e new"],
      ["repeat", "mouth", ["a", "start"], "start new[a b[c d] e]"],
      ["repeat", "mouth", ["b", "start"], "start a new[b[c d] e]"],
      ["repeat", "mouth", ["c", "start"], "start a b[new[c d]] e"],
      ["repeat", "mouth", ["e", "start"], "start a b[c d] new[e]"],
    ];
    for (const [type, end, goal, expected] of drops) {
      for (const [x, y] of [
        [20, 20],
        [20, 450],
      ]) {
        for (const beside of [-6, 6]) {
          await show(block(type, "new", "", at(x, y)));
          lead(hold("new"), ["new", end], goal, beside, beside).release();
          expect(program(workspace)).toBe(expected);
        }
      }
    }
  });

  test("a block taken out of a loop lands where its hand saw the goal, though the loop closes behind it", async () => {
    for (const [rest, duration] of [
      [0, 0],
      [0, 500],
      [700, 0],
    ]) {
      await show(block("stop", "other", "", at(20, 450)));
      const hand = hold("d");
      if (rest) hand.move(5, 5);
      now += rest;
      const way = Coordinate.difference(placeOf("b", "end"), placeOf("d", "start"));
      for (let step = 0; step < 20; step++) {
        now += duration / 20;
        hand.move(way.x / 20, way.y / 20, 1);
      }
      hand.release();
      expect(program(workspace), `after ${rest} ms, in ${duration} ms`).toContain("start a b[c] d e");
    }
  });

  test("a block stays around the row that a slow hand follows, and a quick one goes on to the next place", async () => {
    for (const [pause, expected] of [
      [0, "start a b[new[c d]] e"],
      [400, "start a new[b[c d] e]"],
    ] as const) {
      await show(block("repeat", "new", "", at(20, 450)));
      const inner = placeOf("c", "start");
      const hand = lead(hold("new"), ["new", "mouth"], ["b", "start"]);
      expect(shownAt()).toBe("a[b]");
      now += pause;
      const outer = connectionAt("b", "start");
      hand.move(inner.x - outer.x_, inner.y - outer.y_, 10).release();
      expect(program(workspace)).toBe(expected);
    }
  });

  test("a hand that trembles between two places sees the preview stand still", async () => {
    await show(block("stop", "new", "", at(20, 450)));
    const [one, other] = [placeOf("start", "end"), placeOf("a", "end")];
    const hand = lead(
      hold("new"),
      ["new", "start"],
      ["start", "end"],
      (other.x - one.x) / 2,
      (other.y - one.y) / 2,
    );
    // On its first way across it may choose the other place.
    hand.move(5, 5).move(-10, -10);
    const shown = new Set([shownAt()]);
    for (const way of [10, -10, 10, -10]) {
      hand.move(way, way, 3);
      now += 100;
      shown.add(shownAt());
    }
    expect(shown.size).toBe(1);
    hand.release();
  });

  test("a row that can't go on lets the block glow that it will push out", async () => {
    await show(stack(block("forward", "new", "", at(20, 450)), block("forever", "last")));
    const hand = lead(hold("new"), ["new", "start"], ["a", "end"]);
    expect(shownAt()).toBeUndefined();
    expect(find(workspace, "b").getSvgRoot().classList.contains("tessaryReplaceable")).toBe(true);
    hand.release();
    expect(program(workspace)).toBe("b[c d] e, start a new last");
  });

  test("the places are where they are drawn, after previews that came and went", async () => {
    const frame = block("frame", "frame", '<shadow type="stop"/>', at(20, 300));
    await show(frame + block("repeat", "new", "", at(20, 450)));
    const hand = lead(hold("new"), ["new", "start"], ["frame", "mouth"]);
    expect(shownAt()).toBe("frame[]");
    lead(hand, ["new", "mouth"], ["a", "start"]).move(150, 150, 20).move(-150, -150, 20).release();
    const connections = workspace.getAllBlocks(false).flatMap((one) => one.getConnections_(false));
    for (const connection of connections) {
      const { x, y } = connection.getDrawnPlace();
      expect([connection.x_, connection.y_]).toEqual([expect.closeTo(x), expect.closeTo(y)]);
    }
  });
});
