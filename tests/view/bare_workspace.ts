import * as utils from "../../src/core/base/utils";
import type { Options } from "../../src/core/view/options";
import { installHorizontalRenderer } from "../../src/core/view/renderers/block_render_svg_horizontal";
import { BlockDragSurfaceSvg } from "../../src/core/view/workspace/block_drag_surface";
import { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";

/** A workspace without anything around it, for what is told the size of its view instead of measuring it. */
export function openBareWorkspace(options: Partial<Options> = {}): WorkspaceSvg {
  installHorizontalRenderer();
  const container = document.createElement("div");
  container.className = "injectionDiv";
  document.body.replaceChildren(container);
  const svg = utils.createSvgElement("svg", { width: 1000, height: 700 }, container);
  const workspace = new WorkspaceSvg(options, new BlockDragSurfaceSvg(container));
  svg.appendChild(workspace.createDom("tessaryMainBackground"));
  workspace.translate(0, 0);
  return workspace;
}
