import { Tessary } from "../../base/tessary";
import * as DropDownDiv from "../../widgets/drop_down_div";
import * as WidgetDiv from "../../widgets/widget_div";

/** Editors and menus lie in the page's body. When something around the editor scrolls, what is open goes along. */
export function followScroll(event: Event): void {
  const workspace = Tessary.mainWorkspace;
  const scrolled = event.target as Node;
  if (!WidgetDiv.isVisible() && !DropDownDiv.isVisible()) return;
  if (!workspace || !scrolled.contains(workspace.getInjectionDiv())) return;
  const before = workspace.blocksArea_;
  workspace.updateScreenCalculationsIfScrolled();
  const after = workspace.blocksArea_;
  if (!before || !after) return;
  const dx = after.left - before.left;
  const dy = after.top - before.top;
  if (DropDownDiv.isVisible()) DropDownDiv.moveBy(dx, dy);
  // The widget container scrolls with the page by itself.
  if (WidgetDiv.isVisible() && scrolled !== document) WidgetDiv.moveBy(dx, dy);
}
