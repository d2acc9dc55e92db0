import { beforeEach, describe, expect, test } from "vitest";
import type { BlockJson } from "../../src/core/model/block_json";
import { defineBlocksWithJsonArray } from "../../src/core/model/blocks";
import { type Code, Generator } from "../../src/generators/generator";
import { Names } from "../../src/generators/names";
import { find, workspaceFrom } from "../support/projects";

const statement = { previousStatement: null, nextStatement: null };
const definitions: BlockJson[] = [
  { type: "say", ...statement, message0: "%1", args0: [{ type: "input_value", name: "X" }] },
  { type: "loop", ...statement, message0: "%1", args0: [{ type: "input_statement", name: "DO" }] },
  { type: "value", output: null },
];
defineBlocksWithJsonArray(definitions);

let generator: Generator;
let value: unknown;
let outerOrder: unknown;

beforeEach(() => {
  generator = new Generator("Test");
  value = ["v", 0];
  outerOrder = 0;
  Object.assign(generator, {
    say: (block: never) => `say ${generator.valueToCode(block, "X", outerOrder as number)};\n`,
    loop: (block: never) => `loop\n${generator.statementToCode(block, "DO")}`,
    value: () => value,
    scrub_: (block: { getNextBlock(): never }, code: string) =>
      code + generator.blockToCode(block.getNextBlock()),
  });
});

const say = `<block type="say"><value name="X"><block type="value"></block></value></block>`;

function codeOf(project: string): string {
  return generator.workspaceToCode(workspaceFrom(project));
}

describe("a generator", () => {
  test.each([
    [3, 5, "say (v);"],
    [3, 2, "say v;"],
    [3, 3, "say (v);"],
    [0, 0, "say v;"],
    [99, 99, "say v;"],
    [3.2, 3.1, "say (v);"],
    [4.2, 4.1, "say v;"],
  ])("in a place of order %d, puts a value of order %d as %s", (outer, inner, code) => {
    generator.ORDER_OVERRIDES = [[4.2, 4.1]];
    outerOrder = outer;
    value = ["v", inner];
    expect(codeOf(say)).toBe(`${code}\n`);
  });

  test("indents the body of a loop, without a trace on its last line", () => {
    const body = `<block type="say"><next><block type="say"></block></next></block>`;
    expect(codeOf(`<block type="loop"><statement name="DO">${body}</statement></block>`)).toBe(
      "loop\n  say ;\n  say ;\n",
    );
  });

  test("writes the id of a block as it is", () => {
    const workspace = workspaceFrom(`<block type="say" id="a$$b\`"></block>`);
    generator.STATEMENT_PREFIX = "h(%1);";
    expect(generator.workspaceToCode(workspace)).toBe("h('a$$b`');say ;\n");
    generator.INFINITE_LOOP_TRAP = "trap(%1, %1);";
    expect(generator.addLoopTrap("body;", "$&")).toBe("trap('$&', '$&');body;  h('$&');");
  });

  test("cleans what stands around the lines", () => {
    const finish = (text: string) => {
      generator.finish = () => text;
      return codeOf("");
    };
    expect(finish("\n\nx")).toBe("x");
    expect(finish("\nx")).toBe("\nx");
    expect(finish("a \t\nb \n \n ")).toBe("a\nb\n");
  });

  test("ends a stack at a block that has written its code by itself", () => {
    generator.loop = () => null;
    expect(
      codeOf(`<block type="say"><next><block type="loop"><next>${say}</next></block></next></block>`),
    ).toBe("say ;\n");
  });

  test("makes lines of values that stand alone", () => {
    generator.scrubNakedValue = (line) => `${line};`;
    expect(codeOf(`<block type="value"></block>`)).toBe("v;");
  });

  test.each<[string, () => unknown]>([
    ['Expecting valid order from block "say".', () => (outerOrder = undefined)],
    ['Expecting valid order from value block "value".', () => (value = ["v"])],
    ['Expecting tuple from value block "value".', () => (value = "v")],
    ["Invalid code generated: 5", () => (value = 5)],
    ['Expecting string from statement block "say".', () => (generator.say = (): Code => ["v", 0])],
    ['Language "Test" does not know how to generate code for block type "say".', () => (generator.say = 1)],
  ])("fails with: %s", (message, spoil) => {
    spoil();
    expect(() => codeOf(say)).toThrow(message);
  });

  test("collects the comments on a block and in it", () => {
    const workspace = workspaceFrom(
      `<block type="loop" id="top"><statement name="DO"><block type="say" id="in"></block></statement></block>`,
    );
    const top = find(workspace, "top");
    expect(generator.allNestedComments(top)).toBe("");
    top.setCommentText("one");
    find(workspace, "in").setCommentText("two");
    expect(generator.allNestedComments(top)).toBe("one\ntwo\n");
  });

  test("provides a function once, under a name of its own", () => {
    Object.assign(generator, {
      INDENT: "\t",
      definitions_: Object.create(null),
      functionNames_: Object.create(null),
      variableDB_: new Names("constructor"),
    });
    const placeholder = generator.FUNCTION_NAME_PLACEHOLDER_;
    const lines = [`def ${placeholder}() {`, "   a  b", "    c", "}"];
    expect(generator.provideFunction_("constructor", lines)).toBe("constructor2");
    expect(generator.provideFunction_("constructor", ["other"])).toBe("constructor2");
    expect(generator.definitions_.constructor).toBe("def constructor2() {\n\t a  b\n\t\tc\n}");
  });
});
