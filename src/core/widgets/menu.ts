import { Size } from "../base/size";
import { createHtmlElement, noEvent } from "../base/utils";

interface MenuItemOptions {
  /** What the item stands for; the menu doesn't look at it. */
  value?: unknown;
  enabled?: boolean;
  checkable?: boolean;
  checked?: boolean;
  rightToLeft?: boolean;
  className?: string;
  onAction?: MenuAction;
}

/** Gets the click or key by which the item was chosen. */
type MenuAction = (item: MenuItem, event: Event) => void;

export class MenuItem {
  readonly element = document.createElement("div");
  readonly value: unknown;
  readonly enabled: boolean;
  readonly onAction?: MenuAction;
  private checked_ = false;

  /** @param content A text, which is shown as it is, or an element such as a picture. */
  constructor(content: string | HTMLElement, options: MenuItemOptions = {}) {
    this.value = options.value;
    this.enabled = options.enabled ?? true;
    this.onAction = options.onAction;

    this.element.className = `tessaryMenuItem ${options.className ?? ""}`.trim();
    this.element.classList.toggle("tessaryMenuItemRtl", options.rightToLeft === true);
    this.element.classList.toggle("tessaryMenuItemDisabled", !this.enabled);
    this.element.setAttribute("role", options.checkable ? "menuitemcheckbox" : "menuitem");
    if (!this.enabled) this.element.setAttribute("aria-disabled", "true");
    if (options.checkable) {
      this.element.append(createHtmlElement("div", "tessaryMenuItemCheckbox"));
      this.checked = options.checked === true;
    }
    this.element.append(createHtmlElement("div", "tessaryMenuItemContent", content));
  }

  get checked(): boolean {
    return this.checked_;
  }

  set checked(checked: boolean) {
    this.checked_ = checked;
    this.element.classList.toggle("tessaryMenuItemSelected", checked);
    this.element.setAttribute("aria-checked", String(checked));
  }
}

/** A list of items to choose from by pointer or keyboard. It closes nothing: that is up to its owner. */
export class Menu {
  readonly element = document.createElement("div");
  /** Called after the chosen item's own action. */
  onAction?: MenuAction;
  private readonly items: MenuItem[] = [];
  private highlighted: MenuItem | null = null;

  constructor(options: { rightToLeft?: boolean; className?: string } = {}) {
    const { element } = this;
    element.className = `tessaryMenu ${options.className ?? ""}`.trim();
    element.setAttribute("role", "menu");
    element.dir = options.rightToLeft ? "rtl" : "ltr";
    element.addEventListener("mouseover", (event) => this.setHighlighted(this.itemAt(event)));
    element.addEventListener("mouseleave", () => this.setHighlighted(null));
    element.addEventListener("keydown", (event) => this.handleKey(event));
    // Clicks, not releases: the release of the press that opened the menu may land on an item.
    element.addEventListener("click", (event) => this.choose(this.itemAt(event), event));
    element.addEventListener("auxclick", (event) => {
      if (event.button === 2) this.choose(this.itemAt(event), event);
    });
  }

  addItem(item: MenuItem): void {
    this.items.push(item);
    this.element.append(item.element);
  }

  render(parent: Element): void {
    parent.append(this.element);
  }

  /** Its rendered width, and the height at which it would show its whole content. */
  getSize(): Size {
    const { offsetWidth, offsetHeight, clientHeight, scrollHeight } = this.element;
    const borders = offsetHeight - clientHeight;
    return new Size(offsetWidth, scrollHeight + borders);
  }

  /** Call it once the menu is in its place: the browser scrolls to what gets the focus. */
  focus(): void {
    this.element.tabIndex = -1;
    this.element.focus();
  }

  /** A disabled item can't be highlighted. */
  setHighlighted(item: MenuItem | null): void {
    this.highlighted?.element.classList.remove("tessaryMenuItemHighlight");
    this.highlighted = item?.enabled ? item : null;
    this.highlighted?.element.classList.add("tessaryMenuItemHighlight");
  }

  dispose(): void {
    this.element.remove();
  }

  private itemAt(event: Event): MenuItem | null {
    return this.items.find((item) => item.element.contains(event.target as Node)) ?? null;
  }

  private choose(item: MenuItem | null, event: Event): void {
    if (!item?.enabled) return;
    item.onAction?.(item, event);
    this.onAction?.(item, event);
  }

  private handleKey(event: KeyboardEvent): void {
    const enabled = this.items.filter((item) => item.enabled);
    const current = this.highlighted ? enabled.indexOf(this.highlighted) : -1;
    switch (event.key) {
      case "ArrowDown":
        this.highlightByKey(enabled[(current + 1) % enabled.length]);
        break;
      case "ArrowUp":
        this.highlightByKey(enabled[(current > 0 ? current : enabled.length) - 1]);
        break;
      case "Enter":
      case " ":
        this.choose(this.highlighted, event);
        break;
      default:
        return;
    }
    noEvent(event);
  }

  private highlightByKey(item: MenuItem | undefined): void {
    this.setHighlighted(item ?? null);
    item?.element.scrollIntoView({ block: "nearest" });
  }
}
