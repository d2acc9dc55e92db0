import type { Block } from "./block";
import * as Events from "./events";
import * as Variables from "./variables";
import type { Workspace } from "./workspace";

/** Builds a block in several steps, and records it as one that came complete, with the variables that it brought. */
export function buildBlock<B extends Block>(workspace: Workspace, build: () => B): B {
  const variablesBefore = workspace.getAllVariables();
  const block = Events.withoutEvents(build);
  // A default value comes and goes with the block around it.
  if (block.isShadow()) return block;
  Events.inGroup(() => {
    // The block first, as host pages expect of a palette; where a project is read, its variables come first.
    Events.fire(new Events.BlockCreate(block));
    for (const variable of Variables.getAddedVariables(workspace, variablesBefore)) {
      Events.fire(new Events.VarCreate(variable));
    }
  });
  return block;
}
