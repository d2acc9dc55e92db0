import { categoryStyle, defineBlock, numberInput, picture, STATEMENT } from "../blocks_common/definitions";
import { defineIconMenu } from "./icon_menu";

const choice = { type: "input_value", name: "CHOICE" };

defineBlock("karvo_setcolor", () => ({
  message0: "%1 %2",
  args0: [picture("icons/set-led_blue.svg", "Set LED Color"), choice],
  ...categoryStyle("looks"),
  ...STATEMENT,
}));
defineIconMenu("dropdown_karvo_setcolor", "looks", [
  ["mystery", "icons/set-led_mystery.svg", "Mystery"],
  ["yellow", "icons/set-led_yellow.svg", "Yellow"],
  ["orange", "icons/set-led_orange.svg", "Orange"],
  ["coral", "icons/set-led_coral.svg", "Coral"],
  ["magenta", "icons/set-led_magenta.svg", "Magenta"],
  ["purple", "icons/set-led_purple.svg", "Purple"],
  ["blue", "icons/set-led_blue.svg", "Blue"],
  ["green", "icons/set-led_green.svg", "Green"],
  ["white", "icons/set-led_white.svg", "White"],
]);

defineBlock("karvo_motorclockwise", () => ({
  message0: "%1 %2",
  args0: [picture("icons/karvo_motor-clockwise.svg", "Turn motor clockwise"), numberInput("DURATION")],
  ...categoryStyle("motion"),
  ...STATEMENT,
}));

defineBlock("karvo_motorcounterclockwise", () => ({
  message0: "%1 %2",
  args0: [
    picture("icons/karvo_motor-counterclockwise.svg", "Turn motor counter-clockwise"),
    numberInput("DURATION"),
  ],
  ...categoryStyle("motion"),
  ...STATEMENT,
}));

defineBlock("karvo_motorspeed", () => ({
  message0: "%1 %2",
  args0: [picture("icons/karvo_motor-speed_fast.svg", "Motor Speed"), choice],
  ...categoryStyle("motion"),
  ...STATEMENT,
}));
defineIconMenu("dropdown_karvo_motorspeed", "motion", [
  ["slow", "icons/karvo_motor-speed_slow.svg", "Slow"],
  ["medium", "icons/karvo_motor-speed_med.svg", "Medium"],
  ["fast", "icons/karvo_motor-speed_fast.svg", "Fast"],
]);

defineBlock("karvo_whentilt", () => ({
  message0: "%1 %2",
  args0: [picture("icons/karvo_when-tilt.svg", "When tilted"), choice],
  ...categoryStyle("event"),
  nextStatement: null,
}));
// Three to a row, the pictures stand in a cross.
defineIconMenu("dropdown_karvo_whentilt", "event", [
  null,
  ["forward", "icons/karvo_when-tilt-forward.svg", "Tilt forward"],
  null,
  ["left", "icons/karvo_when-tilt-left.svg", "Tilt left"],
  ["any", "icons/karvo_when-tilt.svg", "Tilt any"],
  ["right", "icons/karvo_when-tilt-right.svg", "Tilt right"],
  null,
  ["backward", "icons/karvo_when-tilt-backward.svg", "Tilt backward"],
]);

defineBlock("karvo_whendistanceclose", () => ({
  message0: "%1",
  args0: [picture("icons/karvo_when-distance_close.svg", "When distance close")],
  ...categoryStyle("event"),
  nextStatement: null,
}));
