import { vi } from "vitest";
import { Tessary } from "../../src/core/base/tessary";
import { FieldTextInput } from "../../src/core/fields/field_textinput";
import type { Block } from "../../src/core/model/block";
import type { Workspace } from "../../src/core/model/workspace";
import { copy_, onKeyDown_ } from "../../src/core/view/menus/clipboard";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { hideChaff } from "../../src/core/widgets/chaff";
import * as DropDownDiv from "../../src/core/widgets/drop_down_div";
import * as WidgetDiv from "../../src/core/widgets/widget_div";
import type { FurtherEdit } from "./random_edits";

type Random = (below: number) => number;

const KEY_V = 86;
const KEY_X = 88;
/** In an editor in the corner of the page, 1000 pixels wide, with a palette at its left or upper edge. */
const MIDDLE = { x: 500, y: 300 };
const PALETTE = { x: 20, y: 20 };
const OUTSIDE = { x: 1100, y: 300 };

/** What a person does in a drawn workspace. Dialogs are answered at once. */
export const actions: FurtherEdit[] = [
  take,
  take,
  chooseForBlock,
  chooseForBlock,
  paste,
  cut,
  choose,
  choose,
  choose,
  type,
  type,
  drop,
  drop,
  deleteVariable,
  chooseForAll,
].map((act) => (workspace, random) => {
  answerDialogs(random);
  return act(workspace, random);
});

function pick<T>(items: readonly T[], random: Random): T | undefined {
  return items[random(items.length)];
}

function pickMovable(workspace: Workspace, random: Random) {
  const blocks = (workspace as WorkspaceSvg).getAllBlocks(true);
  return pick(
    blocks.filter((block) => block.isMovable()),
    random,
  );
}

function answerDialogs(random: Random): void {
  vi.spyOn(window, "alert").mockImplementation(() => {});
  vi.spyOn(Tessary, "confirm").mockImplementation((_question, answer) => answer(random(3) > 0));
  vi.spyOn(Tessary, "prompt").mockImplementation((_question, _name, answer) => answer(`name ${random(5)}`));
}

function take(workspace: Workspace, random: Random): string {
  const palette = (workspace as WorkspaceSvg).getFlyout()?.getWorkspace();
  const block = pick(palette?.getTopBlocks() ?? [], random);
  if (!block) return "nothing to take";
  const press = { clientX: PALETTE.x, clientY: PALETTE.y, bubbles: true };
  block.getSvgRoot().dispatchEvent(new MouseEvent("mousedown", press));
  return `${block.type} out of the palette, ${release(random)}`;
}

/** A line of the menu of a block; the first one mostly copies it. */
function chooseForBlock(workspace: Workspace, random: Random): string {
  const block = pickMovable(workspace, random);
  if (!block) return "nothing to choose for";
  const byTouch = random(2) === 0;
  const press = { type: "mousedown", clientX: MIDDLE.x, clientY: MIDDLE.y, target: block.getSvgRoot() };
  const opening = { ...press, ...(byTouch && { type: "touchstart", changedTouches: [{ identifier: 1 }] }) };
  block.showContextMenu_(opening as never);
  const lines = menuLines();
  const line = random(3) ? lines[0] : pick(lines, random);
  line?.click();
  vi.runAllTimers();
  return `${line?.textContent} for ${block.type} ${byTouch ? "by touch" : release(random)}`;
}

function menuLines(): HTMLElement[] {
  return [...WidgetDiv.DIV.querySelectorAll<HTMLElement>("[role=menuitem]")];
}

/** What was copied in another workspace would make a seed depend on the one before. */
let lastCopied: Workspace | null = null;

function paste(workspace: Workspace, random: Random): string {
  const block = random(2) || lastCopied !== workspace ? pickMovable(workspace, random) : null;
  if (block) {
    copy_(block);
    lastCopied = workspace;
  }
  if (lastCopied !== workspace) return "nothing to paste";
  pressKey(KEY_V);
  return `paste ${block?.type ?? "again"}`;
}

function cut(workspace: Workspace, random: Random): string {
  const block = pickMovable(workspace, random);
  block?.select();
  if (block) pressKey(KEY_X);
  return `cut ${block?.type}`;
}

function pressKey(keyCode: number): void {
  onKeyDown_(new KeyboardEvent("keydown", { keyCode, ctrlKey: true }));
}

/** An option of any menu on a block, also those that ask for a name. */
function choose(workspace: Workspace, random: Random): string {
  const menus = workspace
    .getAllBlocks(true)
    .flatMap((block: Block) => block.getFields_())
    .filter((field) => field.isCurrentlyEditable() && field.getOptions);
  const menu = pick(menus, random);
  menu?.showEditor_?.();
  const options = [...DropDownDiv.getContentDiv().querySelectorAll<HTMLElement>("[role^=menuitem]")];
  const option = pick(options, random);
  option?.click();
  return `choice of ${menu?.name}: ${option?.textContent}`;
}

/** A text as long as it gets, in one go as a word that the keyboard of a tablet offers. */
function type(workspace: Workspace, random: Random): string {
  const texts = workspace
    .getAllBlocks(true)
    .flatMap((block: Block) => block.getFields_())
    .filter((field) => field instanceof FieldTextInput && field.isCurrentlyEditable());
  const text = pick(texts, random);
  text?.showEditor_?.();
  const { htmlInput_: input } = FieldTextInput;
  if (text && input) {
    input.value = String(10 ** random(9));
    input.dispatchEvent(new Event("input"));
  }
  hideChaff();
  return `${text?.getText()} typed into ${text?.name}`;
}

function drop(workspace: Workspace, random: Random): string {
  const block = pickMovable(workspace, random);
  if (!block) return "nothing to drop";
  const press = { type: "mousedown", clientX: MIDDLE.x, clientY: MIDDLE.y, target: block.getSvgRoot() };
  const ignored = { preventDefault() {}, stopPropagation() {} };
  block.workspace.startDragWithFakeEvent({ ...press, ...ignored } as never, block);
  return `drop of ${block.type} ${release(random)}`;
}

/** Ends the drag that hangs on the mouse. */
function release(random: Random): string {
  const places = {
    "where it was": MIDDLE,
    "on the palette": PALETTE,
    outside: OUTSIDE,
    inside: { x: 300 + random(600), y: 100 + random(400) },
    near: { x: 470 + random(60), y: 270 + random(60) },
  };
  const [name, { x, y }] = pick(Object.entries(places), random) ?? ["", MIDDLE];
  for (const type of ["mousemove", "mouseup"]) {
    document.dispatchEvent(new MouseEvent(type, { clientX: x, clientY: y, bubbles: true }));
  }
  return name;
}

/** A line of the canvas's menu, but not undo and redo, its first two. */
function chooseForAll(workspace: Workspace, random: Random): string {
  const press = new MouseEvent("mousedown", { clientX: MIDDLE.x, clientY: MIDDLE.y });
  (workspace as WorkspaceSvg).showContextMenu_(press);
  const line = pick(menuLines().slice(2), random);
  line?.click();
  hideChaff();
  return `${line?.textContent} for all`;
}

/** As a host page does, without a menu. */
function deleteVariable(workspace: Workspace, random: Random): string {
  const variable = pick(workspace.getAllVariables(), random);
  if (variable) workspace.deleteVariableById(variable.getId());
  return `deletion of ${variable?.name}`;
}
