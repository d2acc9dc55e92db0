import { categoryStyle, defineBlock, numberInput, picture, STATEMENT } from "../blocks_common/definitions";

const body = { type: "input_statement", name: "SUBSTACK" };

defineBlock("control_repeat", () => ({
  message0: "%1 %2 %3",
  args0: [body, picture("icons/control_repeat.svg", "*", { mirrored: true }), numberInput("TIMES")],
  ...categoryStyle("control"),
  ...STATEMENT,
}));

defineBlock("control_forever", () => ({
  message0: "%1 %2",
  args0: [body, picture("icons/control_forever.svg", "*", { mirrored: true })],
  ...categoryStyle("control"),
  previousStatement: null,
}));

defineBlock("control_stop", () => ({
  message0: "%1",
  args0: [picture("icons/control_stop.svg", "Stop")],
  ...categoryStyle("control"),
  previousStatement: null,
}));

defineBlock("control_wait", () => ({
  message0: "%1 %2",
  args0: [picture("icons/control_wait.svg", "Wait"), numberInput("DURATION")],
  ...categoryStyle("control"),
  ...STATEMENT,
}));
