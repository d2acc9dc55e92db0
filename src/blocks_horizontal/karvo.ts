import "../core/fields/field_image";
import { categoryOf, defineBlock, numberInput, picture, STATEMENT } from "../blocks_common/definitions";
import { defineIconMenu } from "./icon_menu";

const choice = { type: "input_value", name: "CHOICE" };

defineBlock("karvo_setcolor", () => ({
  message0: "%1 %2",
  args0: [picture("set-led_blue", "Set LED Color"), choice],
  ...categoryOf("looks"),
  ...STATEMENT,
}));
defineIconMenu("dropdown_karvo_setcolor", "looks", [
  ["mystery", "set-led_mystery", "Mystery"],
  ["yellow", "set-led_yellow", "Yellow"],
  ["orange", "set-led_orange", "Orange"],
  ["coral", "set-led_coral", "Coral"],
  ["magenta", "set-led_magenta", "Magenta"],
  ["purple", "set-led_purple", "Purple"],
  ["blue", "set-led_blue", "Blue"],
  ["green", "set-led_green", "Green"],
  ["white", "set-led_white", "White"],
]);

defineBlock("karvo_motorclockwise", () => ({
  message0: "%1 %2",
  args0: [picture("karvo_motor-clockwise", "Turn motor clockwise"), numberInput("DURATION")],
  ...categoryOf("motion"),
  ...STATEMENT,
}));

defineBlock("karvo_motorcounterclockwise", () => ({
  message0: "%1 %2",
  args0: [picture("karvo_motor-counterclockwise", "Turn motor counter-clockwise"), numberInput("DURATION")],
  ...categoryOf("motion"),
  ...STATEMENT,
}));

defineBlock("karvo_motorspeed", () => ({
  message0: "%1 %2",
  args0: [picture("karvo_motor-speed_fast", "Motor Speed"), choice],
  ...categoryOf("motion"),
  ...STATEMENT,
}));
defineIconMenu("dropdown_karvo_motorspeed", "motion", [
  ["slow", "karvo_motor-speed_slow", "Slow"],
  ["medium", "karvo_motor-speed_med", "Medium"],
  ["fast", "karvo_motor-speed_fast", "Fast"],
]);

defineBlock("karvo_whentilt", () => ({
  message0: "%1 %2",
  args0: [picture("karvo_when-tilt", "When tilted"), choice],
  ...categoryOf("event"),
  nextStatement: null,
}));
// Three to a row, the pictures stand in a cross.
defineIconMenu("dropdown_karvo_whentilt", "event", [
  null,
  ["forward", "karvo_when-tilt-forward", "Tilt forward"],
  null,
  ["left", "karvo_when-tilt-left", "Tilt left"],
  ["any", "karvo_when-tilt", "Tilt any"],
  ["right", "karvo_when-tilt-right", "Tilt right"],
  null,
  ["backward", "karvo_when-tilt-backward", "Tilt backward"],
]);

defineBlock("karvo_whendistanceclose", () => ({
  message0: "%1",
  args0: [picture("karvo_when-distance_close", "When distance close")],
  ...categoryOf("event"),
  nextStatement: null,
}));
