// The blocks of custom procedures. A definition holds its signature, whose argument reporters people drag into the
// body; a call has a slot for each argument; the declaration stands in the host page's procedure editor.
import "../blocks_common/math";
import "../blocks_common/text";
import "../core/fields/field_label_serializable";
import "../core/fields/field_textinput_removable";
import "./vertical_extensions";
import { defineBlock, textFieldColours } from "../blocks_common/definitions";
import { message } from "../core/base/msg";
import type { FieldJson } from "../core/fields/field";
import { type BlockDefinition, Blocks } from "../core/model/blocks";
import * as Utils from "./procedure_utils";

defineBlock("procedures_definition", () => ({
  message0: message("PROCEDURES_DEFINITION"),
  args0: [{ type: "input_statement", name: "custom_block" }],
  extensions: ["colours_more", "shape_hat", "procedure_def_contextmenu"],
}));

/** A block without inputs until it reads its description. The lists are its own, not those of its definition. */
function defineDescribedBlock(type: string, extensions: string[], members: BlockDefinition): void {
  Blocks[type] = {
    getProcCode: Utils.getProcCode,
    updateDisplay_: Utils.updateDisplay_,
    disconnectOldBlocks_: Utils.disconnectOldBlocks_,
    removeAllInputs_: Utils.removeAllInputs_,
    createAllInputs_: Utils.createAllInputs_,
    deleteShadows_: Utils.deleteShadows_,
    ...members,
    init() {
      Object.assign(this, { procCode_: "", argumentIds_: [], warp_: false });
      if (type !== "procedures_call") Object.assign(this, { displayNames_: [], argumentDefaults_: [] });
      this.jsonInit({ extensions: ["colours_more", "shape_statement", ...extensions] });
    },
  };
}

defineDescribedBlock("procedures_call", ["procedure_call_contextmenu"], {
  mutationToDom: Utils.callerMutationToDom,
  domToMutation: Utils.callerDomToMutation,
  populateArgument_: Utils.populateArgumentOnCaller_,
  addProcedureLabel_: Utils.addLabelField_,
  attachShadow_: Utils.attachShadow_,
  buildShadowDom_: Utils.buildShadowDom_,
});

defineDescribedBlock("procedures_prototype", [], {
  mutationToDom: Utils.definitionMutationToDom,
  domToMutation: Utils.definitionDomToMutation,
  populateArgument_: Utils.populateArgumentOnPrototype_,
  addProcedureLabel_: Utils.addLabelField_,
  createArgumentReporter_: Utils.createArgumentReporter_,
  updateArgumentReporterNames_: Utils.updateArgumentReporterNames_,
});

defineDescribedBlock("procedures_declaration", [], {
  mutationToDom: Utils.definitionMutationToDom,
  domToMutation: Utils.definitionDomToMutation,
  populateArgument_: Utils.populateArgumentOnDeclaration_,
  removeAllInputs_: Utils.removeAllEditors_,
  addProcedureLabel_: Utils.addLabelEditor_,
  createArgumentEditor_: Utils.createArgumentEditor_,
  onChangeFn: Utils.updateDeclarationProcCode_,
  removeFieldCallback: Utils.removeFieldCallback,
  focusLastEditor_: Utils.focusLastEditor_,
  addLabelExternal: Utils.addLabelExternal,
  addBooleanExternal: Utils.addBooleanExternal,
  addStringNumberExternal: Utils.addStringNumberExternal,
  getWarp: Utils.getWarp,
  setWarp: Utils.setWarp,
});

// An argument's name: on the signature and in the body, and in the procedure editor.

const BOOLEAN = ["output_boolean"];
/** The second extension replaces the check of the first. */
const STRING_OR_NUMBER = ["output_number", "output_string"];

const reporterField: FieldJson = { type: "field_label_serializable", name: "VALUE", text: "" };
const editorField: FieldJson = { type: "field_input_removable", name: "TEXT", text: "foo" };

for (const [kind, output] of Object.entries({ boolean: BOOLEAN, string_number: STRING_OR_NUMBER })) {
  defineBlock(`argument_reporter_${kind}`, () => ({
    message0: " %1",
    args0: [reporterField],
    extensions: ["colours_more", ...output],
  }));

  const editor = () => ({
    message0: " %1",
    args0: [editorField],
    ...textFieldColours(),
    extensions: output,
  });
  defineBlock(`argument_editor_${kind}`, editor, { removeFieldCallback: Utils.removeArgumentCallback_ });
}
