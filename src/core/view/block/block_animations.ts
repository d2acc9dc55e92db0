import { now } from "../../base/clock";
import type { BlockSvg } from "./block_svg";

/** Milliseconds. */
const DISPOSE_DURATION = 150;
const DISPOSE_STEP = 10;

/** The copy of a deleted block's drawing that shrinks away. */
export interface DisposeClone {
  element: SVGGElement;
  /** Where it starts, in pixels of the workspace's drawing. */
  x0: number;
  y0: number;
  /** Its box, in workspace units. */
  width: number;
  height: number;
}

/** Plays the sound of a deletion and lets a copy of the block shrink away; the block itself may go at once. */
export function disposeUiEffect(block: BlockSvg): void {
  const { workspace } = block;
  const group = block.getSvgRoot();
  if (!workspace || !group) return;
  workspace.getAudioManager().play("delete");

  const { x, y } = workspace.getSvgXY(group);
  const element = group.cloneNode(true) as SVGGElement;
  element.setAttribute("transform", `translate(${x},${y})`);
  // An undo may already have brought the block back below it.
  element.style.pointerEvents = "none";
  workspace.getParentSvg().appendChild(element);
  const { width, height } = element.getBBox();
  disposeUiStep_({ element, x0: x, y0: y, width, height }, workspace.RTL, now(), workspace.scale);
}

export function disposeUiStep_(
  clone: DisposeClone,
  rtl: boolean,
  start: number,
  workspaceScale: number,
): void {
  const progress = (now() - start) / DISPOSE_DURATION;
  if (progress > 1) {
    clone.element.remove();
    return;
  }
  const direction = rtl ? -1 : 1;
  const x = clone.x0 + ((direction * clone.width * workspaceScale) / 2) * progress;
  const y = clone.y0 + clone.height * workspaceScale * progress;
  clone.element.setAttribute("transform", `translate(${x},${y}) scale(${(1 - progress) * workspaceScale})`);
  setTimeout(disposeUiStep_, DISPOSE_STEP, clone, rtl, start, workspaceScale);
}

export function connectionUiEffect(block: BlockSvg): void {
  block.workspace?.getAudioManager().play("click");
}

/** Dragging a block out of its stack shows nothing of its own; draggers announce it all the same. */
export function disconnectUiEffect(_block: BlockSvg): void {}

export function disconnectUiStop(): void {}
