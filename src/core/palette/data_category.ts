import { LIST_VARIABLE_TYPE, SCALAR_VARIABLE_TYPE } from "../base/constants";
import { makers } from "../base/makers";
import { message } from "../base/msg";
import { createXmlElement, parseXml } from "../base/xml_text";
import { Blocks } from "../model/blocks";
import { VariableModel } from "../model/variable_model";
import * as Variables from "../model/variables";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";

/** A slot of a block: its name, the type of the small block in it, and the start value of that one. */
type Value = [name: string, shadowType: string, defaultValue: string];
type BlockRow = [type: string, ...values: Value[]];

/** One half of the palette: the variables, or the lists. */
interface Section {
  variableType: string;
  buttonText: string;
  callbackKey: string;
  /** The field that names the variable. */
  fieldName: string;
  /** The block that stands for the variable's value. */
  reporter: string;
  /** What can be done with the first variable, in groups with more room between them. */
  operations: BlockRow[][];
}

/** What the generated category of variables and lists holds now. Blocks that no library defines are left out. */
export function DataCategory(workspace: WorkspaceSvg): Element[] {
  return [variablesSection(), listsSection()].flatMap((section) => createSection(workspace, section));
}

function variablesSection(): Section {
  return {
    variableType: SCALAR_VARIABLE_TYPE,
    buttonText: message("NEW_VARIABLE"),
    callbackKey: "CREATE_VARIABLE",
    fieldName: "VARIABLE",
    reporter: "data_variable",
    operations: [
      [
        ["data_setvariableto", ["VALUE", "text", "0"]],
        ["data_changevariableby", ["VALUE", "math_number", "1"]],
        ["data_showvariable"],
        ["data_hidevariable"],
      ],
    ],
  };
}

function listsSection(): Section {
  const index: Value = ["INDEX", "math_integer", "1"];
  const item: Value = ["ITEM", "text", message("DEFAULT_LIST_ITEM")];
  return {
    variableType: LIST_VARIABLE_TYPE,
    buttonText: message("NEW_LIST"),
    callbackKey: "CREATE_LIST",
    fieldName: "LIST",
    reporter: "data_listcontents",
    operations: [
      [["data_addtolist", item]],
      [
        ["data_deleteoflist", index],
        ["data_deletealloflist"],
        ["data_insertatlist", index, item],
        ["data_replaceitemoflist", index, item],
      ],
      [
        ["data_itemoflist", index],
        ["data_itemnumoflist", item],
        ["data_lengthoflist"],
        ["data_listcontainsitem", item],
      ],
      [["data_showlist"], ["data_hidelist"]],
    ],
  };
}

function createSection(workspace: WorkspaceSvg, section: Section): Element[] {
  const variables = workspace.getVariablesOfType(section.variableType).sort(VariableModel.compareByName);
  const list = [createButton(workspace, section)];
  for (const variable of variables) {
    // By this id the palette finds the variable's checkbox.
    const id = variable.getId();
    list.push(...createBlocks([[section.reporter]], variable, section.fieldName, { id }));
  }
  if (!variables.length) return list;
  list[list.length - 1].setAttribute("gap", "24");
  const groups = section.operations
    .map((rows) => createBlocks(rows, variables[0], section.fieldName))
    .filter((group) => group.length);
  return [...list, ...groups.flatMap((group, index) => (index ? [createSeparator(), ...group] : group))];
}

function createButton(workspace: WorkspaceSvg, { variableType, buttonText, callbackKey }: Section): Element {
  workspace.registerButtonCallback(callbackKey, (button) =>
    Variables.createVariable(button.getTargetWorkspace(), null, variableType),
  );
  return createXmlElement("button", { text: buttonText, callbackKey });
}

function createSeparator(): Element {
  return createXmlElement("sep", { gap: "36" });
}

function createBlocks(
  rows: readonly BlockRow[],
  variable: VariableModel,
  fieldName: string,
  attributes: Record<string, string> = {},
): Element[] {
  return rows
    .filter(([type]) => type in Blocks)
    .map(([type, ...values]) =>
      createXmlElement(
        "block",
        { type, gap: "8", ...attributes },
        createVariableField(variable, fieldName),
        ...values.map(createValue),
      ),
    );
}

function createVariableField(variable: VariableModel, fieldName: string): Element | string {
  return parseXml(Variables.generateVariableFieldXml_(variable, fieldName))?.documentElement ?? "";
}

function createValue([name, shadowType, defaultValue]: Value): Element {
  const isNumber = name === "INDEX" || shadowType === "math_number";
  const field = createXmlElement("field", { name: isNumber ? "NUM" : "TEXT" }, defaultValue);
  return createXmlElement("value", { name }, createXmlElement("shadow", { type: shadowType }, field));
}

makers.dataCategory = DataCategory;
