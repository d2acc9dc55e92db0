import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import "../../src/core/fields/field_dropdown";
import { Coordinate } from "../../src/core/base/coordinate";
import type { Block } from "../../src/core/model/block";
import type { ArgumentJson, BlockJson } from "../../src/core/model/block_json";
import { type BlockDefinition, Blocks, defineBlocksWithJsonArray } from "../../src/core/model/blocks";
import * as Events from "../../src/core/model/events";
import { Workspace } from "../../src/core/model/workspace";
import { flush, isQuiet, listen, load } from "../support/projects";
import { build, stacksOf } from "./stacks";

let workspace: Workspace;

beforeEach(() => {
  workspace = new Workspace();
});

afterEach(() => workspace.dispose());

function define(type: string, definition: BlockDefinition): void {
  Blocks[type] = definition;
}

function make(json: BlockJson): Block {
  define("made", { init: () => {} });
  const block = workspace.newBlock("made");
  block.jsonInit(json);
  return block;
}

const ROWS: Record<number, string> = { 1: "value", 3: "statement", 5: "dummy" };

/** Each row as its kind, name and alignment, with the texts of its fields. */
function rowsOf(block: Block): string[] {
  return block.inputList.map(({ type, name, align, fieldRow }) =>
    [ROWS[type], name, align, ...fieldRow.map((field) => `"${field.getText()}"`)]
      .join(" ")
      .replace("  ", " "),
  );
}

describe("a description", () => {
  const value = (name: string) => ({ type: "input_value", name });

  it.each<[BlockJson, string[]]>([
    [{ message0: "hello" }, ['dummy -1 "hello"']],
    [{ message0: "hello", lastDummyAlign0: "RIGHT" }, ['dummy 1 "hello"']],
    [
      { message0: "set %1 to %2", args0: [value("A"), { ...value("B"), align: "CENTRE" }] },
      ['value A -1 "set"', 'value B 0 "to"'],
    ],
    [
      { message0: "%1 %2", args0: [{ type: "input_dummy" }, { type: "field_label", text: "x" }] },
      ["dummy -1", 'dummy -1 "x"'],
    ],
    [{ message0: "a", message2: "b" }, ['dummy -1 "a"']],
    [{ message0: "%1", args0: [{ type: "field_none", alt: "text" }] }, ['dummy -1 "text"']],
    [{ message0: "a %1", args0: [{ type: "other", alt: value("ALT") }] }, ['value ALT -1 "a"']],
  ])("%j makes rows", (json, rows) => {
    expect(rowsOf(make(json))).toEqual(rows);
  });

  it.each<[BlockJson, string]>([
    [{ message0: "%1" }, 'Block "made": Message index %1 out of range.'],
    [{ message0: "%1 %1", args0: [value("A")] }, 'Block "made": Message index %1 duplicated.'],
    [
      { message0: "%1", args0: [value("A"), value("B")] },
      'Block "made": Message does not reference all 2 arg(s).',
    ],
    [
      { type: "x", output: "A", previousStatement: "B" },
      'Block "x": Must not have both an output and a previousStatement.',
    ],
    [
      { output: null, previousStatement: null },
      "Remove output connection prior to adding previous connection.",
    ],
    [{ colour: "#FFF" }, "Invalid colour: #FFF"],
    [{ colour: "red" }, "Invalid colour: red"],
    [{ message0: "%1", args0: [value("")] }, "Value inputs and statement inputs must have non-empty name."],
    [
      { message0: "%1", args0: [{ type: "input_dummy", check: "A" }] },
      "This input does not have a connection.",
    ],
  ])("%j fails", (json, message) => {
    expect(() => make(json)).toThrow(new Error(message));
  });

  it("warns of an argument without a type, and goes on without it", () => {
    const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
    const args0 = [value("A"), {}] as ArgumentJson[];
    expect(rowsOf(make({ message0: "a %1 %2", args0 }))).toEqual(['value A -1 "a"']);
    expect(warn.mock.calls[0][0]).toMatch("Tessary could not create a field of type undefined.");
  });

  it("gives colours, the missing ones made from the first", () => {
    const coloured = make({ colour: "#4C97FF", colourSecondary: "#123456" });
    expect([coloured.colour_, coloured.colourSecondary_]).toEqual(["#4C97FF", "#123456"]);
    expect(coloured.colourTertiary_).toBe("#3d79cc");
    expect(coloured.colourQuaternary_).toBe(coloured.colourTertiary_);
    expect(make({ colour: 120 }).colour_).toBe(make({ colour: "120" }).colour_);
    expect(make({ colourSecondary: "#123456" }).colourSecondary_).toBe("#FF0000");
  });

  it("warns of what it skips in a list", () => {
    const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
    const list = [null, { message0: "a" }, { type: "listed" }, { type: "listed", message0: "b" }];
    defineBlocksWithJsonArray(list as BlockJson[]);
    expect(warn.mock.calls.map(([text]) => text)).toEqual([
      "Block definition #0 in JSON array is null. Skipping.",
      "Block definition #1 in JSON array is missing a type attribute. Skipping.",
      'Block definition #3 in JSON array overwrites prior definition of "listed".',
    ]);
    expect(rowsOf(workspace.newBlock("listed"))).toEqual(['dummy -1 "b"']);
  });
});

describe("a new block", () => {
  it("gets an id of its own", () => {
    const first = workspace.newBlock("stop", "same");
    const second = workspace.newBlock("stop", "same");
    expect([first.id, second.id.length, workspace.newBlock("stop", "").id.length]).toEqual(["same", 20, 20]);
  });

  it("leaves nothing behind when its definition fails", () => {
    define("broken", {
      init() {
        this.jsonInit({ message0: "%1", args0: [{ type: "input_value", name: "A" }], output: null });
        this.getInput("A")?.connection?.connect(workspace.newBlock("minus").outputConnection);
        throw new Error("broken");
      },
    });
    for (const type of ["broken", "nope", "defaultToolbox", "constructor"]) {
      expect(() => workspace.newBlock(type)).toThrow(
        type === "broken" ? type : `Unknown block type "${type}".`,
      );
    }
    expect([workspace.getAllBlocks(), workspace.blockDB_.size, isQuiet()]).toEqual([[], 0, true]);
  });

  it("hears of every change, its own creation first, until it is disposed", async () => {
    const heard: string[] = [];
    define("listener", {
      onchange(event) {
        heard.push(`${event.type} ${this.type}`);
      },
    });
    const block = workspace.newBlock("listener");
    await flush();
    block.moveBy(1, 1);
    await flush();
    block.dispose();
    await flush();
    expect(heard).toEqual(["create listener", "move listener"]);
    expect(() => block.setOnChange(7 as never)).toThrow("onchange must be a function.");
  });

  it("takes a mixin that replaces nothing", () => {
    define("mixed", { init() {}, onchange: null });
    const block = workspace.newBlock("mixed");
    const members = { init() {}, extra: 1, comment: "" };
    expect(() => block.mixin(members)).toThrow('Mixin will overwrite block members: ["init","comment"]');
    expect(block).not.toHaveProperty("extra");
    block.mixin(members, true);
    expect(block).toHaveProperty("extra", 1);
  });
});

describe("a disposed block", () => {
  it.each([
    ["s1 s2 s3", "s2", true, "s1 s3"],
    ["s1 s2 s3", "s2", false, "s1"],
    ["k1 s2 d3", "s2", true, "d3 | k1"],
    ["c1(s2 s3)", "s2", true, "c1(s3)"],
    ["p1(v1(v2)) s1", "v1", true, "p1 s1"],
  ])("of %s: %s, stack healed: %s", async (stacks, id, heal, rest) => {
    build(workspace, stacks);
    await flush();
    const events = listen(workspace);
    workspace.getBlockById(id)?.dispose(heal);
    workspace.getBlockById(id)?.dispose(heal);
    expect([stacksOf(workspace), workspace.blockDB_.size]).toEqual([rest, rest.match(/\w\d/g)?.length]);
    await flush();
    expect(events.filter((event) => event.type === Events.DELETE).length).toBe(1);
  });

  it("brings no shadow back into itself, but leaves one to its parent", () => {
    const project = `<block type="forward" id="P"><value name="SECONDS"><shadow type="math_number" id="S"/>
      <block type="math_number" id="V"/></value></block>`;
    load(workspace, project);
    workspace.getBlockById("V")?.dispose();
    expect(workspace.getBlockById("P")?.getInputTargetBlock("SECONDS")?.id).toBe("S");
    workspace.getBlockById("P")?.dispose();
    expect(workspace.getAllBlocks()).toEqual([]);
  });
});

describe("the tree", () => {
  it("is walked by rows, the next block last", () => {
    build(workspace, "d1 s1");
    const root = workspace.getBlockById("d1") as Block;
    root.inputList[0].connection?.connect(workspace.newBlock("forward", "p2").previousConnection);
    workspace
      .getBlockById("p2")
      ?.inputList[0].connection?.connect(workspace.newBlock("math_number", "n1").outputConnection);
    const ids = (blocks: Block[]) => blocks.map((block) => block.id);
    expect(ids(workspace.getAllBlocks(true))).toEqual(["d1", "p2", "n1", "s1"]);
    expect(ids(workspace.getAllBlocks(false))).toEqual(["d1", "s1", "p2", "n1"]);
    workspace.getBlockById("p2")?.setShadow(true);
    expect(ids(root.getDescendants(true, true))).toEqual(["d1", "s1"]);
    expect(workspace.allInputsFilled()).toBe(true);
    expect(workspace.allInputsFilled(false)).toBe(false);
  });

  it("knows what is around a block and where its stack ends", () => {
    build(workspace, "s1 c1(s2 s3 e1) s4");
    const find = (id: string) => workspace.getBlockById(id) as Block;
    expect([find("e1").getSurroundParent()?.id, find("s4").getSurroundParent()]).toEqual(["c1", null]);
    expect(find("e1").getRootBlock().id).toBe("s1");
    expect(find("s1").lastConnectionInStack()).toBe(find("s4").nextConnection);
    expect(find("s2").lastConnectionInStack()).toBeNull();
    find("c1").setDisabled(true);
    expect([find("e1").getInheritedDisabled(), find("s4").getInheritedDisabled()]).toEqual([true, false]);
    expect(find("c1").getMatchingConnection(find("c1"), find("c1").inputList[0].connection as never)).toBe(
      find("c1").getFirstStatementConnection(),
    );
  });

  it("is sorted from top to bottom, with a bias for where reading starts", () => {
    const rightToLeft = new Workspace({ RTL: true });
    for (const canvas of [workspace, rightToLeft]) {
      canvas.newBlock("stop", "a");
      canvas.newBlock("stop", "b").moveBy(100, -5);
      canvas.newBlock("stop", "c");
    }
    const order = (canvas: Workspace) => canvas.getTopBlocks(true).map(({ id }) => id);
    expect([order(workspace), order(rightToLeft)]).toEqual([
      ["a", "c", "b"],
      ["b", "a", "c"],
    ]);
    rightToLeft.dispose();
  });
});

describe("rows", () => {
  const names = (block: Block) => block.inputList.map(({ name }) => name).join("");
  const abc = () =>
    make({ message0: "%1%2%3", args0: [..."ABC"].map((name) => ({ type: "input_value", name })) });

  it("change places", () => {
    const block = abc();
    block.moveNumberedInputBefore(0, 2);
    expect(names(block)).toBe("BAC");
    block.moveInputBefore("B", null);
    expect(names(block)).toBe("ACB");
    block.moveInputBefore("B", "A");
    expect(names(block)).toBe("BAC");
    expect(() => block.moveInputBefore("X", "A")).toThrow('Named input "X" not found.');
    expect(() => block.moveInputBefore("A", "X")).toThrow('Reference input "X" not found.');
    expect(() => block.moveNumberedInputBefore(3, 0)).toThrow("Input index 3 out of bounds.");
  });

  it("leave a real block behind when they go, but no shadow", () => {
    const block = abc();
    block.getInput("A")?.connection?.connect(workspace.newBlock("minus", "v1").outputConnection);
    block.getInput("B")?.connection?.connect(workspace.newBlock("minus", "v2").outputConnection);
    workspace.getBlockById("v2")?.setShadow(true);
    block.removeInput("A");
    block.removeInput("B");
    expect([names(block), workspace.getBlockById("v1")?.getParent(), workspace.getBlockById("v2")]).toEqual([
      "C",
      null,
      null,
    ]);
    block.removeInput("B", true);
    expect(() => block.removeInput("B")).toThrow('Input "B" not found.');
  });

  it.each([
    ["VD", true],
    ["DD", false],
    ["VV", false],
    ["VDD", false],
  ])("%s decide for a block that leaves it open whether they stand in line: %s", (rows, inline) => {
    const block = make({});
    for (const row of rows) row === "V" ? block.appendValueInput("V") : block.appendDummyInput();
    block.inputsInline = undefined;
    expect(block.getInputsInline()).toBe(inline);
  });
});

it("has a text for people", () => {
  const options = [["", ""]];
  const block = make({
    message0: "say %1 as %2",
    args0: [
      { type: "input_value", name: "A" },
      { type: "field_dropdown", name: "B", options },
    ],
  });
  expect(block.toString()).toBe("say ? as ?");
  expect(block.toString(8, "_")).toBe("say _...");
  expect(make({}).toString()).toBe("???");
});

it("keeps the place that an event has recorded", () => {
  const block = workspace.newBlock("stop");
  const before = block.getRelativeToSurfaceXY();
  block.moveBy(3, 4);
  expect([before, block.getRelativeToSurfaceXY()]).toEqual([new Coordinate(0, 0), new Coordinate(3, 4)]);
});
