import { Category } from "./category";
import type { Toolbox } from "./toolbox";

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
    return appendDiv(this.parentHtml_, isRow ? "zorbicCategoryMenuHorizontal" : "zorbicCategoryMenu");
  }

  /** Pixels. */
  getHeight(): number {
    return this.height_;
  }

  /** Takes the root's own categories and separators; without a root the menu stays as it is. */
  populate(tree: Element | null | undefined): void {
    if (!tree) return;
    this.dispose();
    this.table = this.createDom();
    for (const child of tree.children) {
      const name = child.nodeName.toLowerCase();
      if (name === "sep") appendDiv(this.table, "zorbicCategorySeparator");
      if (name !== "category") continue;
      const row = appendDiv(this.table, "zorbicCategoryMenuRow");
      this.categories_.push(new Category(this, row, child));
    }
    // Once: the workspace's metrics ask for it again and again.
    this.height_ = this.table.offsetHeight;
  }

  dispose(): void {
    for (const category of this.categories_) category.dispose();
    this.categories_ = [];
    this.table.remove();
  }
}

function appendDiv(parent: HTMLElement, className: string): HTMLDivElement {
  const div = document.createElement("div");
  div.className = className;
  parent.append(div);
  return div;
}
