import { createHtmlElement, keepSidewaysSwipes } from "../base/utils";
import { Category } from "./category";
import type { Toolbox } from "./toolbox";

/** Pixels: of the column. */
export const MENU_WIDTH = 60;

/** The column, or row, of categories to choose from. */
export class CategoryMenu {
  categories_: Category[] = [];
  private table: HTMLDivElement;
  private height_ = 0;

  constructor(
    readonly parent_: Toolbox,
    private readonly parentHtml_: HTMLElement,
  ) {
    this.table = this.createDom();
  }

  private createDom(): HTMLDivElement {
    const isRow = this.parent_.horizontalLayout_;
    const table = createHtmlElement("div", isRow ? "zorbicCategoryMenuHorizontal" : "zorbicCategoryMenu");
    if (isRow) keepSidewaysSwipes(table);
    else table.style.width = `${MENU_WIDTH}px`;
    this.parentHtml_.append(table);
    return table;
  }

  /** Pixels. Measured once: the workspace's metrics ask for it again and again. */
  getHeight(): number {
    // As long as the editor is hidden there is nothing to measure.
    this.height_ ||= this.table.offsetHeight;
    return this.height_;
  }

  /** Takes the root's own categories and separators; without a root the menu stays as it is. */
  populate(tree: Element | null | undefined): void {
    if (!tree) return;
    this.dispose();
    this.table = this.createDom();
    for (const child of tree.children) {
      const name = child.nodeName.toLowerCase();
      if (name === "sep") this.table.append(createHtmlElement("div", "zorbicCategorySeparator"));
      if (name !== "category") continue;
      const row = createHtmlElement("div", "zorbicCategoryMenuRow");
      this.table.append(row);
      this.categories_.push(new Category(this, row, child));
    }
    this.height_ = 0;
  }

  dispose(): void {
    for (const category of this.categories_) category.dispose();
    this.categories_ = [];
    this.table.remove();
  }
}
