// The arguments of a call: slots for values.
import { genUid } from "../core/base/utils";
import { createXmlElement } from "../core/base/xml_text";
import type { Input } from "../core/model/input";
import type { OldArguments, ProcedureBlock } from "./procedure_block";
import type { ArgumentType } from "./procedure_code";
import { createShadow } from "./procedure_shadow";

interface CallBlock extends ProcedureBlock {
  attachShadow_(input: Input, type: ArgumentType): void;
  buildShadowDom_(type: ArgumentType): Element;
}

/** The block for a value that is typed into an argument, its field, and the value that it begins with. */
function defaultValue(type: ArgumentType): [string, string, string] {
  return type === "n" ? ["math_number", "NUM", "1"] : ["text", "TEXT", ""];
}

export function populateArgumentOnCaller_(
  this: CallBlock,
  type: ArgumentType,
  _index: number,
  oldArguments: OldArguments,
  id: string,
  input: Input,
): void {
  const old = oldArguments.get(id);
  const output = old?.block?.outputConnection;
  // The argument may have become one of another type.
  if (!old || !output || !input.connection?.checkType_(output)) {
    if (this.generateShadows_) this.attachShadow_(input, type);
    return;
  }
  old.block = null;
  input.connection.connect(output);
  if (type === "b") return;
  input.connection.setShadowDom(old.shadow ?? (this.generateShadows_ ? this.buildShadowDom_(type) : null));
}

export function buildShadowDom_(this: CallBlock, type: ArgumentType): Element {
  const [blockType, name, value] = defaultValue(type);
  // With an id, or the project would not be quite the same after the shadow was uncovered and covered again.
  const attributes = { type: blockType, id: genUid() };
  return createXmlElement("shadow", attributes, createXmlElement("field", { name }, value));
}

export function attachShadow_(this: CallBlock, input: Input, type: ArgumentType): void {
  if (type === "b") return;
  input.connection?.connect(createShadow(this, ...defaultValue(type)).outputConnection);
}
