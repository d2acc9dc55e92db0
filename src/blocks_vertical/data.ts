import "../core/fields/field_numberdropdown";
import "../core/fields/field_variable";
import "../core/fields/field_variable_getter";
import "./data_menus";
import { defineBlock, textFieldColours } from "../blocks_common/definitions";
import {
  Categories,
  LIST_VARIABLE_TYPE,
  OUTPUT_SHAPE_ROUND,
  SCALAR_VARIABLE_TYPE,
} from "../core/base/constants";
import type { ArgumentJson, BlockJson } from "../core/model/block_json";
import {
  booleanReporter,
  defineBlocks,
  described,
  type Gap,
  line,
  numberReporter,
  stack,
  translated,
  watchable,
} from "./definitions";

const variable = { type: "field_variable", name: "VARIABLE" };
const list = { type: "field_variable", name: "LIST", variableTypes: [LIST_VARIABLE_TYPE] };

/** A block that is nothing but the name of its variable. Its context menu offers the others. */
function variableReporter(name: string, variableType: string, menu: string): BlockJson {
  const field = { type: "field_variable_getter", text: "", name, variableType };
  // A short name stands in the middle of the smallest block.
  return watchable({ ...line("%1", field), lastDummyAlign0: "CENTRE", extensions: [menu, "output_string"] });
}

/** Reports an item, which may be of any type. */
function itemReporter(key: string, ...gaps: Gap[]): BlockJson {
  return { ...line(translated(key), ...gaps), output: null, outputShape: OUTPUT_SHAPE_ROUND };
}

defineBlocks("data", {
  data_variable: variableReporter("VARIABLE", SCALAR_VARIABLE_TYPE, "contextMenu_getVariableBlock"),
  data_setvariableto: stack("DATA_SETVARIABLETO", variable, "VALUE"),
  data_changevariableby: stack("DATA_CHANGEVARIABLEBY", variable, "VALUE"),
  data_showvariable: stack("DATA_SHOWVARIABLE", variable),
  data_hidevariable: stack("DATA_HIDEVARIABLE", variable),
});

defineBlocks("data_lists", {
  data_listcontents: variableReporter("LIST", LIST_VARIABLE_TYPE, "contextMenu_getListBlock"),
  data_addtolist: stack("DATA_ADDTOLIST", "ITEM", list),
  data_deleteoflist: stack("DATA_DELETEOFLIST", "INDEX", list),
  data_deletealloflist: stack("DATA_DELETEALLOFLIST", list),
  data_insertatlist: stack("DATA_INSERTATLIST", "ITEM", "INDEX", list),
  data_replaceitemoflist: stack("DATA_REPLACEITEMOFLIST", "INDEX", list, "ITEM"),
  data_itemoflist: itemReporter("DATA_ITEMOFLIST", "INDEX", list),
  data_itemnumoflist: itemReporter("DATA_ITEMNUMOFLIST", "ITEM", list),
  data_lengthoflist: numberReporter("DATA_LENGTHOFLIST", list),
  data_listcontainsitem: booleanReporter("DATA_LISTCONTAINSITEM", list, "ITEM"),
  data_showlist: stack("DATA_SHOWLIST", list),
  data_hidelist: stack("DATA_HIDELIST", list),
});

/** A position in a list: a number to type, or a word from its menu. */
function defineIndex(type: string, lastKey: string, lastValue: string): void {
  const options = [
    ["1", "1"],
    [translated("DATA_INDEX_LAST"), "last"],
    [translated(lastKey), lastValue],
  ];
  const field: ArgumentJson = {
    type: "field_numberdropdown",
    name: "INDEX",
    value: "1",
    min: 1,
    precision: 1,
    options,
  };
  defineBlock(type, () => ({
    ...described("output_string", "%1", field),
    ...textFieldColours(),
    category: Categories.data,
  }));
}

defineIndex("data_listindexall", "DATA_INDEX_ALL", "all");
defineIndex("data_listindexrandom", "DATA_INDEX_RANDOM", "random");
