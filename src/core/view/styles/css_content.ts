import comments from "./comments.css?raw";
import palettes from "./palettes.css?raw";
import popups from "./popups.css?raw";
import workspace from "./workspace.css?raw";

/**
 * The look of the editor, line by line. "<<<PATH>>>" stands for the media folder and "$colour_" with a key for a colour
 * of the palette, in the files `var(--colour_key)`; both are filled in when an editor is injected.
 */
export const CONTENT = [workspace, popups, palettes, comments]
  .join("\n")
  .replace(/var\(--(colour_\w+)\)/g, "$$$1")
  .split("\n");
