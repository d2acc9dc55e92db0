/*
 * Defines the motion blocks and the menu blocks for their targets, registering them as the module
 * loads. Moves and turns are stack blocks; position and direction are reporters, which the palette
 * shows with a check-box. Slot names such as STEPS or DX have to agree with those in the default
 * toolbox, which puts the starting values into them.
 */
import { picture } from "../blocks_common/definitions";
import { defineBlocks, defineMenus, dropdown, numberReporter, stack, watchable } from "./definitions";

// In the turning blocks the arrow picture is %1 and the slot DEGREES %2. A menu set into the
// block, like STYLE, offers fixed choices only, while a target such as TO is a slot that also
// accepts a reporter.
defineBlocks("motion", {
  motion_movesteps: stack("MOTION_MOVESTEPS", "STEPS"),
  motion_turnright: stack("MOTION_TURNRIGHT", picture("rotate-right.svg", "", { size: 24 }), "DEGREES"),
  motion_turnleft: stack("MOTION_TURNLEFT", picture("rotate-left.svg", "", { size: 24 }), "DEGREES"),
  motion_pointindirection: stack("MOTION_POINTINDIRECTION", "DIRECTION"),
  motion_pointtowards: stack("MOTION_POINTTOWARDS", "TOWARDS"),
  motion_gotoxy: stack("MOTION_GOTOXY", "X", "Y"),
  motion_goto: stack("MOTION_GOTO", "TO"),
  motion_glidesecstoxy: stack("MOTION_GLIDESECSTOXY", "SECS", "X", "Y"),
  motion_glideto: stack("MOTION_GLIDETO", "SECS", "TO"),
  motion_changexby: stack("MOTION_CHANGEXBY", "DX"),
  motion_setx: stack("MOTION_SETX", "X"),
  motion_changeyby: stack("MOTION_CHANGEYBY", "DY"),
  motion_sety: stack("MOTION_SETY", "Y"),
  motion_ifonedgebounce: stack("MOTION_IFONEDGEBOUNCE"),
  motion_setrotationstyle: stack(
    "MOTION_SETROTATIONSTYLE",
    dropdown("STYLE", {
      MOTION_SETROTATIONSTYLE_LEFTRIGHT: "left-right",
      MOTION_SETROTATIONSTYLE_DONTROTATE: "don't rotate",
      MOTION_SETROTATIONSTYLE_ALLAROUND: "all around",
    }),
  ),
  motion_xposition: watchable(numberReporter("MOTION_XPOSITION")),
  motion_yposition: watchable(numberReporter("MOTION_YPOSITION")),
  motion_direction: watchable(numberReporter("MOTION_DIRECTION")),

  // For older projects: no palette offers them.
  motion_scroll_right: stack("MOTION_SCROLLRIGHT", "DISTANCE"),
  motion_scroll_up: stack("MOTION_SCROLLUP", "DISTANCE"),
  motion_align_scene: stack(
    "MOTION_ALIGNSCENE",
    dropdown("ALIGNMENT", {
      MOTION_ALIGNSCENE_BOTTOMLEFT: "bottom-left",
      MOTION_ALIGNSCENE_BOTTOMRIGHT: "bottom-right",
      MOTION_ALIGNSCENE_MIDDLE: "middle",
      MOTION_ALIGNSCENE_TOPLEFT: "top-left",
      MOTION_ALIGNSCENE_TOPRIGHT: "top-right",
    }),
  ),
  motion_xscroll: numberReporter("MOTION_XSCROLL"),
  motion_yscroll: numberReporter("MOTION_YSCROLL"),
});

// Each field has the name of the slot its menu fills. Going and gliding store the same two values
// but have message keys of their own, so their wording can differ in a translation.
defineMenus("motion", "secondary", {
  motion_pointtowards_menu: dropdown("TOWARDS", {
    MOTION_POINTTOWARDS_POINTER: "_mouse_",
    MOTION_POINTTOWARDS_RANDOM: "_random_",
  }),
  motion_goto_menu: dropdown("TO", { MOTION_GOTO_POINTER: "_mouse_", MOTION_GOTO_RANDOM: "_random_" }),
  motion_glideto_menu: dropdown("TO", {
    MOTION_GLIDETO_POINTER: "_mouse_",
    MOTION_GLIDETO_RANDOM: "_random_",
  }),
});
