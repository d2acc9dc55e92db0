import { genUid } from "../base/utils";
import type { Block } from "./block";

const collator = new Intl.Collator(undefined, { sensitivity: "base", numeric: true });

export function encodeEntities(rawStr: string): string {
  return rawStr.replace(/[\u00A0-\u9999<>&]/g, (char) => `&#${char.charCodeAt(0)};`);
}

/** After copying: or a shadow that the copy brings back would ask for the id of the original's. */
export function changeObscuredShadowIds(block: Block): void {
  for (const descendant of block.getDescendants(false)) {
    for (const connection of descendant.getConnections_(true)) {
      // Its own: the copied element still describes what the next copy will get.
      const shadow = connection.getShadowDom()?.cloneNode(true) as Element | undefined;
      if (!shadow) continue;
      shadow.setAttribute("id", genUid());
      connection.setShadowDom(shadow);
    }
  }
}

export function isShadowArgumentReporter(block: Block): boolean {
  return (
    block.isShadow() &&
    (block.type === "argument_reporter_boolean" || block.type === "argument_reporter_string_number")
  );
}

/** Sorts names as people do: case and accents don't count, and "item 2" comes before "item 10". */
export function compareStrings(str1: string, str2: string): number {
  return collator.compare(str1, str2);
}

/** Whether a palette may show the same block again. Not one whose shape or menus depend on the program. */
export function blockIsRecyclable(block: Block): boolean {
  if (block.mutationToDom && block.domToMutation) return false;
  if (block.getFields_().some((field) => field.referencesVariables() || field.isOptionListDynamic?.()))
    return false;
  return block.inputList.every(({ connection }) => {
    const child = connection?.targetBlock();
    return !child || blockIsRecyclable(child);
  });
}
