import type { WorkspaceSvg } from "../core/view/workspace/workspace_svg";
import { RovanelBleManager } from "../robot/rovanel_ble_manager";
import { inputText } from "./elements";

/** What the parts of the page share. */
export const state = {
  isPublic: Number(inputText("is_public_val")) === 1,
  isReadonly: Number(inputText("readonly_val")) === 1,
  /** The editor, once it is in the page. */
  workspace: null as WorkspaceSvg | null,
  /** What is seen of a site's project that was opened only in part: the site keeps the rest until somebody changes it. */
  sitePart: "",
};

export const ble = new RovanelBleManager();
