/*
 * Checks how connections join blocks, what they refuse, and which targets a dragged connection may
 * take. Stacks are written as short texts: a bar separates stacks and parentheses hold what sits
 * in an input. `build` turns such a text into blocks, `connectionOf` finds a connection by block
 * and name, and `stacksOf` writes the workspace back for comparison. Events arrive late, so tests
 * that look at undo steps or listeners flush first.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { Tessary } from "../../src/core/base/tessary";
import { Connection } from "../../src/core/model/connection";
import * as Events from "../../src/core/model/events";
import { Workspace } from "../../src/core/model/workspace";
import { find, flush, listen, load } from "../support/projects";
import { block } from "../support/test_blocks";
import { build, connectionOf, stacksOf } from "./stacks";

let workspace: Workspace;

beforeEach(() => {
  workspace = new Workspace();
});

afterEach(() => workspace.dispose());

/**
 * The side named first makes the call, and this matters for refusals: joining p1.in to t1.output
 * reports what the input expected, while the reverse reports the output.
 */
function connect(parent: string, child: string): void {
  connectionOf(workspace, parent).connect(connectionOf(workspace, child));
}

describe("a join", () => {
  // Columns are title, stacks before, the two connections and stacks after. In the first row s3
  // takes the place of s2 below s1, and s2 goes to the end of the new stack, below s4. In the
  // wrapping rows the block with the input also takes the place of what it wraps: c1 around s2
  // hangs below s1.
  it.each([
    ["splices a stack in", "s1 s2 | s3 s4", "s1.next", "s3.previous", "s1 s3 s4 s2"],
    ["pushes out what a last block can't take", "s1 s2 | s3 e1", "s1.next", "s3.previous", "s1 s3 e1 | s2"],
    ["pushes out what doesn't fit below", "s1 d1 | k1", "s1.next", "k1.previous", "d1 | s1 k1"],
    ["pushes out a value", "p1(v1) | v2", "p1.in", "v2.output", "p1(v2) | v1"],
    ["wraps the rest of a stack", "s1 s2 s3 | c1", "c1.in", "s2.previous", "s1 c1(s2 s3)"],
    ["wraps in front of what it held", "s1 s2 | c1(s3)", "c1.in", "s2.previous", "s1 c1(s2 s3)"],
    ["wraps inside another block", "c1(s1) | c2 s2", "c2.in", "s1.previous", "c1(c2(s1) s2)"],
    ["wraps with a block from below", "s1 s2 c1 s3", "c1.in", "s2.previous", "s1 c1(s2) s3"],
    ["wraps where the first input held the stack", "c1(s1 c2)", "c2.in", "s1.previous", "c1(c2(s1))"],
    ["leaves a wrapper that can't hang there", "s1 s2 | h1", "h1.in", "s2.previous", "h1(s2) | s1"],
    ["leaves a wrapper that doesn't fit there", "k1 s1 | d1", "d1.in", "s1.previous", "d1(s1) | k1"],
    ["brings a block to the front inside", "c1(s1 s2)", "c1.in", "s2.previous", "c1(s2 s1)"],
    ["takes a block in from below", "c1 s1", "c1.in", "s1.previous", "c1(s1)"],
  ])("%s", async (_what, stacks, parent, child, after) => {
    build(workspace, stacks);
    const before = stacksOf(workspace);
    await flush();
    // Building the stacks is recorded too. Clearing after the flush leaves the join as the one
    // step that can be undone.
    workspace.clearUndo();
    // A join may move several blocks. The group ties their events together, so a single undo
    // restores the old stacks and a single redo repeats the join.
    Events.inNewGroup(() => connect(parent, child));
    expect(stacksOf(workspace)).toBe(after);
    await flush();
    workspace.undo(false);
    expect(stacksOf(workspace)).toBe(before);
    workspace.undo(true);
    expect(stacksOf(workspace)).toBe(after);
  });

  it("tells listeners of each moved block once", async () => {
    build(workspace, "s1 s2 | s3 s4");
    await flush();
    const events = listen(workspace) as Events.BlockMove[];
    Events.inNewGroup(() => connect("s1.next", "s3.previous"));
    await flush();
    // On its way s2 is taken off s1 and hung below s4, yet listeners get one event from s1 to s4.
    // The old parent of s3 is undefined because it began as a top block.
    expect(events.map((event) => [event.blockId, event.oldParentId, event.newParentId])).toEqual([
      ["s2", "s1", "s4"],
      ["s3", undefined, "s1"],
    ]);
  });

  // A join that would close a loop gets the same message as a block joined to itself. Wrapping s1
  // with the c1 below it fails because s1 is at the top; among the joins above, "s1 s2 c1 s3"
  // works since c1 can take the place of s2 below s1.
  it.each([
    ["s1", "s1.next", "s1.previous", "Attempted to connect a block to itself."],
    ["s1 s2", "s2.next", "s1.previous", "Attempted to connect a block to itself."],
    ["s1 c1", "c1.in", "s1.previous", "Attempted to connect a block to itself."],
    ["v1(v2)", "v2.in", "v1.output", "Attempted to connect a block to itself."],
    ["s1 | s2", "s1.next", "s2.next", "Attempt to connect incompatible types."],
    [
      "p1 | t1",
      "p1.in",
      "t1.output",
      'Connection checks failed. Input "SECONDS" connection on "forward" block (id="p1") expected Number, found String',
    ],
    [
      "p1 | t1",
      "t1.output",
      "p1.in",
      'Connection checks failed. Output Connection of "word" block (id="t1") expected String, found Number',
    ],
  ])("is refused: %s, %s to %s", (stacks, from, to, message) => {
    build(workspace, stacks);
    // An Error object compares the whole message, where a string would accept a part of it. The
    // stacks are read afterwards to show that a refusal moves nothing.
    expect(() => connect(from, to)).toThrow(new Error(message));
    expect(stacksOf(workspace)).toBe(stacks);
  });

  it("is refused across workspaces and below a shadow", () => {
    build(workspace, "p1 | v1 | v2");
    const other = new Workspace();
    build(other, "v3");
    expect(() => connectionOf(workspace, "p1.in").connect(connectionOf(other, "v3.output"))).toThrow(
      "Blocks not on same workspace.",
    );
    workspace.getBlockById("v1")?.setShadow(true);
    expect(() => connect("v1.in", "v2.output")).toThrow("Connecting non-shadow to shadow block.");
    // Null is accepted while p1.in is empty. Once v1 hangs there, the same call throws, so the
    // order of these steps matters.
    expect(() => connectionOf(workspace, "p1.in").connect(null)).not.toThrow();
    connect("p1.in", "v1.output");
    expect(() => connectionOf(workspace, "p1.in").connect(null)).toThrow("Target connection is null.");
  });

  it("bumps a displaced block within the same action, but not while an undo runs", () => {
    // The bump waits for a timer, so the fake clock has to be in place before the first join.
    vi.useFakeTimers();
    const groups: string[] = [];
    vi.spyOn(Connection.prototype, "bumpAwayFrom_").mockImplementation(() => groups.push(Events.getGroup()));
    build(workspace, "p1(v1) | v2 | v3");
    // This join displaces v1, and its bump must run in the group "join" although "later" is open
    // by the time the timer fires. The next join displaces v2 without undo, so it adds no second
    // entry.
    Events.withGroup("join", () => connect("p1.in", "v2.output"));
    Events.withoutUndo(() => connect("p1.in", "v3.output"));
    Events.setGroup("later");
    vi.runAllTimers();
    expect([groups, Events.getGroup()]).toEqual([["join"], "later"]);
    // The group is shared by the whole events module; left open, it would reach into the following
    // tests.
    Events.setGroup(false);
  });
});

it("takes off a block that no longer fits", () => {
  build(workspace, "p1(v1)");
  const input = connectionOf(workspace, "p1.in");
  // One shared type is enough to keep v1 in place. With "Colour" alone nothing matches, and v1
  // becomes a stack of its own.
  input.setCheck(["Colour", "Number"]);
  expect(stacksOf(workspace)).toBe("p1(v1)");
  input.setCheck("Colour");
  expect(stacksOf(workspace)).toBe("p1 | v1");
});

describe("a dragged connection", () => {
  // Dragging is stricter than joining. An empty c1 may not slip between s1 and s2 by its previous
  // connection, but it may once it holds s3. The last column gives the reason for each answer.
  it.each([
    ["s1 s2 | c1", "c1.previous", "s1.next", false, "an empty c-shaped block wraps instead"],
    ["s1 s2 | c1", "c1.previous", "s2.next", true, "it may end the stack"],
    ["s1 s2 | c1(s3)", "c1.previous", "s1.next", true, "a full one may go between"],
    ["s1 s2 | e1", "e1.previous", "s1.next", false, "a last block pushes nothing out"],
    ["s1 e2 | e1", "e1.previous", "s1.next", true, "but replaces another last block"],
    ["s1 s2 | c1", "c1.in", "s2.previous", true, "wraps anywhere"],
    ["s1 s2 | d1", "d1.in", "s2.previous", false, "but only where it fits"],
    ["s1 s2 | d1", "d1.in", "s1.previous", true, "or where nothing is above"],
    ["s1 s2 | h1", "h1.in", "s2.previous", false, "without a previous connection only whole stacks"],
    ["s1 s2 | s3", "s3.next", "s2.previous", false, "a stack goes on a top block only"],
    ["s1 s2 | s3", "s3.next", "s1.previous", true, "on its top"],
    ["p1 | v1", "p1.in", "v1.output", false, "no value is pulled into a dragged block"],
    ["p1(v1) | v2", "v2.output", "p1.in", true, "a value may replace another"],
  ])("over %s: %s to %s is %s, since %s", (stacks, dragged, candidate, allowed) => {
    build(workspace, stacks);
    // So that "d1" fits nowhere but at the top.
    workspace.getBlockById("s1")?.setNextStatement(true, stacks.includes("d1") ? "S" : null);
    const connection = connectionOf(workspace, dragged);
    expect(connection.isConnectionAllowed(connectionOf(workspace, candidate))).toBe(allowed);
  });

  it("passes over its own stack, insertion markers and values that stay", () => {
    build(workspace, "s1 | s2 | p1(v1) | v2");
    const allows = (dragged: string, candidate: string) =>
      connectionOf(workspace, dragged).isConnectionAllowed(connectionOf(workspace, candidate));
    // This list is shared by all workspaces. Emptying it and asking again shows that the list
    // alone caused the refusal, and keeps it from affecting later tests.
    Tessary.draggingConnections_ = [connectionOf(workspace, "s1.next")];
    expect(allows("s2.previous", "s1.next")).toBe(false);
    Tessary.draggingConnections_ = [];
    expect(allows("s2.previous", "s1.next")).toBe(true);
    workspace.getBlockById("s1")?.setInsertionMarker(true);
    expect(allows("s2.previous", "s1.next")).toBe(false);
    // v2 could replace v1 only by pushing it out, which a block that can't be moved rules out.
    workspace.getBlockById("v1")?.setMovable(false);
    expect(allows("v2.output", "p1.in")).toBe(false);
  });
});

it("takes a default value away that it no longer accepts, and brings no other", async () => {
  load(workspace, block("forward", "p"));
  await flush();
  workspace.clearUndo();
  const slot = find(workspace, "p").getInput("SECONDS")?.connection;
  const blocks = () => workspace.getAllBlocks().map(({ type }) => type);
  slot?.setCheck("String");
  expect(blocks()).toEqual(["forward"]);
  const word = workspace.newBlock("word");
  slot?.connect(word.outputConnection);
  // Disposing of the word empties the slot again, the moment at which a default value could come
  // back.
  word.dispose();
  expect(blocks()).toEqual(["forward"]);
  await flush();
  // Going back through the whole undo stack must not bring the default value back either.
  while (workspace.hasUndoStack()) workspace.undo(false);
  expect(blocks()).toEqual(["forward"]);
});
