import { Colours } from "../base/colours";
import { TOOLBOX_AT_BOTTOM, TOOLBOX_AT_LEFT, TOOLBOX_AT_RIGHT, TOOLBOX_AT_TOP } from "../base/constants";
import { DEFAULT_MEDIA_FOLDER, Tessary } from "../base/tessary";
import { textToDom } from "../model/xml";
import type { Metrics, ScrollRatio } from "./workspace/workspace_metrics";
import type { WorkspaceSvg } from "./workspace/workspace_svg";

/** What a host page may pass to `inject`. */
export interface InjectionOptions {
  readOnly?: boolean;
  toolbox?: Element | string | null;
  trashcan?: boolean;
  collapse?: boolean;
  comments?: boolean;
  disable?: boolean;
  sounds?: boolean;
  rtl?: boolean;
  horizontalLayout?: boolean;
  toolboxPosition?: string;
  scrollbars?: boolean;
  css?: boolean;
  /** Folder of the pictures, cursors and sounds, with its last slash. */
  media?: string;
  /** Folder that holds a folder "media/"; for pages that don't name the media folder itself. */
  path?: string;
  oneBasedIndex?: boolean;
  colours?: Record<string, unknown> | null;
  grid?: { spacing?: number | string; colour?: string; length?: number | string; snap?: boolean } | null;
  zoom?: {
    controls?: boolean;
    wheel?: boolean;
    startScale?: number | string;
    maxScale?: number | string;
    minScale?: number | string;
    scaleSpeed?: number | string;
  } | null;
}

export interface GridOptions {
  /** Workspace units between two dots; 0 means no grid. */
  spacing: number;
  colour: string;
  length: number;
  snap: boolean;
}

interface ZoomOptions {
  controls: boolean;
  wheel: boolean;
  startScale: number;
  /** 0 means no limit. */
  maxScale: number;
  minScale: number;
  scaleSpeed: number;
}

/** The options of the main workspace. Palettes and mutators get plain records with some of these fields. */
export class Options {
  RTL: boolean;
  oneBasedIndex: boolean;
  collapse: boolean;
  comments: boolean;
  disable: boolean;
  readOnly: boolean;
  pathToMedia: string;
  hasCategories: boolean;
  hasScrollbars: boolean;
  hasTrashcan: boolean;
  hasSounds: boolean;
  hasCss: boolean;
  horizontalLayout: boolean;
  languageTree: Element | null;
  gridOptions: GridOptions;
  zoomOptions: ZoomOptions;
  toolboxPosition: number;

  parentWorkspace: WorkspaceSvg | null = null;
  getMetrics: (() => Metrics | null) | null = null;
  setMetrics: ((ratio: ScrollRatio) => void) | null = null;

  // What injection draws for this editor.
  stackGlowBlur: SVGElement | null = null;
  stackGlowFilterId = "";
  replacementGlowFilterId = "";
  disabledPatternId = "";
  gridPattern: SVGPatternElement | null = null;

  /** Changes the palette of the whole page when the dictionary overrides colours. */
  constructor(dictionary: InjectionOptions) {
    this.readOnly = !!dictionary.readOnly;
    this.pathToMedia =
      dictionary.media || (dictionary.path ? `${dictionary.path}media/` : DEFAULT_MEDIA_FOLDER);
    this.languageTree = this.readOnly ? null : readToolbox(dictionary, this.pathToMedia);
    this.hasCategories = !!this.languageTree?.getElementsByTagName("category").length;

    // Only an absent key takes its default: null is a value, and means no.
    const { hasCategories } = this;
    const { trashcan = false, collapse = hasCategories, comments = hasCategories } = dictionary;
    const { disable = hasCategories, sounds = true } = dictionary;
    this.hasTrashcan = !this.readOnly && trashcan;
    this.collapse = !this.readOnly && collapse;
    this.comments = !this.readOnly && comments;
    this.disable = !this.readOnly && disable;
    this.hasSounds = !this.readOnly && sounds;

    const {
      horizontalLayout = false,
      scrollbars = hasCategories,
      css = true,
      oneBasedIndex = true,
    } = dictionary;
    this.RTL = !!dictionary.rtl;
    this.horizontalLayout = horizontalLayout;
    this.toolboxPosition = toolboxEdge(dictionary.toolboxPosition !== "end", horizontalLayout, this.RTL);
    this.hasScrollbars = scrollbars;
    this.hasCss = css;
    this.oneBasedIndex = !!oneBasedIndex;
    Colours.overrideColours(dictionary.colours);
    this.gridOptions = Options.parseGridOptions_(dictionary);
    this.zoomOptions = Options.parseZoomOptions_(dictionary);
  }

  static parseZoomOptions_(dictionary: InjectionOptions): ZoomOptions {
    const zoom = dictionary.zoom || {};
    const { startScale = 1, maxScale = 3, minScale = 0.3, scaleSpeed = 1.2 } = zoom;
    return {
      controls: !!zoom.controls,
      wheel: !!zoom.wheel,
      startScale: toNumber(startScale),
      maxScale: toNumber(maxScale),
      minScale: toNumber(minScale),
      scaleSpeed: toNumber(scaleSpeed),
    };
  }

  static parseGridOptions_(dictionary: InjectionOptions): GridOptions {
    const grid = dictionary.grid || {};
    const spacing = toNumber(grid.spacing) || 0;
    return {
      spacing,
      colour: grid.colour || "#888",
      length: toNumber(grid.length) || 1,
      snap: spacing > 0 && !!grid.snap,
    };
  }

  /**
   * An element stays as it is. Markup of the page must not go through a text on its way: the page keeps attribute
   * names in lower case and finds them under any case, while an XML reader would no longer find "callbackKey".
   */
  static parseToolboxTree(tree: unknown, pathToMedia?: string): Element | null {
    if (!tree) return null;
    if (typeof tree !== "string") return tree instanceof Element ? tree : null;
    const root = textToDom(tree);
    if (pathToMedia) findIcons(root, pathToMedia);
    return root;
  }
}

function readToolbox(dictionary: InjectionOptions, pathToMedia: string): Element | null {
  dictionary.toolbox ||= Options.parseToolboxTree(Tessary.defaultToolbox, pathToMedia) ?? undefined;
  return Options.parseToolboxTree(dictionary.toolbox, pathToMedia);
}

/** The libraries name their icons as for a page in a folder beside the media folder, which few pages are. */
function findIcons(toolbox: Element, pathToMedia: string): void {
  for (const category of toolbox.querySelectorAll("category[iconURI]")) {
    const address = category.getAttribute("iconURI") ?? "";
    // A host page's toolbox may hold some of the library's categories beside its own.
    if (!Tessary.defaultToolbox.includes(`iconURI="${address}"`)) continue;
    category.setAttribute(
      "iconURI",
      address.replace(/^\.\.\/media\//, () => pathToMedia),
    );
  }
}

function toolboxEdge(atStart: boolean, horizontalLayout: boolean, rtl: boolean): number {
  if (horizontalLayout) return atStart ? TOOLBOX_AT_TOP : TOOLBOX_AT_BOTTOM;
  return atStart === rtl ? TOOLBOX_AT_RIGHT : TOOLBOX_AT_LEFT;
}

function toNumber(value: unknown): number {
  return Number.parseFloat(String(value));
}
