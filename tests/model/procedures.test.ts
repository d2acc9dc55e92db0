import { beforeEach, expect, it, vi } from "vitest";
import { Tessary } from "../../src/core/base/tessary";
import { createXmlElement } from "../../src/core/base/xml_text";
import type { BlockJson } from "../../src/core/model/block_json";
import { type BlockDefinition, Blocks } from "../../src/core/model/blocks";
import * as Procedures from "../../src/core/model/procedures";
import { Workspace } from "../../src/core/model/workspace";
import * as Xml from "../../src/core/model/xml";
import { find, flush, isQuiet, listen, load, textOf } from "../support/projects";

let workspace: Workspace;

/** A block whose whole signature is its code text. */
function withCode(json: BlockJson): BlockDefinition {
  return {
    init() {
      this.jsonInit(json);
    },
    getProcCode() {
      return this.data ?? "";
    },
    mutationToDom() {
      const mutation = createXmlElement("mutation");
      mutation.setAttribute("proccode", this.data ?? "");
      return mutation;
    },
    domToMutation(mutation) {
      this.data = mutation.getAttribute("proccode");
    },
  };
}

beforeEach(() => {
  Object.assign(Blocks, {
    procedures_definition: withCode({
      message0: "%1",
      args0: [{ type: "input_statement", name: "custom_block" }],
      nextStatement: null,
    }),
    procedures_prototype: withCode({ previousStatement: null }),
    procedures_call: withCode({ previousStatement: null, nextStatement: null }),
  });
  workspace = new Workspace();
  load(
    workspace,
    `<block type="procedures_definition" id="D"><statement name="custom_block">
       <shadow type="procedures_prototype" id="P"><mutation proccode="jump"/></shadow></statement>
       <next><block type="procedures_call" id="IN"><mutation proccode="jump"/></block></next></block>
     <block type="procedures_call" id="OUT" x="0" y="90"><mutation proccode="jump"/></block>`,
  );
});

it("gives a new signature to every call and to the definition, in one undo step", async () => {
  await flush();
  workspace.clearUndo();
  const before = textOf(workspace);
  const events = listen(workspace);
  vi.spyOn(Tessary.Procedures, "externalProcedureDefCallback").mockImplementation((mutation, callback) => {
    callback(null);
    mutation.setAttribute("proccode", "jump %n");
    callback(mutation);
  });
  Procedures.editProcedureCallback_(find(workspace, "OUT"));
  await flush();
  expect(events.map(({ blockId }) => blockId)).toEqual(["IN", "OUT", "P"]);
  expect(Procedures.getPrototypeBlock("jump %n", workspace)?.id).toBe("P");
  expect(Procedures.getDefineBlock("jump", workspace)).toBeNull();
  workspace.undo(false);
  expect(textOf(workspace)).toBe(before);
});

it("tells two procedures of one name apart, and never leaves calls without a name", () => {
  const xml = Xml.blockToDom(find(workspace, "D")) as Element;
  const second = Xml.domToBlock(xml, workspace);
  vi.spyOn(Tessary.Procedures, "externalProcedureDefCallback").mockImplementation((mutation, callback) => {
    mutation.setAttribute("proccode", " ");
    callback(mutation);
    mutation.setAttribute("proccode", "hop");
    callback(mutation);
  });
  Procedures.editProcedureCallback_(second);
  const codes = ["hop", "jump"].map((code) => Procedures.getDefineBlock(code, workspace)?.id);
  expect([codes, find(workspace, "OUT").getProcCode?.()]).toEqual([[second.id, "D"], "jump"]);

  Xml.domToBlock(xml, workspace);
  expect(Procedures.deleteProcedureDefCallback("jump", find(workspace, "D"))).toBe(true);
});

it("deletes a definition only when nobody outside calls it", () => {
  const definition = find(workspace, "D");
  expect(Procedures.deleteProcedureDefCallback("jump", definition)).toBe(false);
  find(workspace, "OUT").dispose(false);
  expect(Procedures.deleteProcedureDefCallback("jump", definition)).toBe(true);
  expect(workspace.getAllBlocks()).toEqual([]);
  expect(isQuiet()).toBe(true);
});

it("says so when a call has no definition", () => {
  const alert = vi.spyOn(Tessary, "alert").mockImplementation(() => {});
  find(workspace, "D").dispose(false);
  Procedures.editProcedureCallback_(find(workspace, "OUT"));
  expect(alert.mock.calls).toEqual([["No define block on workspace"]]);
});

it("sorts by number, and finds the next free name", () => {
  const mutations = ["item 10", "Item 2"].map((code) => {
    const mutation = Procedures.newProcedureMutation();
    mutation.setAttribute("proccode", code);
    return mutation;
  });
  const sorted = Procedures.sortProcedureMutations_(mutations);
  expect(sorted.map((mutation) => mutation.getAttribute("proccode"))).toEqual(["Item 2", "item 10"]);

  const block = find(workspace, "OUT");
  Object.assign(find(workspace, "D"), { getProcedureDef: () => ["Do", [], false] });
  Object.assign(find(workspace, "IN"), { getProcedureDef: () => ["a007", [], true] });
  Object.assign(find(workspace, "P"), { getProcedureDef: () => ["9007199254740992", [], true] });
  expect(
    ["do", "a007", "9007199254740992", "new"].map((name) => Procedures.findLegalName(name, block)),
  ).toEqual(["do2", "a8", "9007199254740993", "new"]);
});
