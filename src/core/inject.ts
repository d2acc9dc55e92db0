// What the editor makes while it runs: each of them registers itself.
import "./bubbles/mutator";
import "./bubbles/warning";
import "./bubbles/workspace_comment_svg";
import "./bubbles/zorbic_block_comment";
import "./fields/field_label";
import "./gestures/gesture";
import "./palette/data_category";
import "./palette/flyout_horizontal";
import "./palette/flyout_vertical";
import "./palette/toolbox";

import { type BindData, bindEvent_, bindEventWithChecks_, unbindEvent_ } from "./base/bind_events";
import { Colours } from "./base/colours";
import { Tessary } from "./base/tessary";
import { longStop_ } from "./base/touch";
import { createHtmlElement, createSvgElement, insertAfter } from "./base/utils";
import { Field } from "./fields/field";
import { aimExactly } from "./gestures/exact_touch";
import { onKeyDown_ } from "./view/menus/clipboard";
import { type InjectionOptions, Options } from "./view/options";
import { keepInView } from "./view/places/keep_in_view";
import * as Css from "./view/styles/css";
import { BlockDragSurfaceSvg } from "./view/workspace/block_drag_surface";
import { createSvgRoot, randomDigits } from "./view/workspace/drawing";
import { followScroll } from "./view/workspace/follow_scroll";
import { Grid } from "./view/workspace/grid";
import { ScrollbarPair } from "./view/workspace/scrollbar";
import { fitToPage, followContainer, svgResize } from "./view/workspace/svg_resize";
import { WorkspaceDragSurfaceSvg } from "./view/workspace/workspace_drag_surface_svg";
import { getFreeView } from "./view/workspace/workspace_metrics";
import { WorkspaceSvg } from "./view/workspace/workspace_svg";
import * as DropDownDiv from "./widgets/drop_down_div";
import * as Tooltip from "./widgets/tooltip";
import * as WidgetDiv from "./widgets/widget_div";

/**
 * Puts an editor into the page.
 * @param host The element that will hold the editor, its id, or a selector for it.
 * @returns The editor's main workspace, still empty.
 */
export function inject(host: Element | string, dictionary: InjectionOptions = {}): WorkspaceSvg {
  const element =
    typeof host === "string" ? (document.getElementById(host) ?? document.querySelector(host)) : host;
  if (!element || !document.contains(element)) throw "Error: container is not in current document.";

  const options = new Options(dictionary);
  const container = createHtmlElement("div", "injectionDiv");
  // The editor mirrors by itself; the page around it reads from left to right.
  container.dir = "LTR";
  element.appendChild(container);

  // Never stopped: texts that were measured once stay measured.
  Field.startCache();
  const mainWorkspaceBefore = Tessary.mainWorkspace;
  let workspace: WorkspaceSvg | null = null;
  try {
    const svg = createDom_(container, options);
    const blockDragSurface = new BlockDragSurfaceSvg(container);
    const workspaceDragSurface = new WorkspaceDragSurfaceSvg(container);
    workspace = createMainWorkspace_(svg, options, blockDragSurface, workspaceDragSurface);
    init_(workspace);
    Tessary.mainWorkspace = workspace;
    svgResize(workspace);
    return workspace;
  } catch (failure) {
    // So with a block in the toolbox that nobody has defined: half an editor would stay in the page.
    workspace?.dispose();
    container.remove();
    Tessary.mainWorkspace = mainWorkspaceBefore;
    throw failure;
  }
}

function createDom_(container: HTMLElement, options: Options): SVGSVGElement {
  if (options.readOnly && !options.hasScrollbars) leaveTouchesToBrowser(container);
  else container.addEventListener("touchstart", (event) => aimExactly(container, event), true);
  Css.inject(options.hasCss, options.pathToMedia);
  const svg = createSvgRoot("tessarySvg", container);
  const defs = createSvgElement("defs", {}, svg);
  const rnd = randomDigits();

  options.stackGlowFilterId = `tessaryStackGlowFilter${rnd}`;
  options.stackGlowBlur = addGlowFilter(
    defs,
    options.stackGlowFilterId,
    Colours.stackGlowSize,
    Colours.stackGlow,
    Colours.stackGlowOpacity,
  );
  options.replacementGlowFilterId = `tessaryReplacementGlowFilter${rnd}`;
  addGlowFilter(
    defs,
    options.replacementGlowFilterId,
    Colours.replacementGlowSize,
    Colours.replacementGlow,
    Colours.replacementGlowOpacity,
  );
  options.disabledPatternId = `tessaryDisabledPattern${rnd}`;
  addDisabledPattern(defs, options.disabledPatternId);
  options.gridPattern = Grid.createDom(rnd, options.gridOptions, defs);
  return svg;
}

/** Nothing can be dragged there, so a swipe scrolls the page as on a picture. A tap still comes, as that of a mouse. */
function leaveTouchesToBrowser(container: HTMLElement): void {
  container.style.touchAction = "auto";
  for (const type of ["touchstart", "touchmove", "touchend"]) {
    container.addEventListener(type, (event) => event.stopPropagation(), true);
  }
}

/** A solid halo around a shape; gives the element that holds its size. */
function addGlowFilter(defs: Element, id: string, size: number, colour: string, opacity: number): SVGElement {
  const region = { height: "160%", width: "180%", y: "-30%", x: "-40%" };
  const filter = createSvgElement("filter", { id, ...region }, defs);
  const blur = createSvgElement("feGaussianBlur", { in: "SourceGraphic", stdDeviation: size }, filter);
  // Every trace of the blurred shape becomes solid.
  const transfer = createSvgElement("feComponentTransfer", { result: "outBlur" }, filter);
  const tableValues = `0${" 1".repeat(16)}`;
  createSvgElement("feFuncA", { type: "table", tableValues }, transfer);
  const flood = { "flood-color": colour, "flood-opacity": opacity, result: "outColor" };
  createSvgElement("feFlood", flood, filter);
  const glow = { in: "outColor", in2: "outBlur", operator: "in", result: "outGlow" };
  createSvgElement("feComposite", glow, filter);
  createSvgElement("feComposite", { in: "SourceGraphic", in2: "outGlow", operator: "over" }, filter);
  return blur;
}

function addDisabledPattern(defs: Element, id: string): void {
  const attributes = { id, patternUnits: "userSpaceOnUse", width: 10, height: 10 };
  const pattern = createSvgElement("pattern", attributes, defs);
  createSvgElement("rect", { width: 10, height: 10, fill: "#aaa" }, pattern);
  createSvgElement("path", { d: "M 0 0 L 10 10 M 10 0 L 0 10", stroke: "#cc0" }, pattern);
}

function createMainWorkspace_(
  svg: SVGSVGElement,
  options: Options,
  blockDragSurface: BlockDragSurfaceSvg,
  workspaceDragSurface: WorkspaceDragSurfaceSvg,
): WorkspaceSvg {
  options.parentWorkspace = null;
  const workspace = new WorkspaceSvg(options, blockDragSurface, workspaceDragSurface);
  workspace.scale = options.zoomOptions.startScale;
  svg.appendChild(workspace.createDom("tessaryMainBackground"));
  if (!options.hasCategories && options.languageTree) insertAfter(workspace.addFlyout_("svg"), svg);
  // Applies the start scale.
  workspace.translate(0, 0);
  Tessary.mainWorkspace = workspace;
  if (!options.readOnly && !options.hasScrollbars) keepInView(workspace);
  svgResize(workspace);
  WidgetDiv.createDom();
  DropDownDiv.createDom();
  Tooltip.createDom();
  return workspace;
}

function init_(workspace: WorkspaceSvg): void {
  const { languageTree, hasScrollbars, hasSounds, pathToMedia = "" } = workspace.options;
  bindEventWithChecks_(workspace.getInjectionDiv(), "contextmenu", null, Tessary.onContextMenu_);
  workspace.setResizeHandlerWrapper(bindEventWithChecks_(window, "resize", null, () => fitToPage(workspace)));
  followContainer(workspace);
  bindDocumentEvents_();
  if (languageTree) showPalette(workspace, languageTree);
  if (hasScrollbars) workspace.scrollbar = new ScrollbarPair(workspace);
  startBesidePalette(workspace);
  workspace.scrollbar?.resize();
  if (hasSounds) loadSounds_(pathToMedia, workspace);
}

function showPalette(workspace: WorkspaceSvg, languageTree: Element): void {
  workspace.toolbox_?.init();
  const { flyout_: flyout } = workspace;
  if (!flyout) return;
  flyout.init(workspace);
  flyout.show(Array.from(languageTree.childNodes));
  flyout.scrollToStart();
}

/** The canvas begins where no palette hides it: there lie the first blocks of most projects. */
export function startBesidePalette(workspace: WorkspaceSvg): void {
  const view = getFreeView(workspace);
  if (!view) return;
  workspace.scrollX += workspace.RTL ? view.right - workspace.getWidth() * workspace.scale : view.left;
  workspace.scrollY += view.top;
  workspace.translate(workspace.scrollX, workspace.scrollY);
}

let documentEventsBound_ = false;

/** Once for all editors of the page. */
function bindDocumentEvents_(): void {
  if (documentEventsBound_) return;
  documentEventsBound_ = true;
  bindEventWithChecks_(document, "keydown", null, onKeyDown_);
  // Without the check of the pointer, so that nothing keeps a long press running.
  bindEvent_(document, "touchend", null, longStop_);
  bindEvent_(document, "touchcancel", null, longStop_);
  // Texts were measured in a stand-in until the page's own font arrived.
  document.fonts.addEventListener("loadingdone", () => Field.cacheWidths_?.clear());
  // A scroll reaches the page only on its way down.
  document.addEventListener("scroll", followScroll, { capture: true, passive: true });
  if (/iPad/.test(navigator.userAgent)) {
    // Some fire no resize when they are turned.
    bindEventWithChecks_(window, "orientationchange", null, () => {
      if (Tessary.mainWorkspace) svgResize(Tessary.mainWorkspace);
    });
  }
}

function loadSounds_(pathToMedia: string, workspace: WorkspaceSvg): void {
  const audio = workspace.getAudioManager();
  const load = (name: string, ...endings: string[]) =>
    audio.load(
      endings.map((ending) => `${pathToMedia}${name}.${ending}`),
      name,
    );
  load("click", "mp3", "wav", "ogg");
  load("delete", "mp3", "ogg", "wav");

  // Some browsers play sounds only after a first one that the user set off.
  const hooks: BindData[] = [];
  const preload = () => {
    hooks.forEach(unbindEvent_);
    audio.preload();
  };
  hooks.push(bindEventWithChecks_(document, "mousemove", null, preload, true));
  hooks.push(bindEventWithChecks_(document, "touchstart", null, preload, true));
}

export function updateToolbox(tree: Element | string | null): void {
  console.warn("Deprecated call to Tessary.updateToolbox, use workspace.updateToolbox instead.");
  Tessary.mainWorkspace?.updateToolbox(tree);
}
