import { makers } from "../../base/makers";
import type { BlockSvg } from "./block_svg";

/** Milliseconds between two looks whether a drag is over. */
const WARNING_RETRY_DELAY = 100;

/** For each warning id the timer of a change that waits for the end of a drag. */
export type WarningRetries = Map<string, ReturnType<typeof setTimeout>>;

export function getCommentText(block: BlockSvg): string {
  const text = block.comment?.getText();
  return text ? text.trimEnd().replace(/ +\n/g, "\n") : "";
}

/** The arguments after the text are for a comment that is created. */
export function setCommentText(
  block: BlockSvg,
  text: string | null,
  id?: string | null,
  x?: number,
  y?: number,
  minimized?: boolean,
): void {
  const hasText = typeof text === "string";
  if (block.comment && hasText) {
    block.comment.setText(text);
    return;
  }
  if (hasText) block.comment = makers.blockComment(block, text, id, x, y, minimized);
  else if (block.comment) block.comment.dispose();
  else return;
  if (!block.rendered) return;
  block.render();
  if (hasText) block.comment?.setVisible(true);
  block.bumpNeighbours_();
}

/** @param id Names one of several warnings; without it, null removes them all. */
export function setWarningText(block: BlockSvg, text: string | null, id: string): void {
  forgetWarningRetries(block, id);
  if (block.workspace?.isDragging()) {
    const retry = () => {
      block.warningRetries_.delete(id);
      if (block.workspace) block.setWarningText(text, id);
    };
    block.warningRetries_.set(id, setTimeout(retry, WARNING_RETRY_DELAY));
    return;
  }
  if (!changeWarning(block, block.isInFlyout ? null : text, id) || !block.rendered) return;
  block.render();
  block.bumpNeighbours_();
}

/** Whether the block has to be drawn again. */
function changeWarning(block: BlockSvg, text: string | null, id: string): boolean {
  if (typeof text === "string") {
    const isNew = !block.warning;
    block.warning ??= makers.warning(block);
    block.warning.setText(text, id);
    return isNew;
  }
  const { warning } = block;
  if (!warning) return false;
  if (!id) {
    warning.dispose();
    return true;
  }
  const before = warning.getText();
  warning.setText("", id);
  const after = warning.getText();
  if (!after) warning.dispose();
  return before !== after;
}

/** Without an id, those of all warnings. */
export function forgetWarningRetries(block: BlockSvg, id = ""): void {
  const retries = block.warningRetries_;
  for (const [key, timer] of retries) {
    if (id && key !== id) continue;
    clearTimeout(timer);
    retries.delete(key);
  }
}
