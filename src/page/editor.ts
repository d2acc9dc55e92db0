import "../blocks_common/math";
import "../blocks_custom/horizontal_setup";
import "../blocks_custom/rovanel_ubex";
import "../blocks_horizontal/control";
import "../blocks_horizontal/event";
import { Msg } from "../core/base/msg";
import { onceForAll } from "../core/base/once_for_all";
import { ignoringFailure, within } from "../core/base/waiting";
import { inject } from "../core/inject";
import { installHorizontalRenderer } from "../core/view/renderers/block_render_svg_horizontal";
import type { WorkspaceSvg } from "../core/view/workspace/workspace_svg";
import { hideChaff } from "../core/widgets/chaff";
import { spanishMessages } from "../msg/es";
import { find } from "./elements";
import { openLastProject } from "./open_project";
import "./pictures";
import { state } from "./state";
import { setupToolbarButtons } from "./toolbar";
import { startFitting, startScale, updateZoomDisplay } from "./viewport";

/** The style of the palette's labels. */
const LABEL_FONT = "800 10px Nunito";
const FLOATING_BUTTONS = "#savefileMobile, #floatingLoadBtn, #floatingReleaseBtn";
const LONGEST_FONT_WAIT_MS = 1500;
const AFTER_WHEEL_MS = 50;

Object.assign(Msg, spanishMessages);
installHorizontalRenderer();

/** Puts the editor into the page, with the last project in it. */
export async function startEditor(): Promise<void> {
  // The palette places its labels by their widths.
  await ignoringFailure(() => within(LONGEST_FONT_WAIT_MS, document.fonts.load(LABEL_FONT)));
  const workspace = injectEditor();
  state.workspace = workspace;
  workspace.keepsRowsWhole = true;
  workspace.covers = [...document.querySelectorAll(FLOATING_BUTTONS)];
  // A palm on the canvas opens its menu, which would take the next tap: it may lie where a button grows.
  for (const button of workspace.covers) button.addEventListener("click", () => hideChaff());
  find("tessaryDiv")?.addEventListener("wheel", () => setTimeout(updateZoomDisplay, AFTER_WHEEL_MS), {
    passive: true,
  });
  workspace.addChangeListener(onceForAll(() => showPlaceholder(workspace)));
  setupToolbarButtons();
  updateZoomDisplay();
  startFitting();
  // Last: fitting reads sizes in between, so the browser would work out the styles of all its blocks twice.
  openLastProject(workspace);
}

function injectEditor(): WorkspaceSvg {
  return inject("tessaryDiv", {
    toolbox: state.isReadonly ? null : find("toolbox"),
    media: "devices/rovanel-ubex/zorbic/media/",
    horizontalLayout: true,
    toolboxPosition: "start",
    scrollbars: false,
    readOnly: state.isReadonly,
    trashcan: false,
    sounds: false,
    zoom: {
      controls: false,
      wheel: true,
      startScale: startScale(),
      maxScale: 3,
      minScale: 0.3,
      scaleSpeed: 1.2,
    },
    grid: { spacing: 20, length: 1, colour: "rgba(255,255,255,0.08)", snap: false },
  });
}

function showPlaceholder(workspace: WorkspaceSvg): void {
  const hasBlocks = workspace.getAllBlocks().some((block) => !block.isShadow());
  find("emptyPlaceholder")?.classList.toggle("hidden", hasBlocks);
}
