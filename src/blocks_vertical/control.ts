import "../core/fields/field_variable";
import "./control_stop";
import { picture } from "../blocks_common/definitions";
import type { ArgumentJson } from "../core/model/block_json";
import {
  cap,
  condition,
  defineBlocks,
  defineMenus,
  dropdown,
  hat,
  numberReporter,
  stack,
  translated,
} from "./definitions";

function mouth(name: string): ArgumentJson {
  return { type: "input_statement", name };
}

const body = { message1: "%1", args1: [mouth("SUBSTACK")] };

/** Its arrow leads back to the first block in the mouth. */
const loopBody = {
  ...body,
  message2: "%1",
  args2: [picture("repeat.svg", "*", { size: 24, mirrored: true })],
  lastDummyAlign2: "RIGHT",
};

defineBlocks("control", {
  control_forever: { ...cap("CONTROL_FOREVER"), ...loopBody },
  control_repeat: { ...stack("CONTROL_REPEAT", "TIMES"), ...loopBody },
  control_if: { ...stack("CONTROL_IF", condition("CONDITION")), ...body },
  control_if_else: {
    ...stack("CONTROL_IF", condition("CONDITION")),
    ...body,
    message2: translated("CONTROL_ELSE"),
    message3: "%1",
    args3: [mouth("SUBSTACK2")],
  },
  control_wait: stack("CONTROL_WAIT", "DURATION"),
  control_wait_until: stack("CONTROL_WAITUNTIL", condition("CONDITION")),
  control_repeat_until: { ...stack("CONTROL_REPEATUNTIL", condition("CONDITION")), ...loopBody },
  control_start_as_clone: hat("CONTROL_STARTASCLONE"),
  control_create_clone_of: stack("CONTROL_CREATECLONEOF", "CLONE_OPTION"),
  control_delete_this_clone: cap("CONTROL_DELETETHISCLONE"),

  // For older projects: no palette offers them.
  control_while: { ...stack("CONTROL_WHILE", condition("CONDITION")), ...loopBody },
  control_for_each: {
    ...stack("CONTROL_FOREACH", { type: "field_variable", name: "VARIABLE" }, "VALUE"),
    ...body,
  },
  control_get_counter: numberReporter("CONTROL_COUNTER"),
  control_incr_counter: stack("CONTROL_INCRCOUNTER"),
  control_clear_counter: stack("CONTROL_CLEARCOUNTER"),
  control_all_at_once: { ...stack("CONTROL_ALLATONCE"), ...body },
});

defineMenus("control", "primary", {
  control_create_clone_of_menu: dropdown("CLONE_OPTION", { CONTROL_CREATECLONEOF_MYSELF: "_myself_" }),
});
