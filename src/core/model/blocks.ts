import { assert } from "../base/assert";
import type { Block } from "./block";
import type { BlockJson } from "./block_json";

type Hook =
  | "init"
  | "onchange"
  | "mutationToDom"
  | "domToMutation"
  | "decompose"
  | "compose"
  | "saveConnections"
  | "customContextMenu"
  | "getProcCode"
  | "getDeveloperVars";

/** What every block of a type gets: the hooks that the toolkit calls, and members that they need themselves. */
export type BlockDefinition = Partial<Pick<Block, Hook>> & Record<string, unknown> & ThisType<Block>;

/** The definitions of all blocks, by type. */
export const Blocks: Record<string, BlockDefinition | undefined> = Object.create(null);

export function definitionOf(type: string): BlockDefinition {
  const definition = Blocks[type];
  assert(definition && typeof definition === "object", 'Error: Unknown block type "%s".', type);
  return definition;
}

/** Adds definitions that are nothing but a description; skips those that can't be added, with a warning. */
export function defineBlocksWithJsonArray(definitions: readonly (BlockJson | null | undefined)[]): void {
  for (const [index, json] of definitions.entries()) {
    if (!json) {
      console.warn(`Block definition #${index} in JSON array is ${json}. Skipping.`);
    } else if (!json.type) {
      console.warn(`Block definition #${index} in JSON array is missing a type attribute. Skipping.`);
    } else {
      if (Blocks[json.type]) {
        console.warn(
          `Block definition #${index} in JSON array overwrites prior definition of "${json.type}".`,
        );
      }
      Blocks[json.type] = {
        init() {
          this.jsonInit(json);
        },
      };
    }
  }
}
