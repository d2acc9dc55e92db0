import { OUTPUT_SHAPE_ROUND } from "../core/base/constants";
import {
  booleanReporter,
  defineBlocks,
  defineMenus,
  described,
  dropdown,
  line,
  numberReporter,
  stack,
  translated,
  watchable,
} from "./definitions";
import { keyOptions } from "./keys";

const property = dropdown("PROPERTY", {
  SENSING_OF_XPOSITION: "x position",
  SENSING_OF_YPOSITION: "y position",
  SENSING_OF_DIRECTION: "direction",
  SENSING_OF_COSTUMENUMBER: "costume #",
  SENSING_OF_COSTUMENAME: "costume name",
  SENSING_OF_SIZE: "size",
  SENSING_OF_VOLUME: "volume",
  SENSING_OF_BACKDROPNUMBER: "backdrop #",
  SENSING_OF_BACKDROPNAME: "backdrop name",
});

defineBlocks("sensing", {
  sensing_touchingobject: booleanReporter("SENSING_TOUCHINGOBJECT", "TOUCHINGOBJECTMENU"),
  sensing_touchingcolor: booleanReporter("SENSING_TOUCHINGCOLOR", "COLOR"),
  sensing_coloristouchingcolor: booleanReporter("SENSING_COLORISTOUCHINGCOLOR", "COLOR", "COLOR2"),
  sensing_distanceto: numberReporter("SENSING_DISTANCETO", "DISTANCETOMENU"),
  sensing_keypressed: booleanReporter("SENSING_KEYPRESSED", "KEY_OPTION"),
  sensing_mousedown: booleanReporter("SENSING_MOUSEDOWN"),
  sensing_mousex: numberReporter("SENSING_MOUSEX"),
  sensing_mousey: numberReporter("SENSING_MOUSEY"),
  sensing_setdragmode: stack(
    "SENSING_SETDRAGMODE",
    dropdown("DRAG_MODE", {
      SENSING_SETDRAGMODE_DRAGGABLE: "draggable",
      SENSING_SETDRAGMODE_NOTDRAGGABLE: "not draggable",
    }),
  ),
  sensing_loudness: watchable(numberReporter("SENSING_LOUDNESS")),
  sensing_timer: watchable(numberReporter("SENSING_TIMER")),
  sensing_resettimer: stack("SENSING_RESETTIMER"),
  sensing_of: {
    ...line(translated("SENSING_OF"), property, "OBJECT"),
    // No slot asks for this type: the block fits where any value does, and nowhere else.
    output: "true",
    outputShape: OUTPUT_SHAPE_ROUND,
  },
  sensing_of_object_menu: described(
    "output_string",
    "%1",
    dropdown("OBJECT", [
      ["Sprite1", "Sprite1"],
      ["Stage", "_stage_"],
    ]),
  ),
  sensing_current: watchable(
    numberReporter(
      "SENSING_CURRENT",
      dropdown("CURRENTMENU", {
        SENSING_CURRENT_YEAR: "YEAR",
        SENSING_CURRENT_MONTH: "MONTH",
        SENSING_CURRENT_DATE: "DATE",
        SENSING_CURRENT_DAYOFWEEK: "DAYOFWEEK",
        SENSING_CURRENT_HOUR: "HOUR",
        SENSING_CURRENT_MINUTE: "MINUTE",
        SENSING_CURRENT_SECOND: "SECOND",
      }),
    ),
  ),
  sensing_dayssince2000: numberReporter("SENSING_DAYSSINCE2000"),

  // The default toolbox doesn't offer these.
  sensing_askandwait: stack("SENSING_ASKANDWAIT", "QUESTION"),
  sensing_answer: watchable(numberReporter("SENSING_ANSWER")),
  sensing_loud: booleanReporter("SENSING_LOUD"),
  sensing_online: watchable(booleanReporter("SENSING_ONLINE")),
  sensing_username: watchable(numberReporter("SENSING_USERNAME")),
  sensing_userid: numberReporter("SENSING_USERID"),
});

defineMenus("sensing", "primary", {
  sensing_touchingobjectmenu: dropdown("TOUCHINGOBJECTMENU", {
    SENSING_TOUCHINGOBJECT_POINTER: "_mouse_",
    SENSING_TOUCHINGOBJECT_EDGE: "_edge_",
  }),
  sensing_distancetomenu: dropdown("DISTANCETOMENU", { SENSING_DISTANCETO_POINTER: "_mouse_" }),
  sensing_keyoptions: dropdown("KEY_OPTION", keyOptions),
});
