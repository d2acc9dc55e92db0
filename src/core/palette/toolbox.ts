import { bindEventWithChecks_ } from "../base/bind_events";
import { TOOLBOX_AT_BOTTOM, TOOLBOX_AT_LEFT, TOOLBOX_AT_RIGHT, TOOLBOX_AT_TOP } from "../base/constants";
import { makers } from "../base/makers";
import { BIG_NUM, Rect } from "../base/rect";
import { clearTouchIdentifier, type PointerLikeEvent } from "../base/touch";
import { addClass, createHtmlElement, isRightButton, removeClass, windowBox } from "../base/utils";
import { createXmlElement } from "../base/xml_text";
import { svgSize } from "../view/workspace/svg_resize";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";
import { hideChaff } from "../widgets/chaff";
import type { Category } from "./category";
import { CategoryMenu, MENU_WIDTH } from "./category_menu";
import type { Flyout } from "./flyout_base";
import type { CategoryScrollPosition } from "./flyout_categories";
import type { FlyoutEntry } from "./flyout_markup";
import { PALETTE_WIDTH } from "./flyout_vertical";

/**
 * A menu of categories beside one palette that shows all of them, one after the other. Choosing a category scrolls
 * the palette to it; scrolling the palette selects the category that is in view.
 */
export class Toolbox {
  /** Pixels: the menu and the palette, each a column. */
  readonly width = MENU_WIDTH + PALETTE_WIDTH;
  readonly RTL: boolean;
  readonly horizontalLayout_: boolean;
  readonly toolboxPosition: number | undefined;

  // Made by `init`.
  HtmlDiv: HTMLDivElement | null = null;
  flyout_: Flyout | null = null;
  categoryMenu_: CategoryMenu | null = null;
  private selectedItem_: Category | null = null;

  constructor(readonly workspace_: WorkspaceSvg) {
    this.RTL = workspace_.RTL;
    this.horizontalLayout_ = workspace_.horizontalLayout;
    this.toolboxPosition = workspace_.toolboxPosition;
  }

  init(): void {
    const svg = this.workspace_.getParentSvg();
    const div = createHtmlElement("div", "tessaryToolboxDiv");
    div.dir = this.RTL ? "RTL" : "LTR";
    svg.before(div);
    this.HtmlDiv = div;
    bindEventWithChecks_(div, "mousedown", this, this.onMouseDown_, false, true);
    this.flyout_ = this.createFlyout_(svg);
    this.categoryMenu_ = new CategoryMenu(this, div);
    this.populate_(this.workspace_.options.languageTree);
    this.position();
  }

  private onMouseDown_(event: PointerLikeEvent): void {
    this.workspace_.cancelCurrentGesture();
    const isBesideMenu = event.target === this.HtmlDiv;
    hideChaff(!isRightButton(event) && !isBesideMenu);
    // No gesture follows that would forget the pointer at its end.
    clearTouchIdentifier();
  }

  private createFlyout_(svg: SVGSVGElement): Flyout {
    const flyout = this.workspace_.createFlyout_();
    flyout.setParentToolbox(this);
    svg.after(flyout.createDom("svg"));
    flyout.init(this.workspace_);
    return flyout;
  }

  dispose(): void {
    this.flyout_?.dispose();
    this.categoryMenu_?.dispose();
    this.HtmlDiv?.remove();
    this.flyout_ = this.categoryMenu_ = this.HtmlDiv = this.selectedItem_ = null;
  }

  /** Fills the menu and the palette with the categories of the markup. */
  populate_(tree: Element | null | undefined): void {
    this.categoryMenu_?.populate(tree);
    this.showAll_();
    this.flyout_?.scrollToStart();
    this.setSelectedItem(this.getCategoryByIndex(0), false);
  }

  private showAll_(): void {
    const categories = this.categoryMenu_?.categories_ ?? [];
    const markup = categories.flatMap((category): FlyoutEntry[] => [
      createLabel(category),
      ...category.getContents(),
    ]);
    this.flyout_?.show(markup);
  }

  /** Draws the palette anew, after a change of the variables or procedures that it lists. */
  refreshSelection(): void {
    this.showAll_();
  }

  /** Whether one of its categories is filled by the function of this name. */
  hasGeneratedCategory(name: string): boolean {
    return !!this.categoryMenu_?.categories_.some((category) => category.getContents().includes(name));
  }

  position(): void {
    const div = this.HtmlDiv;
    if (!div) return;
    if (this.horizontalLayout_) {
      const { width } = svgSize(this.workspace_.getParentSvg());
      const edge = this.toolboxPosition === TOOLBOX_AT_TOP ? "top" : "bottom";
      Object.assign(div.style, { left: "0", height: "auto", width: `${width}px`, [edge]: "0" });
    } else {
      const edge = this.toolboxPosition === TOOLBOX_AT_RIGHT ? "right" : "left";
      Object.assign(div.style, { [edge]: "0", height: "100%" });
    }
    this.flyout_?.position();
  }

  getWidth(): number {
    return this.width;
  }

  getHeight(): number {
    return this.categoryMenu_?.getHeight() ?? 0;
  }

  /** Where a dropped block is deleted, in client pixels. */
  getClientRect(): Rect | null {
    if (!this.HtmlDiv) return null;
    if (this.flyout_ && !this.flyout_.autoClose) return this.flyout_.getClientRect();
    const { left, top, width, height, right } = windowBox(this.HtmlDiv);
    switch (this.toolboxPosition) {
      case TOOLBOX_AT_LEFT:
        return new Rect(-BIG_NUM, -BIG_NUM, BIG_NUM + left + width, 2 * BIG_NUM);
      case TOOLBOX_AT_RIGHT:
        return new Rect(right - width, -BIG_NUM, BIG_NUM + width, 2 * BIG_NUM);
      case TOOLBOX_AT_BOTTOM:
        return new Rect(0, top, 2 * BIG_NUM, BIG_NUM);
      default:
        return new Rect(-BIG_NUM, -BIG_NUM, 2 * BIG_NUM, BIG_NUM + top + height);
    }
  }

  addStyle(className: string): void {
    if (this.HtmlDiv) addClass(this.HtmlDiv, className);
  }

  removeStyle(className: string): void {
    if (this.HtmlDiv) removeClass(this.HtmlDiv, className);
  }

  // Selection

  clearSelection(): void {
    this.setSelectedItem(null);
  }

  setSelectedItem(item: Category | null | undefined, shouldScroll = true): void {
    this.select_(item ?? null);
    if (!item || !shouldScroll) return;
    if (item.id_) this.scrollToCategoryById(item.id_);
    else this.scrollToCategoryByName(item.name_);
  }

  private select_(item: Category | null): void {
    if (item === this.selectedItem_) return;
    this.selectedItem_?.setSelected(false);
    this.selectedItem_ = item;
    item?.setSelected(true);
  }

  getSelectedItem(): Category | null {
    return this.selectedItem_;
  }

  getSelectedCategoryName(): string | null {
    return this.selectedItem_?.name_ ?? null;
  }

  getSelectedCategoryId(): string | null {
    return this.selectedItem_?.id_ ?? null;
  }

  /** The handler of a release on a category's item in the menu. */
  setSelectedItemFactory(item: Category): () => void {
    return () => {
      if (this.workspace_.isDragging()) return;
      this.setSelectedItem(item);
    };
  }

  // Several categories may share a name or an id: the last of them is selected, and the palette scrolls to the first.

  selectCategoryByName(name: string | null): void {
    this.selectCategoryBy_("name_", name);
  }

  selectCategoryById(id: string | null): void {
    this.selectCategoryBy_("id_", id);
  }

  private selectCategoryBy_(key: "name_" | "id_", value: string | null): void {
    // What a category doesn't have can't be looked for.
    if (!value) return;
    const matches = this.categoryMenu_?.categories_.filter((category) => category[key] === value);
    if (matches?.length) this.select_(matches[matches.length - 1]);
  }

  setSelectedCategoryByName(name: string | null): void {
    this.selectCategoryByName(name);
    this.scrollToCategoryByName(name);
  }

  setSelectedCategoryById(id: string | null): void {
    this.selectCategoryById(id);
    this.scrollToCategoryById(id);
  }

  getCategoryByIndex(index: number): Category | undefined {
    return this.categoryMenu_?.categories_[index];
  }

  // The palette: positions and lengths are in its workspace's units

  scrollToCategoryByName(name: string | null): void {
    this.scrollTo_(this.getCategoryPositionByName(name));
  }

  scrollToCategoryById(id: string | null): void {
    this.scrollTo_(this.getCategoryPositionById(id));
  }

  private scrollTo_(position: number | undefined): void {
    if (position === undefined) return;
    this.flyout_?.setVisible(true);
    this.flyout_?.scrollTo(position);
  }

  getCategoryPositionByName(name: string | null): number | undefined {
    return this.findPlace_("categoryName", name)?.position;
  }

  getCategoryPositionById(id: string | null): number | undefined {
    return this.findPlace_("categoryId", id)?.position;
  }

  getCategoryLengthByName(name: string | null): number | undefined {
    return this.findPlace_("categoryName", name)?.length;
  }

  getCategoryLengthById(id: string | null): number | undefined {
    return this.findPlace_("categoryId", id)?.length;
  }

  private findPlace_(
    key: "categoryName" | "categoryId",
    value: string | null,
  ): CategoryScrollPosition | undefined {
    if (!value) return undefined;
    return this.flyout_?.categoryScrollPositions.find((place) => place[key] === value);
  }

  /** How far the palette is scrolled past the start of the selected category. */
  getCategoryScrollOffset(): number {
    if (!this.flyout_) return 0;
    const start = this.flyout_.categoryScrollPositions.find(
      (_place, index) => this.getCategoryByIndex(index) === this.selectedItem_,
    );
    return start ? this.flyout_.getWayPast(start.position) : this.flyout_.getScrollPos();
  }

  /** Moves the palette at once. */
  setFlyoutScrollPos(position: number): void {
    this.flyout_?.setScrollPos(position);
  }
}

/** What heads a category in the palette. */
function createLabel(category: Category): Element {
  const label = createXmlElement("label");
  const attributes = {
    text: category.name_,
    id: category.id_,
    "category-label": "true",
    showStatusButton: category.showStatusButton_,
    "web-class": "categoryLabel",
  };
  for (const [name, value] of Object.entries(attributes)) {
    if (value !== null) label.setAttribute(name, value);
  }
  return label;
}

makers.toolbox = (workspace) => new Toolbox(workspace);
