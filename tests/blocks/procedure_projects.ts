import { createXmlElement } from "../../src/core/base/xml_text";
import * as Procedures from "../../src/core/model/procedures";
import type { Workspace } from "../../src/core/model/workspace";
import type { FurtherEdit } from "../support/random_edits";

export interface Argument {
  id: string;
  name?: string;
  type?: string;
}

/** The description of a procedure whose arguments stand behind its label. */
export function signature(label: string, args: Argument[] = [], generateShadows = false): Element {
  return createXmlElement("mutation", {
    ...(generateShadows && { generateshadows: true }),
    proccode: [label, ...args.map(({ type = "s" }) => `%${type}`)].join(" "),
    argumentids: JSON.stringify(args.map(({ id }) => id)),
    argumentnames: JSON.stringify(args.map(({ id, name = id }) => name)),
    argumentdefaults: JSON.stringify(args.map(({ id }) => `default ${id}`)),
    warp: false,
  });
}

/** The blocks in the body follow the hat. */
export function definition(mutation: Element, body = ""): string {
  const prototype = `<shadow type="procedures_prototype" id="P">${mutation.outerHTML}</shadow>`;
  return `<block type="procedures_definition" id="D"><statement name="custom_block">${prototype}</statement>
    ${body && `<next>${body}</next>`}</block>`;
}

/** @param inside What stands in the inputs, by argument id. */
export function call(id: string, mutation: Element, inside: Record<string, string> = {}): string {
  const values = Object.entries(inside).map(([name, blocks]) => `<value name="${name}">${blocks}</value>`);
  return `<block type="procedures_call" id="${id}" x="300" y="${id.length * 90}">${mutation.outerHTML}${values.join("")}</block>`;
}

export function text(id: string, value: string): string {
  return `<shadow type="text" id="${id}"><field name="TEXT">${value}</field></shadow>`;
}

export function reporter(id: string, name: string): string {
  return `<block type="argument_reporter_string_number" id="${id}"><field name="VALUE">${name}</field></block>`;
}

/** Folds a definition or a call away, or unfolds it. */
export const collapse: FurtherEdit = (workspace, random) => {
  const blocks = workspace
    .getAllBlocks(true)
    .filter((block) => block.type.startsWith("procedures_") && !block.isShadow());
  const block = blocks[random(blocks.length)];
  block?.setCollapsed(!block.isCollapsed());
  return `${block?.type} collapsed: ${block?.isCollapsed()}`;
};

/** Gives the first procedure another signature, each time under a new label. */
export const editProcedure: FurtherEdit = (workspace: Workspace, random) => {
  const [old] = Procedures.allProcedureMutations(workspace);
  if (!old) return "no procedure";
  const list = (name: string): string[] => JSON.parse(old.getAttribute(name) ?? "");
  const procCode = old.getAttribute("proccode") ?? "";
  const names = list("argumentnames");
  const types = procCode.match(/(?<=%)./g) ?? [];
  const args = list("argumentids").map((id, index) => ({ id, name: names[index], type: types[index] }));
  const one = (letters: string) => letters[random(letters.length)];
  const target = random(args.length);
  const newArgument = () => ({ id: `id${random(1e6)}`, name: one("xyz"), type: one("nbs") });
  const edits = [
    () => args.splice(target, 1),
    () => args.splice(target, 0, newArgument()),
    () => args.reverse(),
    () => args[target] && Object.assign(args[target], { name: one("xyz") }),
    () => args[target] && Object.assign(args[target], { type: one("nbs") }),
  ];
  edits[random(edits.length)]();
  const edited = signature(`go${random(1e6)}`, args, random(2) === 0);
  Procedures.mutateCallersAndPrototype(procCode, workspace, edited);
  return `${procCode} to ${edited.getAttribute("proccode")}`;
};
