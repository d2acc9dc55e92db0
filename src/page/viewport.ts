import { startBesidePalette } from "../core/inject";
import { svgResize } from "../core/view/workspace/svg_resize";
import type { WorkspaceSvg } from "../core/view/workspace/workspace_svg";
import { find } from "./elements";
import { finishEditing } from "./project";
import { state } from "./state";

const VERSION = "v1.6";
/** Milliseconds: some web views report a wrong window size, or lay out late, right after the start or a turn. */
const AFTER_START = [100, 500, 1500];
const AFTER_TURN = [200, 600];
/** Pixels before its first block. */
const PALETTE_MARGIN = 8;

/** The editor has another one only once somebody has zoomed. */
let ownScale = 0;

export function startFitting(): void {
  ownScale = startScale();
  fitToViewport();
  for (const delay of AFTER_START) setTimeout(fitToViewport, delay);
  addEventListener("resize", fitToViewport);
  addEventListener("orientationchange", () => {
    for (const delay of AFTER_TURN) setTimeout(fitToViewport, delay);
  });
}

/** Makes the page, the canvas and the editor exactly as large as the window. */
export function fitToViewport(): void {
  const { innerWidth: width, innerHeight: height } = window;
  const areas = [document.body, document.querySelector<HTMLElement>(".canvas-area"), find("tessaryDiv")];
  for (const area of areas) {
    if (area) Object.assign(area.style, { width: `${width}px`, height: `${height}px` });
  }
  const versionTag = find("devInfo");
  if (versionTag) versionTag.textContent = `${VERSION} ${width}x${height}`;
  if (!state.workspace) return;
  try {
    svgResize(state.workspace);
  } catch {
    // The next of the calls that follow will do.
  }
  fitBlocks(state.workspace);
  makeRoomForPalette(state.workspace);
}

/** After a turn the blocks are as large as a new start would make them. */
function fitBlocks(workspace: WorkspaceSvg): void {
  const scale = startScale();
  if (scale === ownScale || workspace.scale !== ownScale) return;
  ownScale = scale;
  finishEditing(workspace);
  workspace.setScale(scale);
  startBesidePalette(workspace);
  updateZoomDisplay();
}

/** The save button stands on the palette, unless blocks reach that far; the version tag below its first block. */
function makeRoomForPalette(workspace: WorkspaceSvg): void {
  // None in a read-only editor.
  const palette = workspace.getFlyout();
  const blocks = palette?.getWorkspace().getCanvas().getBoundingClientRect().width ?? 0;
  const room = (find("savefileMobile")?.getBoundingClientRect().left ?? 0) - PALETTE_MARGIN;
  const { style, classList } = document.body;
  classList.toggle("wide-palette", blocks > room);
  style.setProperty("--palette-height", `${palette?.getHeight() ?? 0}px`);
}

/** Smaller blocks on smaller screens. */
export function startScale(): number {
  const width = window.innerWidth;
  if (width <= 480) return 0.45;
  if (width <= 768) return 0.55;
  return width <= 1024 ? 0.65 : 0.9;
}

export function updateZoomDisplay(): void {
  if (!state.workspace) return;
  const display = find("zoomDisplay");
  if (display) display.textContent = `${Math.round(state.workspace.scale * 100)}%`;
  makeRoomForPalette(state.workspace);
}
