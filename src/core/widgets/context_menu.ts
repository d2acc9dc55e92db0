import { bindEventWithChecks_ } from "../base/bind_events";
import type { PointerLikeEvent } from "../base/touch";
import { getViewportBBox, noEvent } from "../base/utils";
import type { BlockSvg } from "../view/block/block_svg";
import { Menu, MenuItem } from "./menu";
import * as WidgetDiv from "./widget_div";

/** One line of a context menu. */
export interface MenuOption {
  text: string;
  enabled: boolean;
  /** Gets the event by which the line was chosen. */
  callback: (event: Event) => void;
}

/** The block whose menu is open; it takes the menu along when it is disposed of. */
export let currentBlock: BlockSvg | null = null;

/** What owns the widget container while a context menu is open. */
const OWNER = {};

/** To be called after `show`, which forgets the block of the menu before. */
export function setCurrentBlock(block: BlockSvg | null): void {
  currentBlock = block;
}

/** Shows a menu at the pointer. Without options it only closes what is open. */
export function show(event: PointerLikeEvent, options: readonly MenuOption[], rtl: boolean): void {
  WidgetDiv.show(OWNER, rtl);
  if (!options.length) {
    hide();
    return;
  }
  const menu = populate_(options, rtl);
  menu.onAction = hide;
  position_(menu, event, rtl);
  // The press that opened the menu may still take the focus away.
  setTimeout(() => menu.focus(), 1);
  currentBlock = null;
}

export function hide(): void {
  WidgetDiv.hideIfOwner(OWNER);
  currentBlock = null;
}

export function populate_(options: readonly MenuOption[], rtl: boolean): Menu {
  const menu = new Menu({ rightToLeft: rtl });
  for (const { text, enabled, callback } of options) {
    menu.addItem(
      new MenuItem(text, { enabled, rightToLeft: rtl, onAction: (_item, event) => callback(event) }),
    );
  }
  return menu;
}

export function position_(menu: Menu, event: PointerLikeEvent, rtl: boolean): void {
  // Before the menu is on the page, which may bring scrollbars.
  const viewport = getViewportBBox();
  const x = event.clientX + viewport.left;
  const y = event.clientY + viewport.top;
  createWidget_(menu);
  const size = menu.getSize();
  // Right to left the menu hangs to the left of its container: both boxes move by its width.
  const shift = rtl ? size.width : 0;
  const anchor = { top: y, bottom: y, left: x + shift, right: x + shift };
  const shiftedViewport = { ...viewport, left: viewport.left + shift, right: viewport.right + shift };
  WidgetDiv.positionWithAnchor(shiftedViewport, anchor, size, rtl);
  // Only now: the browser scrolls to what gets the focus.
  menu.focus();
}

export function createWidget_(menu: Menu): void {
  menu.render(WidgetDiv.DIV);
  menu.element.classList.add("tessaryContextMenu");
  bindEventWithChecks_(menu.element, "contextmenu", null, noEvent);
}
