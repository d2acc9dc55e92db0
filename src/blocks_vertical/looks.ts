/*
 * Defines the blocks for a sprite's appearance and the menu blocks that fill their costume and
 * backdrop slots. Each entry pairs a block type with a description made by the helpers, and
 * loading the module registers them all. The types and slot names are also used by the default
 * toolbox, so a change here has to be made there too.
 */
import { defineBlocks, defineMenus, dropdown, numberReporter, stack, watchable } from "./definitions";

/**
 * The keys pick the translated labels, the values are what the field stores. Two blocks share this
 * description.
 */
const effect = dropdown("EFFECT", {
  LOOKS_EFFECT_COLOR: "COLOR",
  LOOKS_EFFECT_FISHEYE: "FISHEYE",
  LOOKS_EFFECT_WHIRL: "WHIRL",
  LOOKS_EFFECT_PIXELATE: "PIXELATE",
  LOOKS_EFFECT_MOSAIC: "MOSAIC",
  LOOKS_EFFECT_BRIGHTNESS: "BRIGHTNESS",
  LOOKS_EFFECT_GHOST: "GHOST",
});
/**
 * Shared by the costume and the backdrop reporter, which let the user choose between number and
 * name.
 */
const numberOrName = dropdown("NUMBER_NAME", {
  LOOKS_NUMBERNAME_NUMBER: "number",
  LOOKS_NUMBERNAME_NAME: "name",
});

// The order of the gaps is the numbering in the message: for looks_changeeffectby the effect menu
// is %1 and the slot CHANGE is %2. Translations may move the markers, but the order here must
// stay.
defineBlocks("looks", {
  looks_sayforsecs: stack("LOOKS_SAYFORSECS", "MESSAGE", "SECS"),
  looks_say: stack("LOOKS_SAY", "MESSAGE"),
  looks_thinkforsecs: stack("LOOKS_THINKFORSECS", "MESSAGE", "SECS"),
  looks_think: stack("LOOKS_THINK", "MESSAGE"),
  looks_show: stack("LOOKS_SHOW"),
  looks_hide: stack("LOOKS_HIDE"),
  looks_changeeffectby: stack("LOOKS_CHANGEEFFECTBY", effect, "CHANGE"),
  looks_seteffectto: stack("LOOKS_SETEFFECTTO", effect, "VALUE"),
  looks_cleargraphiceffects: stack("LOOKS_CLEARGRAPHICEFFECTS"),
  looks_changesizeby: stack("LOOKS_CHANGESIZEBY", "CHANGE"),
  looks_setsizeto: stack("LOOKS_SETSIZETO", "SIZE"),
  looks_size: watchable(numberReporter("LOOKS_SIZE")),
  looks_switchcostumeto: stack("LOOKS_SWITCHCOSTUMETO", "COSTUME"),
  looks_nextcostume: stack("LOOKS_NEXTCOSTUME"),
  looks_switchbackdropto: stack("LOOKS_SWITCHBACKDROPTO", "BACKDROP"),
  looks_switchbackdroptoandwait: stack("LOOKS_SWITCHBACKDROPTOANDWAIT", "BACKDROP"),
  looks_nextbackdrop: stack("LOOKS_NEXTBACKDROP_BLOCK"),
  looks_gotofrontback: stack(
    "LOOKS_GOTOFRONTBACK",
    dropdown("FRONT_BACK", { LOOKS_GOTOFRONTBACK_FRONT: "front", LOOKS_GOTOFRONTBACK_BACK: "back" }),
  ),
  looks_goforwardbackwardlayers: stack(
    "LOOKS_GOFORWARDBACKWARDLAYERS",
    dropdown("FORWARD_BACKWARD", {
      LOOKS_GOFORWARDBACKWARDLAYERS_FORWARD: "forward",
      LOOKS_GOFORWARDBACKWARDLAYERS_BACKWARD: "backward",
    }),
    "NUM",
  ),
  looks_backdropnumbername: watchable(numberReporter("LOOKS_BACKDROPNUMBERNAME", numberOrName)),
  looks_costumenumbername: watchable(numberReporter("LOOKS_COSTUMENUMBERNAME", numberOrName)),

  // For older projects: no palette offers them.
  looks_hideallsprites: stack("LOOKS_HIDEALLSPRITES"),
  looks_changestretchby: stack("LOOKS_CHANGESTRETCHBY", "CHANGE"),
  looks_setstretchto: stack("LOOKS_SETSTRETCHTO", "STRETCH"),
});

// These texts are given as pairs, so they read the same in every language.
defineMenus("looks", "secondary", {
  looks_costume: dropdown("COSTUME", [
    ["costume1", "COSTUME1"],
    ["costume2", "COSTUME2"],
  ]),
  looks_backdrops: dropdown("BACKDROP", [["backdrop1", "BACKDROP1"]]),
});
