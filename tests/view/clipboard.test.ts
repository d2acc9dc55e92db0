import { beforeEach, describe, expect, test, vi } from "vitest";
import { Tessary } from "../../src/core/base/tessary";
import "../../src/core/bubbles/workspace_comment_svg";
import { FieldColour } from "../../src/core/fields/field_colour";
import * as Xml from "../../src/core/model/xml";
import { copy_, duplicate_, onKeyDown_ } from "../../src/core/view/menus/clipboard";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import * as WidgetDiv from "../../src/core/widgets/widget_div";
import { closeEditor, openEditor } from "../support/editor";
import { at, block, find, load, settle, stack } from "../support/test_blocks";

const KEYS = { Backspace: 8, Escape: 27, Delete: 46, c: 67, v: 86, x: 88, z: 90 };

function press(key: keyof typeof KEYS, modifiers: KeyboardEventInit = {}, target: Element = document.body) {
  const event = new KeyboardEvent("keydown", { keyCode: KEYS[key], cancelable: true, ...modifiers });
  Object.defineProperty(event, "target", { value: target });
  onKeyDown_(event);
  return event;
}

const ctrl = { ctrlKey: true };

function places(workspace: WorkspaceSvg): [number, number][] {
  return workspace.getTopBlocks().map((top) => {
    const { x, y } = top.getRelativeToSurfaceXY();
    return [x, y];
  });
}

let workspace: WorkspaceSvg;

beforeEach(() => {
  workspace = openEditor();
  Tessary.selected = null;
});

test("each paste goes clear of the ones before and can be undone alone", async () => {
  load(workspace, block("stop", "a", "", at(200, 80)));
  find(workspace, "a").select();
  await settle();
  workspace.clearUndo();

  press("x", ctrl);
  expect(places(workspace)).toEqual([]);
  for (let count = 0; count < 3; count++) {
    press("v", ctrl);
    await settle();
  }
  const pasted: [number, number][] = [
    [200, 80],
    [248, 176],
    [296, 272],
  ];
  expect(places(workspace)).toEqual(pasted);
  expect(Tessary.selected).toBe(workspace.getTopBlocks()[2]);
  for (const rest of [pasted.slice(0, 2), pasted.slice(0, 1), [], [[200, 80]]]) {
    press("z", ctrl);
    await settle();
    expect(places(workspace)).toEqual(rest);
  }
  press("z", { metaKey: true, shiftKey: true });
  expect(places(workspace)).toEqual([]);
});

test("in a small editor that doesn't scroll, each of many pastes can be seen", async () => {
  closeEditor(workspace);
  workspace = openEditor({ scrollbars: false, zoom: { startScale: 0.55 } }, 800, 360);
  load(workspace, block("forward", "a", "", at(200, 80)));
  find(workspace, "a").select();
  press("c", ctrl);
  for (let count = 0; count < 14; count++) press("v", ctrl);
  await settle();
  expect(new Set(places(workspace).map(String)).size).toBe(15);
  for (const [x, y] of places(workspace)) {
    expect([x >= 0, x <= 1400, y >= 0, y <= 600]).toEqual([true, true, true, true]);
  }
});

test("copies of a long row lie on no other one as long as there is room", async () => {
  closeEditor(workspace);
  workspace = openEditor({ scrollbars: false, zoom: { startScale: 0.65 } }, 800, 500);
  workspace.keepsRowsWhole = true;
  // It stands out above the first block.
  const loop = block("repeat", "outer", stack(block("stop"), block("repeat", "inner", block("stop"))));
  load(workspace, stack(block("stop", "a", "", at(300, 200)), block("stop"), loop, block("stop")));
  find(workspace, "a").select();
  press("c", ctrl);
  for (let count = 0; count < 3; count++) press("v", ctrl);
  await settle();
  const boxes = workspace.getTopBlocks().map((top) => top.getSvgRoot().getBoundingClientRect());
  const doTouch = (a: DOMRect, b: DOMRect) =>
    a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
  expect(boxes.filter((box) => boxes.some((other) => other !== box && doTouch(box, other)))).toEqual([]);
});

test("a paste brings a deleted variable back, and one undo takes both", async () => {
  load(workspace, `<block type="set" id="a" ${at(10, 10)}><field name="VAR" id="V">one</field></block>`);
  copy_(find(workspace, "a"));
  workspace.deleteVariableById("V");
  await settle();
  press("v", ctrl);
  expect(workspace.getVariableById("V")?.name).toBe("one");
  workspace.undo(false);
  expect([workspace.getAllBlocks(), workspace.getAllVariables()]).toEqual([[], []]);
});

test("two pastes share no id, not even that of a covered number", () => {
  const slot = `<value name="SECONDS"><shadow type="math_number" id="s"/><block type="math_number"/></value>`;
  load(workspace, `<block type="forward" id="a" ${at(10, 10)}>${slot}</block>`);
  copy_(find(workspace, "a"));
  press("v", ctrl);
  press("v", ctrl);
  const ids = [...Xml.workspaceToDom(workspace).querySelectorAll("[id]")].map(({ id }) => id);
  expect(new Set(ids).size).toBe(9);
});

test("a cut takes one block out of its stack and copies those after it too", () => {
  load(workspace, stack(block("stop", "a", "", at(10, 20)), block("stop", "b"), block("stop", "c")));
  find(workspace, "b").select();
  press("x", ctrl);
  expect(find(workspace, "a").getNextBlock()?.id).toBe("c");
  press("v", ctrl);
  expect(find(workspace, "b").getNextBlock()?.type).toBe("stop");
  expect(workspace.getAllBlocks()).toHaveLength(4);
});

test("a deletion is one step to undo, also with a picker open", async () => {
  WidgetDiv.createDom();
  load(workspace, stack(block("stop", "a", "", at(10, 20)), block("stop", "b"), block("stop", "c")));
  find(workspace, "b").select();
  await settle();
  WidgetDiv.show({}, false, FieldColour.widgetDispose_);
  press("Delete");
  await settle();
  press("z", ctrl);
  expect(find(workspace, "b").getNextBlock()?.id).toBe("c");
  expect(places(workspace)).toEqual([[10, 20]]);
});

test("a copy keeps away from connections it would seem to join", async () => {
  load(workspace, block("stop", "a", "", at(100, 100)), block("stop", "b", "", at(180, 100)));
  await settle();
  copy_(find(workspace, "b"));
  find(workspace, "b").dispose(false);
  press("v", ctrl);
  expect(places(workspace)[1]).toEqual([228, 196]);
});

describe("no key changes anything", () => {
  beforeEach(() => {
    load(workspace, block("stop", "a"));
    find(workspace, "a").select();
  });

  test("while a text is edited, in a read-only, a hidden or a removed editor", () => {
    press("Delete", {}, document.createElement("textarea"));
    workspace.options.readOnly = true;
    expect(press("Backspace").defaultPrevented).toBe(false);
    workspace.options.readOnly = false;
    workspace.setVisible(false);
    press("Delete");
    expect(workspace.getAllBlocks()).toHaveLength(1);
    workspace.dispose();
    expect(press("z", ctrl).defaultPrevented).toBe(false);
    Tessary.mainWorkspace = null;
    press("Escape");
  });

  test.each(["text", "date"])("while a field of type %s in a web component is edited", (type) => {
    const component = document.body.appendChild(document.createElement("host-field"));
    const field = component.attachShadow({ mode: "open" }).appendChild(document.createElement("input"));
    field.type = type;
    const options = { keyCode: KEYS.Delete, bubbles: true, composed: true };
    field.dispatchEvent(new KeyboardEvent("keydown", options));
    component.remove();
    expect(workspace.getAllBlocks()).toHaveLength(1);
  });

  test("which the page has handled itself", () => {
    const list = document.body.appendChild(document.createElement("ul"));
    list.addEventListener("keydown", (event) => event.preventDefault());
    const options = { keyCode: KEYS.Delete, bubbles: true, cancelable: true };
    list.dispatchEvent(new KeyboardEvent("keydown", options));
    list.remove();
    expect(workspace.getAllBlocks()).toHaveLength(1);
  });

  test("while something is dragged; Backspace still doesn't leave the page", () => {
    vi.spyOn(workspace, "isDragging").mockReturnValue(true);
    expect(press("Backspace").defaultPrevented).toBe(true);
    press("x", ctrl);
    expect(workspace.getAllBlocks()).toHaveLength(1);
  });
});

test("Escape closes what is open", () => {
  WidgetDiv.show({}, false);
  press("Escape");
  expect(WidgetDiv.isVisible()).toBe(false);
});

test("a copy goes to the main workspace when it came from a palette or from an editor that is gone", () => {
  const other = openEditor();
  Tessary.mainWorkspace = workspace;
  load(other, block("stop", "a"));
  copy_(find(other, "a"));
  other.isFlyout = true;
  other.targetWorkspace = workspace;
  press("v", ctrl);
  expect(workspace.getAllBlocks()).toHaveLength(1);

  other.isFlyout = false;
  closeEditor(other);
  press("v", ctrl);
  expect(workspace.getAllBlocks()).toHaveLength(2);
});

test("a duplicate leaves the clipboard alone", () => {
  load(workspace, block("stop", "a", "", at(10, 10)), block("forward", "b", "", at(10, 200)));
  copy_(find(workspace, "a"));
  duplicate_(find(workspace, "b"));
  press("v", ctrl);
  expect(workspace.getTopBlocks().map((top) => top.type)).toEqual(["stop", "forward", "forward", "stop"]);
});

test("a comment is copied, pasted beside itself and cut like a block", async () => {
  workspace.paste(
    Xml.textToDom(`<xml><Comment x="300" y="200" w="200" h="150">hola</Comment></xml>`).children[0],
  );
  const [comment] = workspace.getTopComments();
  expect(comment.getXY()).toMatchObject({ x: 350, y: 250 });
  expect(Tessary.selected).toBe(comment);
  press("x", ctrl);
  expect(workspace.getTopComments()).toEqual([]);
  press("v", ctrl);
  await settle();
  expect(workspace.getTopComments()[0].getXY()).toMatchObject({ x: 400, y: 300 });
  workspace.undo(false);
  expect(workspace.getTopComments()).toEqual([]);
  for (let count = 0; count < 3; count++) press("v", ctrl);
  expect(workspace.getTopComments().map((one) => one.getXY().x)).toEqual([400, 450, 500]);
});
