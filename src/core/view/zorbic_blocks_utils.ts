// The small helpers for blocks that host pages find under one name.
export { measureText } from "../base/text_widths";
export * from "../model/blocks_utils";
export { duplicateAndDragCallback } from "./menus/block_duplicate";
