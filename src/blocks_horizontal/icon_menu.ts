import type { CategoryKey } from "../blocks_common/definitions";
import { Colours } from "../core/base/colours";
import { mediaFile } from "../core/base/tessary";
import { FieldIconMenu, type IconMenuEntry } from "../core/fields/field_iconmenu";
import { Blocks } from "../core/model/blocks";

const CELL = { width: 48, height: 48 };

/** A value, its picture in the media folder, and its alternative text; null leaves a cell of the grid empty. */
export type Icon = readonly [value: string, file: string, alt: string] | null;

/** Defines a block that is a menu of pictures, to be held by a block with a picture of its own. */
export function defineIconMenu(type: string, category: CategoryKey, icons: readonly Icon[]): void {
  Blocks[type] = {
    init() {
      const { primary, secondary, tertiary, quaternary } = Colours[category];
      this.appendDummyInput().appendField(new FieldIconMenu(icons.map(menuEntry)), "CHOICE");
      this.setOutput(true);
      this.setColour(primary, secondary, tertiary, quaternary);
    },
  };
}

function menuEntry(icon: Icon): IconMenuEntry {
  if (!icon) return { type: "placeholder", ...CELL };
  const [value, file, alt] = icon;
  return { value, alt, src: mediaFile(file), ...CELL };
}
