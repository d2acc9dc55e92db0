import "../core/fields/field_vertical_separator";
import { picture } from "../blocks_common/definitions";
import type { ArgumentJson, BlockJson } from "../core/model/block_json";
import { defineBlocks, defineMenus, described, dropdown, type Gap, type Shape } from "./definitions";

// Examples of what add-ons may look like: a pen, music, a motorised toy and a board of LEDs. Their words are English
// in every language, as an add-on brings its own.

const separator: ArgumentJson = { type: "field_vertical_separator" };

/** A block that begins with the picture of its add-on. The gaps in its words count from 3. */
function withIcon(icon: string, shape: Shape, words: string, ...gaps: Gap[]): BlockJson {
  const image = picture(`extensions/${icon}-block-icon.svg`, "");
  const json = described(shape, `%1 %2 ${words}`, image, separator, ...gaps);
  return { ...json, extensions: [shape, "zorbic_extension"] };
}

const arrow = picture("rotate-right.svg", "", { size: 24 });

defineBlocks("more", {
  extension_pen_down: withIcon("pen", "shape_statement", "pen down"),
  extension_music_drum: withIcon("music", "shape_statement", "play drum %3", "NUMBER"),
  extension_karvo_motor: withIcon("karvo2", "shape_statement", "turn a motor %3", arrow),
  extension_karvo_hat: withIcon("karvo2", "shape_hat", "when I am wearing a hat"),
  extension_karvo_boolean: withIcon("karvo2", "output_boolean", "O RLY?"),
  extension_karvo_tilt_reporter: withIcon("karvo2", "output_number", "tilt angle %3", "TILT"),
  extension_music_reporter: withIcon("music", "output_number", "tempo"),
});

defineBlocks("pen", {
  extension_dastrel_display: withIcon("dastrel", "shape_statement", "display %3", "MATRIX"),
  extension_music_play_note: withIcon(
    "music",
    "shape_statement",
    "play note %3 for %4 beats",
    "NOTE",
    "BEATS",
  ),
});

defineMenus("more", "primary", {
  extension_karvo_tilt_menu: dropdown("TILT", [
    ["Any", "Any"],
    ["Whirl", "Whirl"],
    ["South", "South"],
    ["Back in time", "Back in time"],
  ]),
});
