import { assert } from "../base/assert";
import { ALIGN_CENTRE, ALIGN_LEFT, ALIGN_RIGHT } from "../base/constants";
import { replaceMessageReferences, type Token, tokenizeInterpolation } from "../base/utils";
import type { Field, FieldJson } from "../fields/field";
import type { Block } from "./block";
import type { Colour } from "./block_colour";
import type { TypeCheck } from "./connection";
import * as Extensions from "./extensions";
import { fieldFromJson } from "./field_types";
import type { Input } from "./input";

/** A row or field in a block's description. */
export interface ArgumentJson extends FieldJson {
  check?: TypeCheck;
  align?: string;
  /** What to use where the field's class is missing. */
  alt?: ArgumentJson | string;
}

/** The description of a block. For the connections null means that any type fits. */
export interface BlockJson {
  type?: string;
  [message: `message${number}`]: string;
  [args: `args${number}`]: ArgumentJson[] | null;
  [align: `lastDummyAlign${number}`]: string;
  colour?: Colour;
  colourSecondary?: Colour;
  colourTertiary?: Colour;
  colourQuaternary?: Colour;
  inputsInline?: boolean;
  output?: TypeCheck;
  previousStatement?: TypeCheck;
  nextStatement?: TypeCheck;
  tooltip?: string;
  enableContextMenu?: boolean;
  helpUrl?: string;
  mutator?: string;
  extensions?: string[] | string;
  outputShape?: number | null;
  checkboxInFlyout?: boolean;
  category?: string;
}

const ALIGNMENTS: Readonly<Record<string, number>> = {
  LEFT: ALIGN_LEFT,
  RIGHT: ALIGN_RIGHT,
  CENTRE: ALIGN_CENTRE,
};

export function jsonInit(block: Block, json: BlockJson): void {
  const isOutputAndStatement = (json.output ?? null) !== null && (json.previousStatement ?? null) !== null;
  const name = json.type ? `Block "${json.type}": ` : "";
  assert(!isOutputAndStatement, "%sMust not have both an output and a previousStatement.", name);

  if (json.colour !== undefined) block.setColourFromJson_(json);
  for (let i = 0; json[`message${i}`] !== undefined; i++) {
    block.interpolate_(json[`message${i}`], json[`args${i}`] ?? [], json[`lastDummyAlign${i}`]);
  }
  if (json.inputsInline !== undefined) block.setInputsInline(json.inputsInline);
  if (json.output !== undefined) block.setOutput(true, json.output);
  if (json.previousStatement !== undefined) block.setPreviousStatement(true, json.previousStatement);
  if (json.nextStatement !== undefined) block.setNextStatement(true, json.nextStatement);
  if (json.tooltip !== undefined) block.setTooltip(replaceMessageReferences(json.tooltip));
  if (json.enableContextMenu !== undefined) block.contextMenu = !!json.enableContextMenu;
  if (json.helpUrl !== undefined) block.setHelpUrl(replaceMessageReferences(json.helpUrl));
  applyExtensions(block, json);
  if (json.outputShape !== undefined) block.setOutputShape(json.outputShape);
  if (json.checkboxInFlyout !== undefined) block.setCheckboxInFlyout(json.checkboxInFlyout);
  if (json.category !== undefined) block.setCategory(json.category);
}

/** After rows and connections, which extensions may look at. */
function applyExtensions(block: Block, json: BlockJson): void {
  if (typeof json.extensions === "string") {
    console.warn(
      `JSON attribute 'extensions' should be an array of strings. Found raw string in JSON for '${json.type}' block.`,
    );
    json.extensions = [json.extensions];
  }
  if (json.mutator !== undefined) Extensions.apply(json.mutator, block, true);
  for (const extension of json.extensions ?? []) Extensions.apply(extension, block, false);
}

/** Messages without references, already split: they read the same in every language, and each new block brings one. */
const plainMessages = new Map<string, readonly Token[]>();

function tokensOf(message: string): readonly Token[] {
  const known = plainMessages.get(message);
  if (known) return known;
  const tokens = tokenizeInterpolation(message);
  if (!message.includes("%{")) plainMessages.set(message, tokens);
  return tokens;
}

/** A part of a message: a text for a label, or an argument. */
type MessagePart = string | ArgumentJson;

/** A field, or the text of a label, that joins the next row. */
interface WaitingField {
  field: Field | string;
  name?: string;
}

export function interpolate(
  block: Block,
  message: string,
  args: ArgumentJson[],
  lastDummyAlign?: string,
): void {
  const elements = messageElements(block, message, args);
  const [last] = elements.slice(-1);
  if (typeof last === "string" || last?.type?.startsWith("field_")) {
    elements.push({ type: "input_dummy", align: lastDummyAlign });
  }
  const waiting: WaitingField[] = [];
  for (const element of elements) addElement(block, element, waiting);
}

function messageElements(block: Block, message: string, args: readonly ArgumentJson[]): MessagePart[] {
  const fail = (fault: string) => new Error(`Block "${block.type}": ${fault}`);
  const used = new Set<number>();
  const elements: MessagePart[] = [];
  for (const token of tokensOf(message)) {
    if (typeof token === "number") {
      if (token <= 0 || token > args.length) throw fail(`Message index %${token} out of range.`);
      if (used.has(token)) throw fail(`Message index %${token} duplicated.`);
      used.add(token);
      elements.push(args[token - 1]);
    } else if (token.trim()) {
      elements.push(token.trim());
    }
  }
  if (used.size !== args.length) throw fail(`Message does not reference all ${args.length} arg(s).`);
  return elements;
}

/** A row takes all fields that wait; a field waits for the next row. */
function addElement(block: Block, element: MessagePart, waiting: WaitingField[]): void {
  if (typeof element === "string") {
    waiting.push({ field: element });
    return;
  }
  const row = appendRow(block, element);
  if (row) {
    if (element.check) row.setCheck(element.check);
    if (element.align) row.setAlign(ALIGNMENTS[element.align] ?? row.align);
    for (const { field, name } of waiting.splice(0)) row.appendField(field, name);
    return;
  }
  const field = fieldFromJson(element);
  if (field) waiting.push({ field, name: element.name });
  else if (element.alt) addElement(block, element.alt, waiting);
  else warnOfMissingField(element.type);
}

function appendRow(block: Block, { type, name = "" }: ArgumentJson): Input | null {
  switch (type) {
    case "input_value":
      return block.appendValueInput(name);
    case "input_statement":
      return block.appendStatementInput(name);
    case "input_dummy":
      return block.appendDummyInput(name);
    default:
      return null;
  }
}

function warnOfMissingField(type: string): void {
  console.warn(
    `Tessary could not create a field of type ${type}. You may need to register your custom field.`,
    "See Field.register.",
  );
}
