import { bindEvent_ } from "../base/bind_events";
import { mediaFile } from "../base/tessary";
import { replaceMessageReferences } from "../base/utils";
import * as WidgetDiv from "../widgets/widget_div";
import { Field, type FieldJson } from "./field";
import { FieldTextInput } from "./field_textinput";

/** A block that lets one of its fields be removed. */
interface RemovingBlock {
  removeFieldCallback?(field: Field): void;
}

/** A text whose editor also offers to remove the whole field. */
export class FieldTextInputRemovable extends FieldTextInput {
  static override fromJson(json: FieldJson): FieldTextInputRemovable {
    const text = replaceMessageReferences(String(json.text ?? ""));
    return new FieldTextInputRemovable(text).withSpellcheck_(json);
  }

  override showEditor_(): void {
    super.showEditor_();
    // Lets the icon float outside the editor.
    WidgetDiv.DIV.classList.add("removableTextInput");
    const icon = document.createElement("img");
    icon.className = "tessaryTextRemoveIcon";
    icon.src = mediaFile("icons/remove.svg");
    icon.alt = "";
    bindEvent_(icon, "mousedown", this, this.removeCallback_);
    WidgetDiv.DIV.append(icon);
  }

  removeCallback_(): void {
    const block = this.sourceBlock_ as RemovingBlock | null;
    if (block?.removeFieldCallback) block.removeFieldCallback(this);
    else console.warn("Expected a source block with removeFieldCallback");
  }
}

Field.register("field_input_removable", FieldTextInputRemovable);
