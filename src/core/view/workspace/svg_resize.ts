import { Size } from "../../base/size";
import { changeWidth } from "./mirrored_places";
import type { WorkspaceSvg } from "./workspace_svg";

/** The size each editor's drawing was last given, so that asking for it costs no layout. */
const lastSizes = new WeakMap<SVGSVGElement, Size>();

/** Fits the drawing of the workspace's editor to its container. For the host page whenever that changed its size. */
export function svgResize(workspace: WorkspaceSvg): void {
  let topLevel = workspace;
  while (topLevel.options.parentWorkspace) topLevel = topLevel.options.parentWorkspace;
  const svg = topLevel.getParentSvg();
  const container = svg?.parentElement;
  if (!svg || !container) return;

  const before = svgSize(svg);
  const size = new Size(container.offsetWidth, container.offsetHeight);
  // Hidden by its page, it keeps the size it had.
  if (before.width && !size.width && !size.height) return;
  if (size.width !== before.width) svg.setAttribute("width", `${size.width}px`);
  if (size.height !== before.height) svg.setAttribute("height", `${size.height}px`);
  const remember = () => lastSizes.set(svg, size);
  if (size.width === before.width) remember();
  else changeWidth(topLevel, remember);
  topLevel.resize();
}

/** Pixels; 0 by 0 before the first `svgResize`. */
export function svgSize(svg: SVGSVGElement | null): Size {
  return (svg && lastSizes.get(svg)) ?? new Size(0, 0);
}

export function resizeSvgContents(workspace: WorkspaceSvg): void {
  workspace.resizeContents();
}
