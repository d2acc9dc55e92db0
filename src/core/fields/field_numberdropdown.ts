import { Field, type FieldJson, type FieldValidator } from "./field";
import { FieldTextDropdown } from "./field_textdropdown";
import {
  type NumberConstraints,
  type NumberJson,
  numberConstraints,
  numberRestrictor,
  readAsProgram,
} from "./number_text";
import type { MenuGenerator, Option } from "./option_menu";

/** A number that can be typed, or picked from a menu, which may also offer words such as "last". */
export class FieldNumberDropdown extends FieldTextDropdown implements NumberConstraints {
  decimalAllowed_ = true;
  negativeAllowed_ = true;
  exponentialAllowed_ = true;

  constructor(
    value: string | number,
    menuGenerator: MenuGenerator,
    min?: number,
    _max?: number,
    precision?: number,
    validator?: FieldValidator | null,
  ) {
    super(String(value), menuGenerator, validator);
    Object.assign(this, numberConstraints(min, precision));
    this.setRestrictor(numberRestrictor(this));
    this.addArgType("numberdropdown");
  }

  static override fromJson(json: FieldJson): FieldNumberDropdown {
    const { value = "", min, max, precision } = json as NumberJson;
    return new FieldNumberDropdown(value, json.options as Option[], min, max, precision);
  }

  override readTyped_(text: string): string {
    return readAsProgram(text);
  }
}

Field.register("field_numberdropdown", FieldNumberDropdown);
