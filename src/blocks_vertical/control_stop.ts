import { categoryStyle } from "../blocks_common/definitions";
import { message } from "../core/base/msg";
import { createXmlElement } from "../core/base/xml_text";
import type { Field } from "../core/fields/field";
import { FieldDropdown } from "../core/fields/field_dropdown";
import type { Option } from "../core/fields/option_menu";
import type { Block } from "../core/model/block";
import { Blocks } from "../core/model/blocks";
import * as Events from "../core/model/events";

/** After stopping the other scripts, and only then, this one goes on. */
const OTHER_SCRIPTS = "other scripts in sprite";

Blocks.control_stop = {
  init() {
    this.jsonInit({ ...categoryStyle("control"), previousStatement: null, inputsInline: true });
    this.appendDummyInput()
      .appendField(message("CONTROL_STOP"))
      .appendField(new FieldDropdown(stopOptions, chooseStopOption), "STOP_OPTION");
  },

  mutationToDom() {
    return createXmlElement("mutation", { hasnext: this.nextConnection !== null });
  },

  domToMutation(mutation) {
    setGoesOn(this, mutation.getAttribute("hasnext") === "true");
  },
};

/** Nothing is offered that would tear the following blocks off. */
function stopOptions(field: Field): Option[] {
  const others: Option = [message("CONTROL_STOP_OTHER"), OTHER_SCRIPTS];
  if (field.sourceBlock_?.getNextBlock()) return [others];
  return [[message("CONTROL_STOP_ALL"), "all"], [message("CONTROL_STOP_THIS"), "this script"], others];
}

/** Sets the value itself, so that one undo takes back the value and the connection. */
function chooseStopOption(this: Field, option: string): null {
  const block = this.sourceBlock_;
  if (block) {
    Events.inGroup(() => {
      Events.recordMutation(block, () => setGoesOn(block, option === OTHER_SCRIPTS));
      this.setValue(option);
    });
  }
  return null;
}

/** A connection that holds a block stays, also when an undo brings back another option. */
function setGoesOn(block: Block, goesOn: boolean): void {
  if (goesOn || !block.getNextBlock()) block.setNextStatement(goesOn);
}
