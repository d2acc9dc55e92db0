import type { Block } from "../../src/core/model/block";
import type { Connection } from "../../src/core/model/connection";
import type { Workspace } from "../../src/core/model/workspace";
import "../support/test_blocks";

/** What the first letter of an id stands for. */
const TYPES: Record<string, string> = {
  s: "stop",
  e: "end",
  k: "picky_below",
  c: "repeat",
  d: "picky_repeat",
  h: "frame",
  p: "forward",
  v: "minus",
  n: "math_number",
  t: "word",
};

/** Builds stacks from a text such as "s1 c1(s2 s3) s4 | p1(v1)". */
export function build(workspace: Workspace, stacks: string): void {
  const around: (Connection | null)[] = [];
  let last: Block | null = null;
  let open: Connection | null = null;
  for (const token of stacks.match(/\w+|[()|]/g) ?? []) {
    if (token === "|") open = null;
    else if (token === "(") {
      around.push(open);
      open = last?.inputList[0].connection ?? null;
    } else if (token === ")") open = around.pop() ?? null;
    else {
      last = workspace.newBlock(TYPES[token[0]], token);
      open?.connect(last.outputConnection ?? last.previousConnection);
      open = last.nextConnection;
    }
  }
}

/** The reverse of `build`, the stacks in the order of their names. */
export function stacksOf(workspace: Workspace): string {
  return workspace.getTopBlocks().map(stackOf).sort().join(" | ");
}

function stackOf(block: Block): string {
  const inside = block.inputList[0]?.connection?.targetBlock();
  const next = block.getNextBlock();
  return `${block.id}${inside ? `(${stackOf(inside)})` : ""}${next ? ` ${stackOf(next)}` : ""}`;
}

/** The connection that "s1.next", "s1.previous", "v1.output" or "c1.in" names. */
export function connectionOf(workspace: Workspace, name: string): Connection {
  const [id, side] = name.split(".");
  const block = workspace.getBlockById(id);
  const connection =
    {
      next: block?.nextConnection,
      previous: block?.previousConnection,
      output: block?.outputConnection,
      in: block?.inputList[0]?.connection,
    }[side] ?? null;
  if (!connection) throw new Error(`No connection ${name}`);
  return connection;
}
