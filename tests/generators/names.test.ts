import { expect, test, vi } from "vitest";
import { Workspace } from "../../src/core/model/workspace";
import { Names } from "../../src/generators/names";

const { DEVELOPER_VARIABLE_TYPE: DEVELOPER } = Names;

test.each([
  ["my var", "my_var"],
  ["a-b", "a_b"],
  ["a%b", "a_25b"],
  ["año", "a_C3_B1o"],
  ["1abc", "my_1abc"],
  ["🤖", "_F0_9F_A4_96"],
  ["\uD83E", "_EF_BF_BD"],
  ["", "unnamed"],
  ["constructor", "constructor"],
])("makes a legal name of %j", (name, legal) => {
  const names = new Names("");
  expect(names.getName(name, "PROCEDURE")).toBe(legal);
  expect(names.getDistinctName(name, "PROCEDURE")).toBe(`${legal}2`);
});

test("gives each thing one name, and none the name of another or a reserved word", () => {
  const names = new Names("while,do");
  expect(names.getName("foo", DEVELOPER)).toBe("foo");
  expect(names.getName("foo", "PROCEDURE")).toBe("foo2");
  expect(names.getName("FOO", DEVELOPER)).toBe("foo");
  expect(names.getName("do", "PROCEDURE")).toBe("do2");
  expect(names.getName("Do", DEVELOPER)).toBe("Do");
  names.reset();
  expect(names.getName("foo", "PROCEDURE")).toBe("foo");
  expect(names.getName("do", "PROCEDURE")).toBe("do2");
});

test("puts the prefix before variables only", () => {
  const names = new Names("", "$");
  expect(names.getName("x", DEVELOPER)).toBe("$x");
  expect(names.getName("x", DEVELOPER)).toBe("$x");
  expect(names.getName("x", "PROCEDURE")).toBe("x2");
});

test("knows a user's variable by its id, and by its name", () => {
  const workspace = new Workspace();
  workspace.createVariable("mi caja", "", "id1");
  const names = new Names("");
  const log = vi.spyOn(console, "log").mockImplementation(() => {});
  expect(names.getName("id0", "VARIABLE")).toBe("id0");
  expect(log).toHaveBeenCalledOnce();
  names.setVariableMap(workspace.getVariableMap());
  expect(names.getName("id1", "VARIABLE")).toBe("mi_caja");
  expect(names.getName("mi caja", "VARIABLE")).toBe("mi_caja");
  expect(names.getName("gone", "VARIABLE")).toBe("gone");
  expect(log).toHaveBeenCalledOnce();
});

test("tells apart what users may give one name: a variable, a list, and a variable in capitals", () => {
  const workspace = new Workspace();
  workspace.createVariable("points", "", "variable");
  workspace.createVariable("points", "list", "list");
  workspace.createVariable("Points", "", "capitals");
  const names = new Names("");
  names.setVariableMap(workspace.getVariableMap());
  const given = ["variable", "list", "capitals", "variable"].map((id) => names.getName(id, "VARIABLE"));
  expect(given).toEqual(["points", "points2", "Points", "points"]);
});
