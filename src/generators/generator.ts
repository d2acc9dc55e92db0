import { assert } from "../core/base/assert";
import { hasOwn } from "../core/base/has_own";
import { Tessary } from "../core/base/tessary";
import type { Block } from "../core/model/block";
import { behindMarkers } from "../core/model/insertion_markers";
import { NAME_TYPE as PROCEDURE_TYPE } from "../core/model/procedures";
import type { Workspace } from "../core/model/workspace";
import type { Names } from "./names";

/** The text of a statement block, or that of a value block with its order: how strongly its operator binds. */
export type Code = string | [text: string, order: number];

/** Writes a block's own text; null when it has written the text by itself. */
export type Rule = (block: Block) => Code | null;

/** Of a text that never needs parentheses, and of a place that never asks for them. */
export const ORDER_ATOMIC = 0;
export const ORDER_NONE = 99;

/** Turns blocks into the text of one language. A language adds its rules as members, by block type. */
export class Generator {
  static readonly NAME_TYPE = "generated_function";

  [member: string]: unknown;

  /** Pairs of an outer and an inner order that need no parentheses. */
  ORDER_OVERRIDES: [outer: number, inner: number][] = [];
  INDENT = "  ";
  /** Where a language breaks the lines of comments. */
  COMMENT_WRAP = 60;
  /** Written before each statement; "%1" stands for the block's id in quotes. */
  STATEMENT_PREFIX: string | null = null;
  /** Written at the start of each loop's body, with "%1" as above. */
  INFINITE_LOOP_TRAP: string | null = null;
  /** Each followed by a comma. */
  RESERVED_WORDS_ = "";
  /** Stands for a provided function's name in its text. */
  FUNCTION_NAME_PLACEHOLDER_ = "{leCUI8hutHZI4480Dc}";
  FUNCTION_NAME_PLACEHOLDER_REGEXP_ = new RegExp(this.FUNCTION_NAME_PLACEHOLDER_, "g");

  // What `provideFunction_` needs. A language that uses it makes them in `init`.
  /** Texts of the provided functions by the names that were asked for. */
  declare definitions_: Record<string, string>;
  /** The names that they got. */
  declare functionNames_: Record<string, string>;
  declare variableDB_: Names;

  constructor(readonly name_: string) {}

  // What a language may replace.

  /** Before each run. */
  init(_workspace: Workspace): void {}

  /** Adds to a block's text what belongs to it, such as the blocks below. */
  scrub_(_block: Block, code: string): string {
    return code;
  }

  finish(code: string): string {
    return code;
  }

  /** Makes a line of a value that stands alone. */
  scrubNakedValue(line: string): string {
    return line;
  }

  /** The text of all stacks, from the top of the canvas to its bottom, or only of those that begin with these blocks. */
  workspaceToCode(workspace?: Workspace | null, topBlocks?: readonly Block[]): string {
    const source = workspace ?? guessWorkspace();
    this.init(source);
    const texts: string[] = [];
    for (const block of topBlocks ?? source.getTopBlocks(true)) {
      const code = this.blockToCode(block);
      const text = typeof code === "string" ? code : code[0];
      if (text) texts.push(block.outputConnection ? this.scrubNakedValue(text) : text);
    }
    return this.finish(texts.join("\n"))
      .replace(/^\s+\n/, "")
      .replace(/\n\s+$/, "\n")
      .replace(/[ \t]+\n/g, "\n");
  }

  blockToCode(start: Block | null): Code {
    const block = behindMarkers(start);
    if (!block) return "";
    if (block.disabled) return this.blockToCode(block.getNextBlock());
    const rule = this[block.type];
    const ignorance = `Language "${this.name_}" does not know how to generate code for block type "%s".`;
    assert(typeof rule === "function", ignorance, block.type);
    const code: unknown = rule.call(this, block);
    if (Array.isArray(code)) {
      assert(block.outputConnection, 'Expecting string from statement block "%s".', block.type);
      return [this.scrub_(block, code[0]), code[1]];
    }
    if (code === null) return "";
    assert(typeof code === "string", "Invalid code generated: %s", code);
    return this.scrub_(block, withBlockId(this.STATEMENT_PREFIX, block.id) + code);
  }

  /** The text of the block in a value input, in parentheses where the text around it binds more tightly. */
  valueToCode(block: Block, name: string, outerOrder: number): string {
    assert(isNumber(outerOrder), 'Expecting valid order from block "%s".', block.type);
    const target = block.getInputTargetBlock(name);
    const code = this.blockToCode(target);
    if (!target || code === "") return "";
    assert(Array.isArray(code), 'Expecting tuple from value block "%s".', target.type);
    const [text, innerOrder] = code;
    assert(isNumber(innerOrder), 'Expecting valid order from value block "%s".', target.type);
    return text && this.needsParentheses_(outerOrder, innerOrder) ? `(${text})` : text;
  }

  private needsParentheses_(outerOrder: number, innerOrder: number): boolean {
    const outer = Math.floor(outerOrder);
    const inner = Math.floor(innerOrder);
    if (outer > inner) return false;
    if (outer === inner && (outer === ORDER_ATOMIC || outer === ORDER_NONE)) return false;
    return !this.ORDER_OVERRIDES.some((pair) => pair[0] === outerOrder && pair[1] === innerOrder);
  }

  /** The indented text of the stack in a statement input. */
  statementToCode(block: Block, name: string): string {
    const target = block.getInputTargetBlock(name);
    const code = this.blockToCode(target);
    assert(typeof code === "string", 'Expecting code from statement block "%s".', target?.type);
    return code && this.prefixLines(code, this.INDENT);
  }

  prefixLines(text: string, prefix: string): string {
    return prefix + text.replace(/\n(?!$)/g, () => `\n${prefix}`);
  }

  /** The comments on a block and on all blocks below and inside it. */
  allNestedComments(block: Block): string {
    const comments = block.getDescendants(true).map((each) => each.getCommentText());
    return comments
      .filter(Boolean)
      .map((comment) => `${comment}\n`)
      .join("");
  }

  addLoopTrap(branch: string, id: string): string {
    const body = withBlockId(this.INFINITE_LOOP_TRAP, id) + branch;
    return this.STATEMENT_PREFIX
      ? body + this.prefixLines(withBlockId(this.STATEMENT_PREFIX, id), this.INDENT)
      : body;
  }

  /** @param words Separated by commas. */
  addReservedWords(words: string): void {
    this.RESERVED_WORDS_ += `${words},`;
  }

  /** Adds a function to the program text, once for each desired name, and returns the name that it got. */
  provideFunction_(desiredName: string, code: readonly string[]): string {
    if (!hasOwn(this.definitions_, desiredName)) {
      const name = this.variableDB_.getDistinctName(desiredName, PROCEDURE_TYPE);
      this.functionNames_[desiredName] = name;
      this.definitions_[desiredName] = code
        .join("\n")
        .replace(this.FUNCTION_NAME_PLACEHOLDER_REGEXP_, () => name)
        .replace(/^(?: {2})+/gm, (spaces) => this.INDENT.repeat(spaces.length / 2));
    }
    return this.functionNames_[desiredName];
  }
}

function guessWorkspace(): Workspace {
  console.warn("No workspace specified in workspaceToCode call.  Guessing.");
  const workspace = Tessary.getMainWorkspace();
  assert(workspace, "There is no workspace to generate code for.");
  return workspace;
}

function withBlockId(text: string | null, id: string): string {
  // Through a function, since an id may hold "$&".
  return (text ?? "").replaceAll("%1", () => `'${id}'`);
}

function isNumber(order: unknown): order is number {
  return typeof order === "number" && !Number.isNaN(order);
}
