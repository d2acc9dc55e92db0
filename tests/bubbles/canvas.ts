import { expect } from "vitest";
import type { BlockSvg } from "../../src/core/view/block/block_svg";
import type { InjectionOptions } from "../../src/core/view/options";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { bodyOf, openEditor } from "../support/editor";
import { Hand } from "../support/gestures";
import { find, listen, load, settle } from "../support/projects";

/** On a busy machine, what was to happen at once has happened just now, and its events still wait. */
async function settleAll(): Promise<void> {
  await settle();
  await settle(0);
}

/** An editor with this project, its comments open. */
export async function openProject(project: string, options?: InjectionOptions): Promise<WorkspaceSvg> {
  const workspace = openEditor(options);
  load(workspace, project);
  await settleAll();
  return workspace;
}

/** What listeners hear of an action, each event with what it changed; in brackets what can't be undone. */
export async function newsOf(workspace: WorkspaceSvg, action: () => void): Promise<string[]> {
  const events = listen(workspace);
  action();
  await settleAll();
  return events.map((event) => {
    const { type, element, newValue, newContents, newCoordinate } = event.toJson();
    const news = newContents ? JSON.stringify(newContents) : (newCoordinate ?? newValue);
    const line = [type, element, news].filter((part) => part !== undefined && part !== null).join(" ");
    return event.recordUndo || type === "ui" ? line : `(${line})`;
  });
}

/** The n-th element of a class, or picture of a name, on the bubble canvas. */
export function part(name: string, index = 0): Element {
  const found = document.querySelectorAll(`.tessaryBubbleCanvas :is(.${name}, [*|href$="${name}.svg"])`)[
    index
  ];
  if (!found) throw new Error(`There is no ${name}`);
  return found;
}

export function textArea(): HTMLTextAreaElement {
  return part("zorbicCommentTextarea") as HTMLTextAreaElement;
}

/** What a minimised comment shows. */
export function label(): string | null | undefined {
  return document.querySelector(".tessaryBubbleCanvas text")?.textContent;
}

/** Writes into a text area as a person does who has not left it yet. */
export function type(text: string): void {
  textArea().focus();
  document.execCommand("insertText", false, text);
}

/** An element's place and size in workspace units: left, top, width, height. */
export function boxOf(workspace: WorkspaceSvg, element: Element): number[] {
  const origin = workspace.getInjectionDiv().getBoundingClientRect();
  const { left, top, width, height } = element.getBoundingClientRect();
  const pixels = [
    left - origin.left - workspace.scrollX,
    top - origin.top - workspace.scrollY,
    width,
    height,
  ];
  return pixels.map((value) => Math.round(value / workspace.scale));
}

/** What ended before has let go of the pointer and of the block "stop", which stands at 100. */
export function expectNextTouchToDrag(workspace: WorkspaceSvg): void {
  const stop = find<BlockSvg>(workspace, "stop");
  new Hand("touch").press(bodyOf(stop)).move(30, 0).release();
  expect(stop.getRelativeToSurfaceXY().x).toBe(130);
}
