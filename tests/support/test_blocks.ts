import "../../src/core/fields/field_image";
import "../../src/core/fields/field_label";
import "../../src/core/fields/field_number";
import "../../src/core/fields/field_variable";
import { defineBlock } from "../../src/blocks_common/definitions";
import { Colours } from "../../src/core/base/colours";
import { createXmlElement } from "../../src/core/base/xml_text";
import type { Block } from "../../src/core/model/block";
import type { BlockJson } from "../../src/core/model/block_json";
import type { BlockSvg } from "../../src/core/view/block/block_svg";

export { find, load, settle } from "./projects";

function picture(size = 40, flip = false) {
  return { type: "field_image", src: "data:,", width: size, height: size, alt: "", flip_rtl: flip };
}

const motion = {
  category: "motion",
  colour: Colours.motion.primary,
  colourTertiary: Colours.motion.tertiary,
};
const both = { previousStatement: null, nextStatement: null };
const slot = (name: string) => ({ type: "input_value", name, check: "Number" });
const bay = { type: "input_statement", name: "SUBSTACK" };

/** Blocks of each shape, most of them small copies of the robot's own; both grammars can draw them. */
const definitions: Record<string, BlockJson> = {
  start: { message0: "%1", args0: [picture(60)], nextStatement: null, category: "events" },
  forward: { message0: "%1 %2", args0: [picture(), slot("SECONDS")], ...both, ...motion },
  flipped: { message0: "%1", args0: [picture(40, true)], ...both },
  stop: { message0: "%1", args0: [picture()], ...both },
  end: { message0: "%1", args0: [picture()], previousStatement: null },
  repeat: { message0: "%1 %2 %3", args0: [bay, picture(), slot("TIMES")], ...both },
  forever: { message0: "%1 %2", args0: [bay, picture()], previousStatement: null },
  /** Holds a stack, but hangs on nothing and ends there. */
  frame: { message0: "%1", args0: [bay] },
  /** Takes only a "K" below itself, and no test block is one. */
  picky_below: { previousStatement: null, nextStatement: "K" },
  /** Hangs only on a "D". */
  picky_repeat: { message0: "%1", args0: [bay], previousStatement: "D", nextStatement: null },
  set: { message0: "%1", args0: [{ type: "field_variable", name: "VAR", variable: "i" }], ...both },
  word: { output: "String" },
  /** A value that holds another one. */
  minus: { message0: "%1", args0: [slot("VALUE")], output: "Number" },
  math_number: {
    message0: "%1",
    args0: [{ type: "field_number", name: "NUM", value: "0" }],
    output: "Number",
    outputShape: 2,
    colour: Colours.textField,
  },
};

for (const [type, json] of Object.entries(definitions)) defineBlock(type, () => json);

/** Its mutation says how many slots it has. */
defineBlock("list", () => ({ message0: "list", output: "Number" }), {
  mutationToDom() {
    return createXmlElement("mutation", { items: this.inputList.length - 1 });
  },
  domToMutation(mutation) {
    setItems(this, Number(mutation.getAttribute("items")));
  },
});

export function setItems(list: Block, count: number): void {
  const { inputList } = list;
  while (inputList.length - 1 > count) list.removeInput(`ITEM${inputList.length - 1}`);
  while (inputList.length - 1 < count) list.appendValueInput(`ITEM${inputList.length}`);
}

export function number(value: number, tag = "shadow"): string {
  return `<${tag} type="math_number"><field name="NUM">${value}</field></${tag}>`;
}

/** The blocks of a stack, each with its number where it has a slot, as project text. */
export function stack(...blocks: string[]): string {
  return blocks.reduceRight((rest, block) => {
    const next = rest && `<next>${rest}</next>`;
    return block.replace(/<\/block>$/, `${next}</block>`);
  }, "");
}

export function block(type: string, id = type, inside = "", attributes = ""): string {
  const slotName = { forward: "SECONDS", repeat: "TIMES" }[type];
  const slotText = slotName ? `<value name="${slotName}">${number(1)}</value>` : "";
  const bayText = inside && `<statement name="SUBSTACK">${inside}</statement>`;
  return `<block type="${type}" id="${id}" ${attributes}>${slotText}${bayText}</block>`;
}

export function at(x: number, y: number): string {
  return `x="${x}" y="${y}"`;
}

export function transformOf(block: BlockSvg | null | undefined): string | null | undefined {
  return block?.getSvgRoot().getAttribute("transform");
}

/** The block in a value slot. */
export function slotBlock(block: BlockSvg): BlockSvg | undefined {
  return block.childBlocks_.find((child) => child.outputConnection);
}
