import { makers } from "../base/makers";
import { Tessary } from "../base/tessary";
import * as DropDownDiv from "./drop_down_div";
import * as Tooltip from "./tooltip";
import * as WidgetDiv from "./widget_div";

/**
 * Closes tooltips, menus and editors.
 * @param allowToolbox Leave the palette of a toolbox category open.
 */
export function hideChaff(allowToolbox = false): void {
  hideChaffInternal_(allowToolbox);
  WidgetDiv.hide(true);
}

/** The same, but an open text editor moves along with its field. */
export function hideChaffOnResize(allowToolbox = false): void {
  hideChaffInternal_(allowToolbox);
  WidgetDiv.repositionForWindowResize();
}

export function hideChaffInternal_(allowToolbox = false): void {
  Tooltip.hide();
  DropDownDiv.hideWithoutAnimation();
  if (allowToolbox) return;
  const toolbox = Tessary.mainWorkspace?.getToolbox();
  if (toolbox?.flyout_?.autoClose) toolbox.clearSelection();
}

/** Closes the widget and the drop-down container at once, whoever owns them. */
export function closePopups(): void {
  WidgetDiv.hide(true);
  DropDownDiv.hideWithoutAnimation();
}

/** Closes whichever of the two containers this owner has open; a text editor at once, since it has no place any more. */
export function closePopupsOf(owner: object): void {
  WidgetDiv.hideIfOwner(owner, true);
  DropDownDiv.hideIfOwner(owner);
}

makers.closePopups = closePopups;
