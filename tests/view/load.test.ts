import { beforeEach, expect, it, vi } from "vitest";
import * as Events from "../../src/core/model/events";
import * as Xml from "../../src/core/model/xml";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { openEditor } from "../support/editor";
import { Hand } from "../support/gestures";
import { at, block, find, load, settle, stack } from "../support/test_blocks";

let workspace: WorkspaceSvg;

beforeEach(() => {
  workspace = openEditor();
});

it("leaves nothing of a stack that can't be built, and goes on working", async () => {
  const broken = '<block type="stop"><next><block type="nope"/></next></block>';
  expect(() => load(workspace, block("repeat", "good"), broken)).toThrow('Error: Unknown block type "nope".');
  expect(workspace.getTopBlocks().map(({ id }) => id)).toEqual(["good"]);
  expect(workspace.getCanvas().children).toHaveLength(1);
  expect(workspace).toHaveProperty("resizesEnabled_", true);
  expect([Events.getGroup(), Events.isEnabled()]).toEqual(["", true]);
  await settle();
  const connection = find(workspace, "good").nextConnection;
  expect(connection?.inDB_).toBe(true);
});

it("lets others find a block that an undo took out of a new tree at once", async () => {
  load(workspace, block("repeat", "r"), block("stop", "s", "", at(300, 300)));
  const stop = find(workspace, "s");
  await settle();
  find(workspace, "r").getFirstStatementConnection()?.connect(stop.previousConnection);
  await settle();
  find(workspace, "r").dispose();
  await settle();
  workspace.undo(false);
  workspace.undo(false);
  await settle();
  expect(find(workspace, "s").previousConnection?.inDB_).toBe(true);
});

it("draws every block once", () => {
  load(workspace, block("stop", "a"));
  const render = vi.spyOn(Object.getPrototypeOf(find(workspace, "a")), "render");
  load(workspace, stack(block("start"), block("repeat", "r", block("forward")), block("stop")));
  // Four blocks, and the numbers in two of them.
  expect(render).toHaveBeenCalledTimes(6);
});

it("puts a second project below the first", () => {
  load(workspace, block("stop", "a", "", at(40, 20)), block("stop", "b", "", at(70, 90)));
  const box = workspace.getBlocksBoundingBox();
  const xml = Xml.textToDom(
    `<xml>${block("stop", "c", "", at(100, 50))}${block("stop", "d", "", at(130, 80))}</xml>`,
  );
  expect(Xml.appendDomToWorkspace(xml, workspace)).toEqual(["c", "d"]);
  const [c, d] = ["c", "d"].map((id) => find(workspace, id).getRelativeToSurfaceXY());
  expect(c).toMatchObject({ x: box.x, y: box.y + box.height + 12 });
  expect([d.x - c.x, d.y - c.y]).toEqual([30, 30]);
});

it("opens another project in place of the present one in one step to undo, also while a block is in the hand", () => {
  load(workspace, block("stop", "a"));
  new Hand().press(find(workspace, "a").getSvgRoot()).move(50, 50);
  const xml = Xml.textToDom(`<xml>${block("start", "b")}</xml>`);
  const ids = () => workspace.getTopBlocks().map(({ id }) => id);
  expect([Xml.clearWorkspaceAndLoadFromXml(xml, workspace), ids()]).toEqual([["b"], ["b"]]);
  workspace.undo(false);
  expect(ids()).toEqual(["a"]);
  workspace.undo(true);
  expect(ids()).toEqual(["b"]);
});
