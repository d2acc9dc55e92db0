import type { Option } from "../core/fields/option_menu";
import { defineBlocks, defineMenus, dropdown, numberReporter, stack, watchable } from "./definitions";

const effect = dropdown("EFFECT", { SOUND_EFFECTS_PITCH: "PITCH", SOUND_EFFECTS_PAN: "PAN" });

defineBlocks("sounds", {
  sound_play: stack("SOUND_PLAY", "SOUND_MENU"),
  sound_playuntildone: stack("SOUND_PLAYUNTILDONE", "SOUND_MENU"),
  sound_stopallsounds: stack("SOUND_STOPALLSOUNDS"),
  sound_seteffectto: stack("SOUND_SETEFFECTO", effect, "VALUE"),
  sound_changeeffectby: stack("SOUND_CHANGEEFFECTBY", effect, "VALUE"),
  sound_cleareffects: stack("SOUND_CLEAREFFECTS"),
  sound_changevolumeby: stack("SOUND_CHANGEVOLUMEBY", "VOLUME"),
  sound_setvolumeto: stack("SOUND_SETVOLUMETO", "VOLUME"),
  sound_volume: watchable(numberReporter("SOUND_VOLUME")),
});

/** Sounds count from 1 for people and from 0 in projects. */
const sounds = Array.from({ length: 10 }, (_, index): Option => [String(index + 1), String(index)]);

defineMenus("sounds", "secondary", {
  sound_sounds_menu: dropdown("SOUND_MENU", [
    ...sounds,
    // Shows that an option may do something instead of being chosen.
    ["call a function", () => window.alert("function called!")],
  ]),
});
