import { beforeEach, describe, expect, test, vi } from "vitest";
import { replaceMsg } from "../../src/core/base/msg";
import { Tessary } from "../../src/core/base/tessary";
import * as Xml from "../../src/core/model/xml";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import * as WidgetDiv from "../../src/core/widgets/widget_div";
import { closeEditor, openEditor } from "../support/editor";
import { at, block, find, load, stack } from "../support/test_blocks";

let workspace: WorkspaceSvg;

beforeEach(() => {
  vi.useFakeTimers();
  replaceMsg({
    UNDO: "Deshacer",
    REDO: "Rehacer",
    DELETE_BLOCK: "Eliminar bloque",
    DELETE_X_BLOCKS: "Eliminar %1 bloques",
    DELETE_ALL_BLOCKS: "¿Eliminar los %1 bloques?",
  });
  workspace = openEditor();
});

function openMenu(): HTMLElement[] {
  workspace.showContextMenu_(new MouseEvent("mousedown", { clientX: 50, clientY: 50 }));
  return [...WidgetDiv.DIV.querySelectorAll<HTMLElement>("[role=menuitem]")];
}

const texts = (items: HTMLElement[]) => items.map((item) => item.textContent);

describe("delete all", () => {
  test("asks first, and is one step for undo", () => {
    load(workspace, ...["a", "b", "c"].map((id, row) => block("forward", id, "", at(20, 150 * row))));
    vi.advanceTimersByTime(5);
    const items = openMenu();
    expect(texts(items)).toEqual(["Deshacer", "Rehacer", "Eliminar 3 bloques"]);

    const confirm = vi.spyOn(Tessary, "confirm").mockImplementation((_message, callback) => callback(false));
    items[2].click();
    vi.advanceTimersByTime(50);
    expect(confirm.mock.calls[0][0]).toBe("¿Eliminar los 3 bloques?");
    expect(workspace.getTopBlocks()).toHaveLength(3);

    confirm.mockImplementation((_message, callback) => callback(true));
    openMenu()[2].click();
    vi.advanceTimersByTime(50);
    expect(workspace.getTopBlocks()).toEqual([]);
    workspace.undo(false);
    expect(workspace.getTopBlocks()).toHaveLength(3);
  });

  test("leaves a block that may not be deleted, and takes what hangs on it", () => {
    load(workspace, stack(block("start", "a"), block("stop", "b"), block("stop", "c")));
    find(workspace, "a").setDeletable(false);
    vi.spyOn(Tessary, "confirm").mockImplementation((_message, callback) => callback(true));
    const items = openMenu();
    expect(texts(items)[2]).toBe("Eliminar 2 bloques");
    items[2].click();
    vi.advanceTimersByTime(50);
    expect(workspace.getAllBlocks().map(({ id }) => id)).toEqual(["a"]);
  });

  test("of nothing can't be chosen; of one block it doesn't ask", () => {
    const [, , empty] = openMenu();
    expect([empty.textContent, empty.ariaDisabled]).toEqual(["Eliminar 0 bloques", "true"]);
    load(workspace, block("stop"));
    const [, , one] = openMenu();
    expect(one.textContent).toBe("Eliminar bloque");
    one.click();
    vi.advanceTimersByTime(5);
    expect(workspace.getAllBlocks()).toEqual([]);
  });
});

test("a read-only editor has no menu", () => {
  workspace.options.readOnly = true;
  expect(openMenu()).toEqual([]);
});

test("right to left, clean up puts the column where reading starts", () => {
  closeEditor(workspace);
  workspace = openEditor({ rtl: true });
  load(workspace, block("forward", "a", "", at(300, 90)));
  workspace.cleanUp();
  expect(Xml.workspaceToDom(workspace).querySelector("block")?.getAttribute("x")).toBe("0");
});

test("clean up puts all stacks into one column, in one step", () => {
  load(workspace, block("forward", "a", "", at(300, 90)), block("stop", "b", "", at(-40, 50)));
  vi.advanceTimersByTime(5);
  workspace.cleanUp();
  vi.advanceTimersByTime(5);
  const height = find(workspace, "b").getHeightWidth().height;
  expect(find(workspace, "b").getRelativeToSurfaceXY()).toMatchObject({ x: 0, y: 0 });
  expect(find(workspace, "a").getRelativeToSurfaceXY()).toMatchObject({ x: 0, y: height + 64 });
  workspace.undo(false);
  expect(find(workspace, "a").getRelativeToSurfaceXY()).toMatchObject({ x: 300, y: 90 });
  expect(find(workspace, "b").getRelativeToSurfaceXY()).toMatchObject({ x: -40, y: 50 });
});
