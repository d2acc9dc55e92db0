import "../core/fields/field_image";
import { categoryOf, defineBlock, picture, STATEMENT } from "../blocks_common/definitions";
import { defineIconMenu } from "./icon_menu";

const COLOURS = ["Blue", "Green", "Coral", "Magenta", "Orange", "Purple"];
const choice = { type: "input_value", name: "CHOICE" };

function defineColourMenu(type: string, file: string): void {
  defineIconMenu(
    type,
    "event",
    COLOURS.map((name) => [name.toLowerCase(), `${file}_${name.toLowerCase()}`, name]),
  );
}

defineBlock("event_whenflagclicked", () => ({
  message0: "%1",
  args0: [picture("event_whenflagclicked", "When green flag clicked", { mirrored: true })],
  ...categoryOf("event"),
  nextStatement: null,
}));

defineBlock("event_whenbroadcastreceived", () => ({
  message0: "%1 %2",
  args0: [picture("event_when-broadcast-received_blue", "Broadcast received"), choice],
  ...categoryOf("event"),
  nextStatement: null,
}));
defineColourMenu("dropdown_whenbroadcast", "event_when-broadcast-received");

defineBlock("event_broadcast", () => ({
  message0: "%1 %2",
  args0: [picture("event_broadcast_blue", "Broadcast"), choice],
  ...categoryOf("event"),
  ...STATEMENT,
}));
defineColourMenu("dropdown_broadcast", "event_broadcast");
