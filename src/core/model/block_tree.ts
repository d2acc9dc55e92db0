import type { Block } from "./block";
import type { Connection } from "./connection";

export function getSurroundParent(start: Block): Block | null {
  let block = start;
  let parent = block.getParent();
  while (parent?.getNextBlock() === block) {
    block = parent;
    parent = block.getParent();
  }
  return parent;
}

export function getDescendants(root: Block, ordered: boolean, ignoreShadows: boolean): Block[] {
  const found: Block[] = [];
  const waiting = [root];
  for (let block = waiting.pop(); block; block = waiting.pop()) {
    found.push(block);
    const children = block.getChildren(ordered);
    // The last one first: the block that is added last is visited next.
    for (let index = children.length - 1; index >= 0; index--) {
      if (!ignoreShadows || !children[index].isShadow()) waiting.push(children[index]);
    }
  }
  return found;
}

/** The next block of the stack. A default value below a block goes with it, like those in its inputs. */
export function getFollowingBlock<B extends Block>(block: B): B | null {
  const next = block.getNextBlock() as B | null;
  return next?.isShadow() ? null : next;
}

export function lastConnectionInStack(block: Block): Connection | null {
  let connection = block.nextConnection;
  for (let next = connection?.targetBlock(); next; next = connection?.targetBlock()) {
    connection = next.nextConnection;
  }
  return connection;
}

export function getMatchingConnection(
  block: Block,
  otherBlock: Block,
  connection: Connection,
): Connection | null {
  const own = block.getConnections_(true);
  const others = otherBlock.getConnections_(true);
  if (own.length !== others.length) throw new Error("Connection lists did not match in length.");
  return own[others.indexOf(connection)] ?? null;
}

export function allInputsFilled(top: Block, shadowBlocksAreFilled: boolean): boolean {
  return top.getDescendants(false).every((block) => {
    if (block.isShadow() && !shadowBlocksAreFilled) return false;
    return block.inputList.every(({ connection }) => !connection || connection.isConnected());
  });
}
