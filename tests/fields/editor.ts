import {
  categoryStyle,
  defineBlock,
  textFieldColours,
  valueBlock,
} from "../../src/blocks_common/definitions";
import type { Field, FieldJson } from "../../src/core/fields/field";
import * as Events from "../../src/core/model/events";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { openEditor } from "../support/editor";
import { load } from "../support/projects";

// Each registers itself.
import.meta.glob("../../src/core/fields/field_*.ts", { eager: true });

/** An editor on a screen as low as that of a small tablet. */
export class SmallEditor {
  readonly workspace: WorkspaceSvg;
  /** The changes of fields, as "old > new". */
  readonly changes: string[] = [];

  constructor(height = 360) {
    const options = { scrollbars: false, sounds: false, zoom: { startScale: 0.65 } };
    this.workspace = openEditor(options, 800, height);
    this.workspace.addChangeListener((event) => {
      if (event instanceof Events.BlockChange) this.changes.push(`${event.oldValue} > ${event.newValue}`);
    });
  }

  /** Puts a field on a default block in the slot of another block, or on a loose block of its own. */
  add<T extends Field>(json: FieldJson, { x = 400, y = 100, loose = false } = {}): T {
    const slot = { type: "input_value", name: "SLOT" };
    defineBlock("holder", () => ({
      message0: "%1",
      args0: [slot],
      previousStatement: null,
      ...categoryStyle("motion"),
    }));
    defineBlock("value", () => ({
      ...valueBlock({ name: "FIELD", ...json }, "Any"),
      ...textFieldColours(),
    }));
    const place = `x="${x}" y="${y}"`;
    const xml = loose
      ? `<block type="value" ${place}/>`
      : `<block type="holder" ${place}><value name="SLOT"><shadow type="value"/></value></block>`;
    Events.withoutEvents(() => load(this.workspace, xml));
    const blocks = this.workspace.getAllBlocks(false).filter((block) => block.type === "value");
    const field = blocks
      .at(-1)
      ?.inputList.flatMap((input) => input.fieldRow)
      .find(({ name }) => name === "FIELD");
    return field as T;
  }

  /** The changes since the last call; merged as every listener gets them. */
  async takeChanges(): Promise<string[]> {
    await new Promise((resolve) => setTimeout(resolve));
    return this.changes.splice(0);
  }
}

/** The drawing that takes the presses on a field. */
export function bodyOf(field: Field): Element {
  return field.getClickTarget_();
}

export function shownText(field: Field): string | null | undefined {
  return field.textElement_?.textContent;
}
