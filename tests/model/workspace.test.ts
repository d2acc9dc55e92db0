import { afterEach, beforeEach, expect, it, vi } from "vitest";
import * as Events from "../../src/core/model/events";
import { Workspace } from "../../src/core/model/workspace";
import * as Xml from "../../src/core/model/xml";
import { find, flush, isQuiet, listen, load } from "../support/projects";
import { at, block } from "../support/test_blocks";
import { build, connectionOf, stacksOf } from "./stacks";

let workspace: Workspace;

beforeEach(() => {
  workspace = new Workspace();
});

afterEach(() => workspace.dispose());

it("undoes one action at a time, whatever it consisted of", async () => {
  build(workspace, "s1 | s2 | s3");
  await flush();
  workspace.clearUndo();
  const places = () =>
    [1, 2, 3].map((n) => workspace.getBlockById(`s${n}`)?.getRelativeToSurfaceXY().x).join("");
  const move = (id: string) => workspace.getBlockById(id)?.moveBy(1, 0);
  Events.inNewGroup(() => ["s1", "s2"].map(move));
  Events.inNewGroup(() => ["s3", "s1"].map(move));
  move("s2");
  move("s3");
  await flush();
  const seen = [places()];
  for (const redo of [false, false, false, false, false, true, true, true, true, true]) {
    workspace.undo(redo);
    seen.push(places());
    await flush();
  }
  expect(seen.join(" ")).toBe("222 221 211 110 000 000 110 211 221 222 222");
});

it("redoes what happened to a block that was cut and pasted at once", async () => {
  const [id] = load(workspace, block("math_number"));
  await flush();
  const number = () => find(workspace, id);
  Events.inNewGroup(() => {
    number().setFieldValue("1", "NUM");
    const copy = Xml.blockToDom(number());
    number().dispose();
    Xml.domToBlock(copy, workspace);
    number().setFieldValue("2", "NUM");
  });
  workspace.undo(false);
  expect(number().getFieldValue("NUM")).toBe("0");
  workspace.undo(true);
  expect(number().getFieldValue("NUM")).toBe("2");
});

// A unit to the right counts as a 19th of a unit to the bottom: both times the fraction would decide.
it.each([
  { name: "left to right", RTL: false, way: [170, -9 + 0.11] },
  { name: "right to left", RTL: true, way: [191.5, 10] },
])("keeps the order of its stacks in a saved project, $name", ({ RTL, way: [x, y] }) => {
  workspace.RTL = RTL;
  load(workspace, block("stop", "a", "", at(100, 200)), block("stop", "b", "", at(100, 200)));
  find(workspace, "b").moveBy(x, y);
  const order = () => workspace.getTopBlocks(true).map(({ id }) => id);
  const before = order();
  Xml.clearWorkspaceAndLoadFromXml(Xml.workspaceToDom(workspace), workspace);
  expect(order()).toEqual(before);
});

it("undoes a drag that ended where it began again after a redo", async () => {
  build(workspace, "s1 s2");
  await flush();
  workspace.clearUndo();
  Events.setGroup("drag");
  workspace.getBlockById("s2")?.unplug();
  // The pointer rests, and the listeners hear of the first half.
  await flush();
  connectionOf(workspace, "s1.next").connect(connectionOf(workspace, "s2.previous"));
  await flush();
  Events.setGroup(false);
  for (const redo of [false, true, false, true]) {
    workspace.undo(redo);
    expect(stacksOf(workspace)).toBe("s1 s2");
  }
});

it("remembers a limited number of changes, and none that came before it was told to forget", async () => {
  workspace.MAX_UNDO = 3;
  build(workspace, "s1 | s2 | s3 | s4");
  await flush();
  expect(workspace.undoStack_.map((event) => event.blockId)).toEqual(["s2", "s3", "s4"]);
  const events = listen(workspace);
  build(workspace, "s5");
  workspace.clearUndo();
  await flush();
  expect([events.length, workspace.hasUndoStack()]).toEqual([1, false]);
});

it("has nothing to undo once it is disposed of", async () => {
  build(workspace, "s1");
  await flush();
  workspace.dispose();
  expect(() => workspace.undo(false)).not.toThrow();
});

it("is cleared in one step, without a failure leaving anything switched", async () => {
  build(workspace, "s1 s2 | c1(s3)");
  await flush();
  const events = listen(workspace);
  workspace.clear();
  workspace.clear();
  await flush();
  expect(events.map((event) => event.type)).toEqual(["delete", "delete"]);
  workspace.undo(false);
  expect(stacksOf(workspace)).toBe("c1(s3) | s1 s2");

  const block = workspace.getTopBlocks()[0];
  const dispose = vi.spyOn(block, "dispose").mockImplementation(() => {
    throw new Error("stuck");
  });
  expect(() => workspace.clear()).toThrow("stuck");
  expect([workspace.isClearing, isQuiet()]).toEqual([false, true]);
  dispose.mockRestore();
});

it("can't be found once it is disposed", () => {
  expect(Workspace.getById(workspace.id)).toBe(workspace);
  workspace.dispose();
  expect(Workspace.getById(workspace.id)).toBeNull();
});
