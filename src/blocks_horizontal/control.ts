import "../core/fields/field_image";
import { categoryOf, defineBlock, numberInput, picture, STATEMENT } from "../blocks_common/definitions";

const body = { type: "input_statement", name: "SUBSTACK" };

defineBlock("control_repeat", () => ({
  message0: "%1 %2 %3",
  args0: [body, picture("control_repeat", "*", { mirrored: true }), numberInput("TIMES")],
  ...categoryOf("control"),
  ...STATEMENT,
}));

defineBlock("control_forever", () => ({
  message0: "%1 %2",
  args0: [body, picture("control_forever", "*", { mirrored: true })],
  ...categoryOf("control"),
  previousStatement: null,
}));

defineBlock("control_stop", () => ({
  message0: "%1",
  args0: [picture("control_stop", "Stop")],
  ...categoryOf("control"),
  previousStatement: null,
}));

defineBlock("control_wait", () => ({
  message0: "%1 %2",
  args0: [picture("control_wait", "Wait"), numberInput("DURATION")],
  ...categoryOf("control"),
  ...STATEMENT,
}));
