import type { WorkspaceCommentSvg } from "../bubbles/workspace_comment_svg";
import type { Connection } from "../model/connection";
import type { FlyoutExtensionCategoryHeader } from "../palette/flyout_extension_category_header";
import type { BlockSvg } from "../view/block/block_svg";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";
import { type Theme, Themes } from "./constants";
import { isTargetInput } from "./page";

/** What a host page's own dialog for a new variable may add to its name. */
interface NewVariableOptions {
  scope?: string;
  isCloud?: boolean;
}

/** Takes the changed description of a procedure, or null to leave all as it is. */
export type MutationCallback = (mutation: Element | null) => void;

/** Where the pictures, cursors and sounds lie if the host page doesn't say. */
export const DEFAULT_MEDIA_FOLDER = "media/";

/** Files of the media folder that the page brings along, as data addresses by their names. */
export const filesAtHand = new Map<string, string>();

/** The address of a file in the editor's media folder. Blocks may need it before there is an editor. */
export function mediaFile(name: string): string {
  const folder = Tessary.mainWorkspace?.options.pathToMedia ?? DEFAULT_MEDIA_FOLDER;
  return filesAtHand.get(name) ?? folder + name;
}

/**
 * What the whole editor shares: its main workspace, its selection, and the dialogs that a host page may replace.
 * Look each of them up when it is used.
 */
export const Tessary = {
  mainWorkspace: null as WorkspaceSvg | null,
  selected: null as BlockSvg | WorkspaceCommentSvg | null,
  /** The connections of the stack that is being dragged; nothing may connect to them meanwhile. */
  draggingConnections_: [] as Connection[],
  theme_: Themes.CLASSIC as Theme,
  /** Toolbox markup for a host page that gives none; empty where no library brings one. */
  defaultToolbox: "",

  getMainWorkspace(): WorkspaceSvg | null {
    return Tessary.mainWorkspace;
  },

  get theme(): Theme {
    return Tessary.theme_;
  },

  /** To be set before the first block is built. */
  setTheme(theme: Theme): void {
    Tessary.theme_ = theme === Themes.CAT_BLOCKS ? Themes.CAT_BLOCKS : Themes.CLASSIC;
  },

  alert(message: string, callback?: () => void): void {
    window.alert(message);
    callback?.();
  },

  confirm(message: string, callback: (confirmed: boolean) => void): void {
    callback(window.confirm(message));
  },

  prompt(
    message: string,
    defaultValue: string,
    callback: (text: string | null, furtherNames?: readonly string[], options?: NewVariableOptions) => void,
    _title?: string,
    _variableType?: string,
  ): void {
    callback(window.prompt(message, defaultValue));
  },

  Procedures: {
    /** Lets the user edit a procedure's signature. The toolkit has no such editor of its own. */
    externalProcedureDefCallback(_mutation: Element, _callback: MutationCallback): void {
      Tessary.alert(
        "External procedure editor must be override Tessary.Procedures.externalProcedureDefCallback",
      );
    },
  },

  statusButtonCallback(extensionId: string, _header?: FlyoutExtensionCategoryHeader): void {
    Tessary.alert(`status button was pressed for ${extensionId}`);
  },

  /** Keeps the browser's own context menu away, except where a text can be edited. */
  onContextMenu_(event: Event): void {
    if (!isTargetInput(event)) event.preventDefault();
  },

  isNumber(text: string): boolean {
    return /^\s*-?\d+(\.\d+)?\s*$/.test(text);
  },
};
