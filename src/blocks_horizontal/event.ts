import { categoryStyle, defineBlock, picture, STATEMENT } from "../blocks_common/definitions";
import { defineIconMenu } from "./icon_menu";

const COLOURS = ["Blue", "Green", "Coral", "Magenta", "Orange", "Purple"];
const choice = { type: "input_value", name: "CHOICE" };

function defineColourMenu(type: string, file: string): void {
  defineIconMenu(
    type,
    "event",
    COLOURS.map((name) => [name.toLowerCase(), `icons/${file}_${name.toLowerCase()}.svg`, name]),
  );
}

defineBlock("event_whenflagclicked", () => ({
  message0: "%1",
  args0: [picture("icons/event_whenflagclicked.svg", "When green flag clicked", { mirrored: true })],
  ...categoryStyle("event"),
  nextStatement: null,
}));

defineBlock("event_whenbroadcastreceived", () => ({
  message0: "%1 %2",
  args0: [picture("icons/event_when-broadcast-received_blue.svg", "Broadcast received"), choice],
  ...categoryStyle("event"),
  nextStatement: null,
}));
defineColourMenu("dropdown_whenbroadcast", "event_when-broadcast-received");

defineBlock("event_broadcast", () => ({
  message0: "%1 %2",
  args0: [picture("icons/event_broadcast_blue.svg", "Broadcast"), choice],
  ...categoryStyle("event"),
  ...STATEMENT,
}));
defineColourMenu("dropdown_broadcast", "event_broadcast");
