/*
 * Defines the event blocks: hats that start a script, two stack blocks that broadcast, and the
 * menus for their slots. Loading the module does the work, and its first import is there for its
 * effect alone, as the message field below names its type only by a string.
 */
import "../core/fields/field_variable";
import { picture } from "../blocks_common/definitions";
import { BROADCAST_MESSAGE_VARIABLE_TYPE } from "../core/base/constants";
import { defineBlocks, defineMenus, dropdown, hat, stack, translated } from "./definitions";
import { keyOptions } from "./keys";

const broadcastMessage = {
  type: "field_variable",
  name: "BROADCAST_OPTION",
  variableTypes: [BROADCAST_MESSAGE_VARIABLE_TYPE],
  variable: translated("DEFAULT_BROADCAST_MESSAGE_NAME"),
};

// A string among the gaps becomes a value slot, an object a field. So event_whengreaterthan has
// its menu as %1 and the slot VALUE as %2.
defineBlocks("event", {
  event_whentouchingobject: hat("EVENT_WHENTOUCHINGOBJECT", "TOUCHINGOBJECTMENU"),
  event_whenflagclicked: hat("EVENT_WHENFLAGCLICKED", picture("green-flag.svg", "flag", { size: 24 })),
  event_whenthisspriteclicked: hat("EVENT_WHENTHISSPRITECLICKED"),
  event_whenstageclicked: hat("EVENT_WHENSTAGECLICKED"),
  event_whenbroadcastreceived: hat("EVENT_WHENBROADCASTRECEIVED", broadcastMessage),
  event_whenbackdropswitchesto: hat(
    "EVENT_WHENBACKDROPSWITCHESTO",
    dropdown("BACKDROP", [["backdrop1", "BACKDROP1"]]),
  ),
  event_whengreaterthan: hat(
    "EVENT_WHENGREATERTHAN",
    dropdown("WHENGREATERTHANMENU", {
      EVENT_WHENGREATERTHAN_LOUDNESS: "LOUDNESS",
      EVENT_WHENGREATERTHAN_TIMER: "TIMER",
    }),
    "VALUE",
  ),
  event_broadcast: stack("EVENT_BROADCAST", "BROADCAST_INPUT"),
  event_broadcastandwait: stack("EVENT_BROADCASTANDWAIT", "BROADCAST_INPUT"),
  event_whenkeypressed: hat("EVENT_WHENKEYPRESSED", dropdown("KEY_OPTION", keyOptions)),
});

defineMenus("event", "primary", {
  event_touchingobjectmenu: dropdown("TOUCHINGOBJECTMENU", {
    SENSING_TOUCHINGOBJECT_POINTER: "_mouse_",
    SENSING_TOUCHINGOBJECT_EDGE: "_edge_",
  }),
});

// The hat holds this same field directly; the broadcasting blocks hold it through this menu block,
// so a reporter can take its place.
defineMenus("event", "secondary", { event_broadcast_menu: broadcastMessage });
