import "../blocks_common/math";
import { Tessary } from "../core/base/tessary";
import "./control";
import "./event";
// An editor without a toolbox of its own shows these blocks at once.
import "./karvo";

/** A block with a shadow in its input: a number, or a menu whose field is named like the input. */
function withShadow(type: string, input: string, shadow: string, value: string): string {
  const field = input === "CHOICE" ? input : "NUM";
  return `
    <block type="${type}">
      <value name="${input}">
        <shadow type="${shadow}"><field name="${field}">${value}</field></shadow>
      </value>
    </block>`;
}

const events = `
    <block type="event_whenflagclicked"></block>
    ${withShadow("event_whenbroadcastreceived", "CHOICE", "dropdown_whenbroadcast", "blue")}
    ${withShadow("event_broadcast", "CHOICE", "dropdown_broadcast", "blue")}`;

const control = `
    <block type="control_forever"></block>
    ${withShadow("control_repeat", "TIMES", "math_whole_number", "4")}
    <block type="control_stop"></block>
    ${withShadow("control_wait", "DURATION", "math_positive_number", "1")}`;

const karvo = `
    ${withShadow("karvo_setcolor", "CHOICE", "dropdown_karvo_setcolor", "mystery")}
    ${withShadow("karvo_motorclockwise", "DURATION", "math_positive_number", "1")}
    ${withShadow("karvo_motorcounterclockwise", "DURATION", "math_positive_number", "1")}
    ${withShadow("karvo_motorspeed", "CHOICE", "dropdown_karvo_motorspeed", "fast")}
    ${withShadow("karvo_whentilt", "CHOICE", "dropdown_karvo_whentilt", "forward")}
    <block type="karvo_whendistanceclose"></block>`;

/** What an editor shows that is given no toolbox. */
export const defaultToolbox = `
<xml id="toolbox-categories" style="display: none">
  <category name="Events">${events}</category>
  <category name="Control">${control}</category>
  <category name="Karvo">${karvo}</category>
</xml>`;

/** Events and control without categories, for a host page to choose. */
export const defaultToolboxSimple = `
<xml id="toolbox-simple" style="display: none">${events}${control}</xml>`;

Tessary.defaultToolbox = defaultToolbox;
