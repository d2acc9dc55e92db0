import { wholeNumberOf } from "../base/utils";
import { domToBlock } from "../model/xml";
import type { BlockSvg } from "../view/block/block_svg";
import type { Flyout } from "./flyout_base";
import { FlyoutButton, warnIfStill } from "./flyout_button";
import { FlyoutExtensionCategoryHeader } from "./flyout_extension_category_header";

/** A markup element, or the name of a category whose elements are generated. */
export type FlyoutEntry = Node | string;
/** A list, or simply the children of a markup element. */
export type FlyoutMarkup = FlyoutEntry[] | ArrayLike<Node>;

export type FlyoutItem = { type: "block"; block: BlockSvg } | { type: "button"; button: FlyoutButton };

export interface FlyoutContents {
  contents: FlyoutItem[];
  /** The room after each item. */
  gaps: number[];
}

/** Builds what the markup lists. Names in the list give way to the elements they stand for. */
export function readMarkup(flyout: Flyout, markup: FlyoutMarkup): FlyoutContents {
  const elements = generateCategories(flyout, markup);
  const defaultGap = flyout.horizontalLayout_ ? flyout.GAP_X : flyout.GAP_Y;
  const contents: FlyoutItem[] = [];
  const gaps: number[] = [];
  for (const element of elements) {
    const gap = wholeNumberOf(element, "gap");
    switch (element.nodeName.toLowerCase()) {
      case "block":
        contents.push({ type: "block", block: readBlock(flyout, element) });
        gaps.push(Number.isNaN(gap) ? defaultGap : gap);
        break;
      case "sep":
        if (gaps.length && !Number.isNaN(gap)) gaps[gaps.length - 1] = gap;
        break;
      case "label":
      case "button":
        contents.push({ type: "button", button: readButton(flyout, element) });
        gaps.push(defaultGap);
        break;
    }
  }
  return { contents, gaps };
}

function generateCategories({ targetWorkspace_: target }: Flyout, markup: FlyoutMarkup): Element[] {
  const entries: FlyoutEntry[] = Array.isArray(markup) ? markup : Array.from(markup);
  for (let index = 0; index < entries.length; ) {
    const entry = entries[index];
    if (typeof entry !== "string") {
      index++;
      continue;
    }
    const generate = target.getToolboxCategoryCallback(entry);
    if (!generate) {
      const isMissing = () => !target.getToolboxCategoryCallback(entry);
      warnIfStill(target, isMissing, `No callback for the toolbox category "${entry}".`);
    }
    // Read on at the same place: what was generated may hold names too.
    entries.splice(index, 1, ...(generate?.(target) ?? []));
  }
  return entries.filter((node) => node instanceof Element);
}

/** A block of the last showing is used again when it has the same id; its markup isn't compared. */
function readBlock(flyout: Flyout, element: Element): BlockSvg {
  const id = element.getAttribute("id") || element.getAttribute("type");
  const { recycleBlocks_: bin } = flyout;
  const index = bin.findIndex((block) => block.id === id);
  if (index >= 0) return bin.splice(index, 1)[0];
  return domToBlock(element, flyout.workspace_) as BlockSvg;
}

function readButton(
  { workspace_: workspace, targetWorkspace_: target }: Flyout,
  element: Element,
): FlyoutButton {
  const isLabel = element.nodeName.toLowerCase() === "label";
  if (isLabel && element.getAttribute("showStatusButton") === "true") {
    return new FlyoutExtensionCategoryHeader(workspace, target, element);
  }
  return new FlyoutButton(workspace, target, element, isLabel);
}
