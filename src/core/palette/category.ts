import { bindEvent_ } from "../base/bind_events";
import { hueToRgb } from "../base/colour_math";
import { createHtmlElement, replaceMessageReferences } from "../base/utils";
import type { CategoryMenu } from "./category_menu";
import type { FlyoutEntry } from "./flyout_markup";

/** What the palette shows of a category, or passes over. */
const CONTENTS = ["block", "shadow", "label", "button", "sep", "text"];
const NO_COLOUR = "#000000";
/** Chooses the solid face of the page's icon font. */
const ICON_FONT_CLASS = "fas";

/** A category of the toolbox, with its item in the menu. What the markup doesn't give is null. */
export class Category {
  readonly name_: string | null;
  readonly id_: string | null;
  readonly showStatusButton_: string | null;
  /** The name under which the workspace generates the contents. */
  private readonly custom_: string | null;
  private readonly contents_: Element[];
  private readonly item_: HTMLDivElement;

  constructor(
    private readonly parent_: CategoryMenu,
    parentHtml: HTMLElement,
    element: Element,
  ) {
    this.name_ = element.getAttribute("name");
    this.id_ = element.getAttribute("id");
    this.custom_ = element.getAttribute("custom");
    this.showStatusButton_ = element.getAttribute("showStatusButton");
    this.contents_ = Array.from(element.children).filter((child) =>
      CONTENTS.includes(child.nodeName.toLowerCase()),
    );
    this.item_ = this.createDom(element);
    parentHtml.append(this.item_);
  }

  private createDom(element: Element): HTMLDivElement {
    const name = replaceMessageReferences(this.name_) ?? "";
    const label = createHtmlElement("div", "zorbicCategoryMenuItemLabel", name);
    const item = createHtmlElement("div", this.getMenuItemClassName_(false), createBubble(element), label);
    const choose = this.parent_.parent_.setSelectedItemFactory(this);
    bindEvent_(item, "mouseup", null, (event: Event) => {
      // The end of a touch can't be cancelled when the finger has scrolled the menu.
      if (event.type === "mouseup" || event.cancelable) choose();
    });
    return item;
  }

  dispose(): void {
    this.item_.remove();
  }

  /** Also called once the category is disposed: the old selection lasts until there is a new one. */
  setSelected(selected: boolean): void {
    this.item_.className = this.getMenuItemClassName_(selected);
  }

  private getMenuItemClassName_(selected: boolean): string {
    const names = ["zorbicCategoryMenuItem"];
    if (this.id_) names.push(`zorbicCategoryId-${this.id_}`);
    if (selected) names.push("categorySelected");
    return names.join(" ");
  }

  getContents(): FlyoutEntry[] {
    return this.custom_ ? [this.custom_] : this.contents_;
  }
}

/** The coloured shape with the category's icon. */
function createBubble(element: Element): HTMLDivElement {
  const bubble = createHtmlElement("div", "zorbicCategoryItemBubble");
  const colour = readColour(element.getAttribute("colour"));
  const secondaryColour = colour && readColour(element.getAttribute("secondaryColour"));
  bubble.style.setProperty("--bubbleColor", colour ?? NO_COLOUR);
  bubble.style.setProperty("--bubbleColorDark", secondaryColour ?? colour ?? NO_COLOUR);

  const iconClass = element.getAttribute("iconClass");
  const iconURI = element.getAttribute("iconURI");
  if (iconClass) {
    bubble.append(createHtmlElement("i", `${ICON_FONT_CLASS} ${iconClass} zorbicCategoryItemIcon`));
  } else if (iconURI) {
    bubble.classList.add("zorbicCategoryItemPicture");
    bubble.style.backgroundImage = `url(${JSON.stringify(iconURI)})`;
  }
  return bubble;
}

/** Takes "#rrggbb" or a hue in degrees. */
function readColour(text: string | null): string | null {
  if (!text) return null;
  return /^#[0-9a-f]{6}$/i.test(text) ? text : hueToRgb(Number(text));
}
