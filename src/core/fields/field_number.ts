import { bindEvent_ } from "../base/bind_events";
import * as Touch from "../base/touch";
import { preventDefault } from "../base/utils";
import * as DropDownDiv from "../widgets/drop_down_div";
import * as WidgetDiv from "../widgets/widget_div";
import { Field, type FieldJson, type FieldValidator } from "./field";
import { FieldTextInput } from "./field_textinput";
import * as Keypad from "./number_keypad";
import {
  initialNumberText,
  type NumberConstraints,
  type NumberJson,
  numberConstraints,
  numberRestrictor,
  readAsProgram,
} from "./number_text";
import { takeDropDown } from "./pickers";

/** A number. Opened by touch, it shows a keypad in place of the on-screen keyboard. */
export class FieldNumber extends FieldTextInput implements NumberConstraints {
  decimalAllowed_ = true;
  negativeAllowed_ = true;
  exponentialAllowed_ = true;

  constructor(
    value?: string | number | null,
    min?: number,
    max?: number,
    precision?: number,
    validator?: FieldValidator | null,
  ) {
    super(initialNumberText(value), validator);
    this.setRestrictor(this.getNumRestrictor(min, max, precision));
    this.addArgType("number");
  }

  static override fromJson(json: FieldJson): FieldNumber {
    const { value, min, max, precision } = json as NumberJson;
    return new FieldNumber(value, min, max, precision);
  }

  /** The limits only decide which characters can be typed: no number is changed to fit them. */
  getNumRestrictor(min?: number, max?: number, precision?: number): RegExp {
    this.setConstraints_(min, max, precision);
    return numberRestrictor(this);
  }

  setConstraints_(min?: number, _max?: number, precision?: number): void {
    Object.assign(this, numberConstraints(min, precision));
  }

  override readTyped_(text: string): string {
    return readAsProgram(text);
  }

  override showEditor_(): void {
    // First: an open keypad takes its editor along.
    DropDownDiv.hideWithoutAnimation();
    const isTouched = this.useTouchInteraction_;
    super.showEditor_(false, isTouched);
    if (isTouched) this.showNumPad_();
  }

  showNumPad_(): void {
    const block = this.sourceBlock_;
    if (!block) return;
    const content = takeDropDown();
    content.setAttribute("role", "menu");
    content.setAttribute("aria-haspopup", "true");
    const place = Keypad.placeAround(this, block);
    const layout = Keypad.layoutFor(this, place);
    const colours = Keypad.keypadColours(block);
    this.addButtons_(content, layout.keys, colours);
    DropDownDiv.setColour(colours.key, block.getColourTertiary());
    content.style.width = `${layout.width}px`;
    this.position_(place, layout.height);
  }

  /** Below the number, or above its block where the room below doesn't suffice. */
  position_({ bounds, x, top, bottom, blockTop, roomAboveBlock }: Keypad.KeypadPlace, height: number): void {
    // It covers the picture of the block only where its keys would else have no room.
    const secondaryY = height <= roomAboveBlock ? blockTop : top;
    DropDownDiv.setBoundsElement(bounds);
    DropDownDiv.show(this, x, bottom, x, secondaryY, () => this.onHide_());
  }

  addButtons_(content: HTMLElement, keys: string[], colours: Keypad.KeyColours): void {
    for (const key of keys) {
      const button = Keypad.createKey(key, this, colours);
      const press =
        key === Keypad.ERASE_KEY ? FieldNumber.numPadEraseButtonTouch : FieldNumber.numPadButtonTouch;
      bindEvent_(button, "mousedown", null, press);
      content.append(button);
    }
  }

  static numPadButtonTouch(event: Event): void {
    const sign = (event.currentTarget as HTMLElement).textContent ?? "";
    pressKey(event, (input) => typeSign(input, sign));
  }

  /** Removes the selected text, or else the character before the caret. */
  static numPadEraseButtonTouch(event: Event): void {
    pressKey(event, ({ value, selectionStart, selectionEnd }) => {
      const end = selectionEnd ?? value.length;
      let start = selectionStart ?? end;
      if (start === end) start = Math.max(0, start - 1);
      FieldNumber.updateDisplay_(value.slice(0, start) + value.slice(end), start);
    });
  }

  /** Changes only the editor: the field takes the number when the editor closes. */
  static updateDisplay_(newValue: string, newSelection: number): void {
    const editor = FieldTextInput.editor_;
    if (!editor) return;
    const { input } = editor;
    input.value = newValue;
    editor.resizeEditor_();
    input.setSelectionRange(newSelection, newSelection);
    input.scrollLeft = input.scrollWidth;
    editor.validate_();
  }

  onHide_(): void {
    const content = DropDownDiv.getContentDiv();
    content.removeAttribute("role");
    content.removeAttribute("aria-haspopup");
    // Without its keys, as after a turn of the tablet, nobody could type into it.
    if (FieldTextInput.htmlInput_?.readOnly) WidgetDiv.hideIfOwner(this, true);
  }
}

/** Puts a sign in place of the selected text. */
function typeSign({ value, selectionStart, selectionEnd }: HTMLInputElement, sign: string): void {
  const start = selectionStart ?? value.length;
  const end = selectionEnd ?? value.length;
  FieldNumber.updateDisplay_(value.slice(0, start) + sign + value.slice(end), start + sign.length);
}

function pressKey(event: Event, change: (input: HTMLInputElement) => void): void {
  const input = FieldTextInput.htmlInput_;
  if (input) change(input);
  // The press began no gesture, and the input keeps the focus.
  Touch.clearTouchIdentifier();
  preventDefault(event);
  const key = event.currentTarget as HTMLElement;
  key.animate([{ filter: "brightness(0.75)" }, { filter: "none" }], 200);
}

Field.register("field_number", FieldNumber);
