import type { Flyout } from "./flyout_base";

/** Where a category begins in a palette that shows all of them. */
export interface CategoryScrollPosition {
  categoryName: string;
  /** Along the palette's axis; in a row from right to left, the right edge of its label. */
  position: number;
  /** The way to the next category; 0 for the last one. */
  length: number;
  /** Absent where the toolbox gives the category none. */
  categoryId?: string;
}

export function findCategories(flyout: Flyout): CategoryScrollPosition[] {
  const labels = flyout.buttons_.filter((button) => button.getIsCategoryLabel());
  const positions = labels.map((label) => {
    const { x, y } = label.getPosition();
    if (!flyout.horizontalLayout_) return y;
    return flyout.RTL ? x + label.width : x;
  });
  return labels.map((label, index) => ({
    categoryName: label.getText(),
    position: positions[index],
    length: Math.abs((positions[index + 1] ?? positions[index]) - positions[index]),
    categoryId: flyout.parentToolbox_?.getCategoryByIndex(index)?.id_ || undefined,
  }));
}

/** Selects in the toolbox what is read first when the palette is scrolled by so many pixels. */
export function selectCategoryAt(flyout: Flyout, offset: number): void {
  const { parentToolbox_: toolbox, scrollTarget, categoryScrollPositions } = flyout;
  // On the way to a category that was chosen, the others are only passed.
  if (scrollTarget !== null || !toolbox) return;
  const passed = categoryScrollPositions.filter(
    ({ position }) => Math.round(flyout.getWayPast(position, offset)) >= 0,
  );
  const { categoryId, categoryName } = passed.pop() ?? {};
  if (categoryId) toolbox.selectCategoryById(categoryId);
  else if (categoryName) toolbox.selectCategoryByName(categoryName);
}
