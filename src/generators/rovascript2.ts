import type { Block } from "../core/model/block";
import { type Code, Generator, ORDER_ATOMIC, ORDER_NONE, type Rule } from "./generator";

/**
 * The program text that the robot runs: "F(1);L(0.5);REPEAT(4){F(1)};S". Moves count turns of the wheels, waits count
 * seconds.
 */
export const Rovascript2 = new Generator("Rovascript2");

Object.assign(Rovascript2, { ORDER_ATOMIC, ORDER_NONE });

Rovascript2.scrub_ = (block, code) => {
  const below = Rovascript2.blockToCode(block.getNextBlock());
  return [code, below].filter(Boolean).join(";");
};

/** @param whenEmpty For a slot without any block. What a new block counts is in the palette, `page/index.html`. */
function number(block: Block, input: string, whenEmpty: string): string {
  return Rovascript2.valueToCode(block, input, ORDER_ATOMIC) || whenEmpty;
}

function body(block: Block): string {
  const statements =
    Rovascript2.statementToCode(block, "SUBSTACK") || Rovascript2.statementToCode(block, "DO");
  return statements.trim();
}

/** The number that the field's text begins with; "NaN" where there is none. */
function numberText(block: Block): Code {
  return [String(Number.parseFloat(block.getFieldValue("NUM") ?? "")), ORDER_ATOMIC];
}

const repeat: Rule = (block) => `REPEAT(${number(block, "TIMES", "1")}){${body(block)}}`;

const rules: Record<string, Rule> = {
  rovanel_start: () => "",
  rovanel_forward: (block) => `F(${number(block, "SECONDS", "2")})`,
  rovanel_backward: (block) => `B(${number(block, "SECONDS", "2")})`,
  rovanel_left: (block) => `L(${number(block, "SECONDS", "1")})`,
  rovanel_right: (block) => `R(${number(block, "SECONDS", "1")})`,
  rovanel_stop: () => "S",
  control_wait: (block) => `W(${number(block, "DURATION", "1")})`,
  control_repeat: repeat,
  // For blocks of a host page: no library here has this type.
  controls_repeat_ext: repeat,
  control_forever: (block) => `FOREVER{${body(block)}}`,
  math_number: numberText,
  math_whole_number: numberText,
  math_positive_number: numberText,
  math_integer: numberText,
};
Object.assign(Rovascript2, rules);
