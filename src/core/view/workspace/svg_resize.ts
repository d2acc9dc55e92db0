import { Size } from "../../base/size";
import { hideChaff, hideChaffOnResize } from "../../widgets/chaff";
import { changeWidth } from "./mirrored_places";
import type { WorkspaceSvg } from "./workspace_svg";

/** The size each editor's drawing was last given, so that asking for it costs no layout. */
const lastSizes = new WeakMap<SVGSVGElement, Size>();

/** Fits the editor whenever its container has changed its size: a panel opens beside it, or the tab that holds it. */
export function followContainer(workspace: WorkspaceSvg): void {
  const container = workspace.getInjectionDiv();
  const isFitted = () => Size.equals(sizeOf(container), svgSize(workspace.getParentSvg()));
  let frame = 0;
  const follow = () => {
    cancelAnimationFrame(frame);
    if (!workspace.rendered) return;
    if (workspace.isDragging()) {
      // Nothing is measured on the way.
      frame = requestAnimationFrame(follow);
    } else if (isHidden(sizeOf(container))) {
      // What is open lies in the page's body, and would stay.
      hideChaff(true);
    } else if (!isFitted()) {
      fitToPage(workspace);
      // Where the page leaves it without a style sheet, the drawing pushes its container, and would follow itself for ever.
      if (!isFitted()) observer.disconnect();
    }
  };
  const observer = new ResizeObserver(follow);
  observer.observe(container);
}

/** What is open closes, but a text editor moves along with its field. */
export function fitToPage(workspace: WorkspaceSvg): void {
  svgResize(workspace);
  hideChaffOnResize(true);
}

/** Fits the drawing of the workspace's editor to its container. */
export function svgResize(workspace: WorkspaceSvg): void {
  let topLevel = workspace;
  while (topLevel.options.parentWorkspace) topLevel = topLevel.options.parentWorkspace;
  const svg = topLevel.getParentSvg();
  const container = svg?.parentElement;
  if (!svg || !container) return;

  const before = svgSize(svg);
  const size = sizeOf(container);
  // Hidden by its page, it keeps the size it had.
  if (before.width && isHidden(size)) return;
  if (size.width !== before.width) svg.setAttribute("width", `${size.width}px`);
  if (size.height !== before.height) svg.setAttribute("height", `${size.height}px`);
  const remember = () => lastSizes.set(svg, size);
  if (size.width === before.width) remember();
  else changeWidth(topLevel, remember);
  topLevel.resize();
}

function sizeOf(container: HTMLElement): Size {
  return new Size(container.offsetWidth, container.offsetHeight);
}

function isHidden({ width, height }: Size): boolean {
  return !width && !height;
}

/** Pixels; 0 by 0 before the first `svgResize`. */
export function svgSize(svg: SVGSVGElement | null): Size {
  return (svg && lastSizes.get(svg)) ?? new Size(0, 0);
}

export function resizeSvgContents(workspace: WorkspaceSvg): void {
  workspace.resizeContents();
}
