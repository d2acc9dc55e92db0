import { afterEach } from "vitest";
import "../../src/core/gestures/gesture";
import { inject } from "../../src/core/inject";
import * as Xml from "../../src/core/model/xml";
import type { BlockSvg } from "../../src/core/view/block/block_svg";
import type { InjectionOptions } from "../../src/core/view/options";
import { installHorizontalRenderer } from "../../src/core/view/renderers/block_render_svg_horizontal";
import { installVerticalRenderer } from "../../src/core/view/renderers/block_render_svg_vertical";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import type { Point } from "./gestures";
import { listen, settle } from "./projects";

const editors = new Set<WorkspaceSvg>();

// Also after a test that failed half-way: the next one would find its blocks, and the hand that still holds one.
afterEach(() => editors.forEach(closeEditor));

/** An editor without palette in the corner of the page, until the test ends. */
export function openEditor(options: InjectionOptions = {}, width = 1000, height = 600): WorkspaceSvg {
  installHorizontalRenderer();
  return openInCorner(options, width, height);
}

/** The same for blocks that stack from top to bottom. */
export function openStackedEditor(options: InjectionOptions = {}): WorkspaceSvg {
  installVerticalRenderer();
  return openInCorner(options, 1000, 600);
}

function openInCorner(options: InjectionOptions, width: number, height: number): WorkspaceSvg {
  const host = document.createElement("div");
  host.style.cssText = `position: fixed; left: 0; top: 0; width: ${width}px; height: ${height}px`;
  document.body.append(host);
  const workspace = inject(host, options);
  editors.add(workspace);
  return workspace;
}

export function closeEditor(workspace: WorkspaceSvg): void {
  editors.delete(workspace);
  const host = workspace.getInjectionDiv()?.parentElement;
  workspace.dispose();
  host?.remove();
}

/** A point on the block itself, not on its picture or its number. */
export function bodyOf(block: BlockSvg): Point {
  const { left, top } = (block.svgPath_ as Element).getBoundingClientRect();
  return { x: left + 8, y: top + 8 };
}

/** The program in short: the ids of each stack, what a block holds in brackets. */
export function program(workspace: WorkspaceSvg): string {
  const describe = (element: Element | null): string => {
    if (!element) return "";
    const inside = describe(element.querySelector(":scope > statement > block"));
    const next = describe(element.querySelector(":scope > next > block"));
    return `${element.id}${inside && `[${inside}]`}${next && ` ${next}`}`;
  };
  const stacks = Array.from(Xml.workspaceToDom(workspace).querySelectorAll(":scope > block"));
  return stacks.map(describe).sort().join(", ");
}

/** The events of an action, each as one line; selections are left out. */
export async function eventsOf(workspace: WorkspaceSvg, action: () => void): Promise<string[]> {
  const events = listen(workspace);
  action();
  await settle();
  return events
    .map((event) => event.toJson() as Record<string, unknown>)
    .filter(({ element }) => element !== "selected")
    .map(({ type, element, blockId, newParentId }) =>
      [type, element, blockId, newParentId && `to ${newParentId}`].filter(Boolean).join(" "),
    );
}
