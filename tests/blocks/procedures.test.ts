import "../../src/blocks_vertical/procedures";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { Msg } from "../../src/core/base/msg";
import type { Block } from "../../src/core/model/block";
import * as Procedures from "../../src/core/model/procedures";
import { Workspace } from "../../src/core/model/workspace";
import * as Xml from "../../src/core/model/xml";
import { englishMessages } from "../../src/msg/messages";
import { openStackedEditor } from "../support/editor";
import { find, load, textOf } from "../support/projects";
import { expectUndoToGiveBackEverything } from "../support/random_edits";
import { call, collapse, definition, editProcedure, reporter, signature, text } from "./procedure_projects";

let workspace: Workspace;

beforeEach(() => {
  vi.useFakeTimers();
  Object.assign(Msg, englishMessages);
  workspace = new Workspace();
});

afterEach(() => {
  vi.runAllTimers();
});

/** The block as people read it, slots in brackets. */
function read(block: Block): string {
  return block.inputList
    .map(({ connection, fieldRow }) => {
      const inside = connection?.targetBlock();
      return connection ? `(${inside ? read(inside) : ""})` : (fieldRow[0]?.getText() ?? "");
    })
    .join("|");
}

it.each([
  ["say %s", "say|()|"],
  ["%b jump %n times", "()|jump|()|times"],
  ["50% of \\%s and \\%n %s", "50% of %s and %n|()|"],
  ["\\%x 😀%s", "%x|😀%s"],
])("reads %j as labels and slots", (procCode, inputs) => {
  const mutation = signature(procCode);
  mutation.setAttribute("proccode", procCode);
  mutation.setAttribute("argumentids", '["a","b"]');
  load(workspace, call("C", mutation));
  expect(read(find(workspace, "C"))).toBe(inputs);
});

it("keeps a signature in its definition where a project holds it as a block of its own", () => {
  load(workspace, definition(signature("go", [{ id: "a" }])));
  const saved = textOf(workspace);
  workspace.clear();
  load(workspace, saved.replace(/(<\/?)shadow/g, "$1block"));
  expect(textOf(workspace)).toBe(saved);
});

it.each([
  { proccode: "%x go" },
  { proccode: "go %s %s" },
  { argumentids: "[" },
  { argumentids: '["a","a"]' },
  { argumentids: '[""]' },
  { argumentids: '{"a":1}' },
])("keeps the call as it was when it gets a bad description: %o", (fault) => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  load(workspace, call("C", signature("say", [{ id: "a" }]), { a: text("T", "hi") }));
  const block = find(workspace, "C");
  const before = Xml.domToText(Xml.blockToDom(block));
  const mutation = signature("go", [{ id: "a" }]);
  for (const [name, value] of Object.entries(fault)) mutation.setAttribute(name, value);
  block.domToMutation?.(mutation);
  expect(Xml.domToText(Xml.blockToDom(block))).toBe(before);
  expect(warn).toHaveBeenCalledOnce();
});

it.each([" ", "%x"])("makes no procedure of the text %j, whose calls nobody could find", (procCode) => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  Procedures.createProcedureCallbackFactory_(workspace)(signature(procCode));
  vi.runAllTimers();
  expect([workspace.getTopBlocks(), workspace.hasUndoStack()]).toEqual([[], false]);
});

it("keeps what was typed and dropped into calls, as far as it still fits", () => {
  const old = signature("go", [{ id: "a" }, { id: "b" }, { id: "c" }]);
  load(
    workspace,
    definition(old),
    call("C", old, { a: text("A", "hi"), b: text("B", "old") + reporter("R", "b"), c: text("T", "no") }),
  );
  const edited = signature("run", [{ id: "c", type: "b" }, { id: "d", type: "n" }, { id: "a" }], true);
  Procedures.mutateCallersAndPrototype("go %s %s %s", workspace, edited);
  expect(workspace.getTopBlocks().map(read)).toEqual(["(run|(c)||(d)||(a)|)", "run|()||(1)||(hi)|", "b"]);
});

it("renames the arguments in the body in one go, and nobody else's", () => {
  const old = signature("go", [
    { id: "a", name: "x" },
    { id: "b", name: "y" },
  ]);
  const inside = { a: text("A", "") + reporter("R", "x"), b: text("B", "") + reporter("S", "y") };
  load(workspace, definition(old, call("C", old, inside)), reporter("ELSE", "x"));
  const swapped = signature("go", [
    { id: "a", name: "y" },
    { id: "b", name: "x" },
  ]);
  Procedures.mutateCallersAndPrototype("go %s %s", workspace, swapped);
  const names = ["R", "S", "ELSE"].map((id) => find(workspace, id).getFieldValue("VALUE"));
  expect(names).toEqual(["y", "x", "x"]);
});

it("takes two edits back one by one, although the second came before the first was recorded", () => {
  const states: string[] = [];
  const old = signature("go", [{ id: "a" }]);
  load(workspace, definition(old), call("C", old, { a: text("T", "hi") }));
  vi.runAllTimers();
  states.push(textOf(workspace));
  find(workspace, "T").setFieldValue("typed", "TEXT");
  states.push(textOf(workspace));
  Procedures.mutateCallersAndPrototype("go %s", workspace, signature("run"));
  for (const state of states.reverse()) {
    workspace.undo(false);
    expect(textOf(workspace)).toBe(state);
  }
});

const ARGUMENTS = signature("go", [
  { id: "a", name: "x" },
  { id: "b", name: "y", type: "b" },
]);
const PROJECT = [
  definition(ARGUMENTS),
  call("C", ARGUMENTS, { a: text("A", "hi") }),
  call("CC", ARGUMENTS, { a: text("B", "under") + reporter("R", "x") }),
].join("");

it.each(Array.from({ length: 100 }, (_, index) => index + 1))(
  "undoes and redoes edits of a procedure among all others (seed %i)",
  (seed) => {
    const warn = vi.spyOn(console, "warn");
    // On screen, a block that loses its slot also moves away.
    const drawn = seed % 2 ? openStackedEditor({ scrollbars: true }) : null;
    expectUndoToGiveBackEverything(
      drawn ?? workspace,
      seed,
      PROJECT,
      [collapse],
      Array(4).fill(editProcedure),
    );
    expect(warn).not.toHaveBeenCalled();
  },
);
