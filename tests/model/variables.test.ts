import { beforeEach, describe, expect, it, vi } from "vitest";
import { replaceMsg } from "../../src/core/base/msg";
import { Tessary } from "../../src/core/base/tessary";
import * as Variables from "../../src/core/model/variables";
import { Workspace } from "../../src/core/model/workspace";
import { flush, listen, load, textOf } from "../support/projects";
import "../support/test_blocks";

let workspace: Workspace;

beforeEach(() => {
  replaceMsg({
    DELETE_VARIABLE_CONFIRMATION: '¿Eliminar %1 usos de la variable "%2"?',
    CANNOT_DELETE_VARIABLE_PROCEDURE: 'No se puede borrar "%1": está en "%2"',
    VARIABLE_ALREADY_EXISTS: "Ya existe %1",
    LIST_ALREADY_EXISTS: "Ya existe la lista %1",
    RENAME_VARIABLE_TITLE: "Renombrar %1",
  });
  workspace = new Workspace();
});

function useTwice(name: string): void {
  const escaped = name.replace("&", "&amp;");
  load(
    workspace,
    `<variables><variable type="" id="V">${escaped}</variable></variables>
     <block type="set" x="0" y="0"><field name="VAR" id="V">${escaped}</field></block>
     <block type="set" x="0" y="50"><field name="VAR" id="V">${escaped}</field></block>`,
  );
}

describe("deleting a variable", () => {
  it.each(["x", "a$&b", "%1"])("asks when %s has several uses, and comes back in one undo", async (name) => {
    useTwice(name);
    await flush();
    workspace.clearUndo();
    const before = textOf(workspace);
    const refresh = vi.spyOn(workspace, "refreshToolboxSelection_");
    const confirm = vi.spyOn(Tessary, "confirm").mockImplementation((_question, answer) => answer(false));
    workspace.deleteVariableById("V");
    expect(confirm.mock.lastCall?.[0]).toBe(`¿Eliminar 2 usos de la variable "${name}"?`);
    expect(textOf(workspace)).toBe(before);
    expect(refresh).not.toHaveBeenCalled();

    confirm.mockImplementation((_question, answer) => answer(true));
    workspace.deleteVariableById("V");
    expect(refresh).toHaveBeenCalledOnce();
    await flush();
    expect(textOf(workspace)).toBe("<variables/>");
    workspace.undo(false);
    expect(textOf(workspace)).toBe(before);
  });

  it("doesn't ask for a single use", () => {
    const confirm = vi.spyOn(Tessary, "confirm");
    load(workspace, '<block type="set"><field name="VAR" id="V">one</field></block>');
    workspace.deleteVariableById("V");
    expect(confirm).not.toHaveBeenCalled();
    expect(workspace.getAllBlocks()).toEqual([]);
  });
});

it("renames a variable wherever it shows, and leaves it alone when the name is taken", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  useTwice("x");
  workspace.createVariable("y");
  await flush();
  workspace.renameVariableById("V", "y");
  expect(warn).toHaveBeenCalledOnce();
  workspace.renameVariableById("V", "X");
  expect(workspace.getAllBlocks().map((block) => block.getField("VAR")?.getText())).toEqual(["X", "X"]);
  await flush();
  workspace.undo(false);
  expect(workspace.getVariableById("V")?.name).toBe("x");
  expect(() => workspace.renameVariableById("none", "z")).toThrow(
    "Tried to rename a variable that didn't exist. ID: none",
  );
});

it("returns the variable that already has a name or an id", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const events = listen(workspace);
  const a = workspace.createVariable("a", "", "A");
  expect(workspace.createVariable("a", null, "other")).toBe(a);
  expect(workspace.createVariable("b", "list", "A")).toBe(a);
  expect(workspace.createVariable("a", "list")).not.toBe(a);
  expect(workspace.getVariableTypes()).toEqual(["", "list"]);
  await flush();
  expect(events).toHaveLength(2);
});

it("finds a name that no variable has", () => {
  expect(Variables.generateUniqueName(workspace)).toBe("i");
  for (const name of ["i", "J", "k"]) workspace.createVariable(name);
  expect(Variables.generateUniqueName(workspace)).toBe("m");
  for (const name of "mnopqrstuvwxyzabcdefgh") workspace.createVariable(name, "list");
  expect(Variables.generateUniqueName(workspace)).toBe("i2");
});

describe("asking for a name", () => {
  type Answer = Parameters<Parameters<typeof Tessary.prompt>[2]>;

  function answer(...given: Answer) {
    return vi.spyOn(Tessary, "prompt").mockImplementation((_question, _old, callback) => callback(...given));
  }

  it.each<[type: string, given: Answer, name: string | null]>([
    ["", [" score "], "score"],
    ["", ["  "], null],
    ["", [null], null],
    ["list", ["taken"], "taken"],
    ["", ["x", [], { isCloud: true }], `${Variables.CLOUD_PREFIX}x`],
    ["list", ["x", [], { isCloud: true }], "x"],
    ["broadcast_msg", [" go "], " go "],
  ])("type %o, answer %o", (type, given, name) => {
    workspace.createVariable("taken");
    answer(...given);
    const chosen = vi.fn();
    Variables.createVariable(workspace, chosen, type);
    const made = name === null ? null : workspace.getVariable(name, type);
    expect(chosen.mock.calls).toEqual([[made?.getId() ?? null]]);
    expect(workspace.getAllVariables()).toHaveLength(name === null ? 1 : 2);
  });

  it("refuses a taken name, and selects a message that exists", () => {
    const alert = vi.spyOn(Tessary, "alert").mockImplementation(() => {});
    const chosen = vi.fn();
    workspace.createVariable("$&");
    answer("$&");
    Variables.createVariable(workspace, chosen);
    answer("outside", ["outside"]);
    Variables.createVariable(workspace, chosen);
    expect(alert.mock.calls.flat()).toEqual(["Ya existe $&", "Ya existe outside"]);
    workspace.createVariable("go", "broadcast_msg", "GO");
    answer("go");
    Variables.createVariable(workspace, chosen, "broadcast_msg");
    expect(chosen.mock.calls.flat()).toEqual([null, null, "GO", null]);
  });

  it("keeps a cloud variable's prefix out of the question and on the new name", () => {
    const cloud = workspace.createVariable(`${Variables.CLOUD_PREFIX}x`, "", "C", false, true);
    const prompt = answer(" y ");
    const renamed = vi.fn();
    Variables.renameVariable(workspace, cloud, renamed);
    expect(prompt.mock.lastCall?.slice(0, 2)).toEqual([`Renombrar ${Variables.CLOUD_PREFIX}x`, "x"]);
    expect(cloud.name).toBe(`${Variables.CLOUD_PREFIX}y`);
    expect(renamed).toHaveBeenCalledWith(" y ");
  });
});

it("makes a palette's potential variable real under its id", () => {
  const palette = Object.assign(new Workspace(), { isFlyout: true, targetWorkspace: workspace });
  palette.variableMap_ = workspace.variableMap_;
  palette.createPotentialVariableMap();
  const potential = Variables.getOrCreateVariablePackage(palette, null, "v", "");
  expect(workspace.getAllVariables()).toEqual([]);
  const real = Variables.realizePotentialVar("v", "", palette, true);
  expect(real).toBe(workspace.getVariable("v"));
  expect(real?.getId()).toBe(potential.getId());
  expect(palette.getPotentialVariableMap()?.getAllVariables()).toEqual([]);
});

it("writes a palette's field so that it reads back", () => {
  const variable = workspace.createVariable('a<"&', "", "X");
  expect(Variables.generateVariableFieldXml_(variable)).toBe(
    `<field name="VARIABLE" id="X" variabletype="''">a&lt;"&amp;</field>`,
  );
});
