import "../../src/blocks_common/math";
import "../../src/blocks_custom/rovanel_ubex";
import "../../src/blocks_horizontal/control";
import { describe, expect, test } from "vitest";
import { Rovascript2 } from "../../src/generators/rovascript2";
import { workspaceFrom } from "../support/projects";

const SLOTS: Record<string, string> = { wait: "DURATION", repeat: "TIMES" };

/** A block from "forward 1", "repeat 4" or "stop"; without a number its socket is empty. */
function block(text: string, inside = "", attributes = ""): string {
  const [name, value] = text.split(" ");
  const type = /wait|repeat|forever/.test(name) ? `control_${name}` : `rovanel_${name}`;
  const shadow = `<shadow type="math_number"><field name="NUM">${value}</field></shadow>`;
  const slot = value === undefined ? "" : `<value name="${SLOTS[name] ?? "SECONDS"}">${shadow}</value>`;
  const body = inside && `<statement name="SUBSTACK">${inside}</statement>`;
  return `<block type="${type}" ${attributes}>${slot}${body}</block>`;
}

function stack(...blocks: string[]): string {
  return blocks.reduceRight((below, above) => above.replace(/<\/block>$/, `<next>${below}</next></block>`));
}

function at(y: number, project: string): string {
  return project.replace("<block", `<block x="0" y="${y}"`);
}

function programOf(project: string): string {
  return Rovascript2.workspaceToCode(workspaceFrom(project));
}

describe("the robot's program", () => {
  test("goes through each stack, the upper one first", () => {
    const upper = stack(
      block("start"),
      block("forward 1"),
      block("left 0.5"),
      block("repeat 4", stack(block("forward 1"), block("right 0.5"))),
      block("wait 1"),
      block("stop"),
    );
    const lower = stack(block("forward 1.50"), block("forever", block("left 0.5")));
    expect(programOf(at(300, lower) + at(20, upper))).toBe(
      "F(1);L(0.5);REPEAT(4){F(1);R(0.5)};W(1);S\nF(1.5);FOREVER{L(0.5)}",
    );
  });

  test.each([
    ["nothing", "", ""],
    ["a start alone", block("start"), ""],
    ["a start alone beside a stack", at(0, block("start")) + at(200, block("stop")), "S"],
    ["empty loops", block("repeat 4") + at(200, block("forever")), "REPEAT(4){}\nFOREVER{}"],
    [
      "loops in loops",
      block(
        "repeat 2",
        stack(block("repeat 3", block("backward 1")), block("left 1"), block("forever", block("stop"))),
      ),
      "REPEAT(2){REPEAT(3){B(1)};L(1);FOREVER{S}}",
    ],
    [
      "empty sockets",
      stack(...["forward", "backward", "left", "right", "wait", "repeat"].map((name) => block(name))),
      "F(2);B(2);L(1);R(1);W(1);REPEAT(1){}",
    ],
    ["a loose number", `<block type="math_number"><field name="NUM">07</field></block>`, "7"],
    [
      "a disabled block and what is in it",
      stack(block("forward 1"), block("repeat 2", block("left 1"), `disabled="true"`), block("wait 1")),
      "F(1);W(1)",
    ],
    [
      "a disabled start",
      stack(block("start", "", `disabled="true"`), block("stop", "", `disabled="true"`), block("left 1")),
      "L(1)",
    ],
    ["a disabled block without a rule", `<block type="control_stop" disabled="true"></block>`, ""],
  ])("of %s", (_case, project, program) => {
    expect(programOf(project)).toBe(program);
  });

  test.each([
    ["0", "0"],
    ["007", "7"],
    ["-0", "0"],
    ["5.", "5"],
    [".5", "0.5"],
    ["1e3", "1000"],
    ["2abc", "2"],
    ["1-2", "1"],
    ["1e21", "1e+21"],
    ["0.0000001", "1e-7"],
    ["", "NaN"],
    ["-", "NaN"],
  ])("writes the number %j as %s", (text, number) => {
    expect(programOf(block(`forward ${text}`))).toBe(`F(${number})`);
  });

  test("can't hold a block that the robot doesn't know", () => {
    const project = stack(block("forward 1"), block("repeat 2", `<block type="control_stop"></block>`));
    expect(() => programOf(project)).toThrow(
      'Language "Rovascript2" does not know how to generate code for block type "control_stop".',
    );
  });
});
