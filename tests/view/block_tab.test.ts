import { expect, test, vi } from "vitest";
import { FieldTextInput } from "../../src/core/fields/field_textinput";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { openEditor } from "../support/editor";
import { block, find, load, slotBlock, stack } from "../support/test_blocks";

let workspace: WorkspaceSvg;

test("the Tab key goes from number to number along a stack, into bays and back out", () => {
  workspace = openEditor();
  load(
    workspace,
    stack(
      block("forward", "a"),
      block("repeat", "b", block("forward", "c")),
      block("forward", "locked"),
      block("forward", "hidden", "", 'collapsed="true"'),
      block("forward", "d"),
    ),
  );
  slotBlock(find(workspace, "locked"))?.setEditable(false);
  const opened = vi.spyOn(FieldTextInput.prototype, "showEditor_").mockImplementation(() => {});

  const goFrom = (id: string, forward: boolean): string | undefined => {
    opened.mockClear();
    const value = slotBlock(find(workspace, id));
    value?.tab(value.inputList[0].fieldRow[0] as FieldTextInput, forward);
    return (opened.mock.contexts[0] as FieldTextInput | undefined)?.sourceBlock_?.getParent()?.id;
  };
  const tour = (forward: boolean) => ["a", "b", "c", "d"].map((id) => goFrom(id, forward));
  expect(tour(true)).toEqual(["c", "d", undefined, undefined]);
  expect(tour(false)).toEqual([undefined, "c", "a", "b"]);
});
