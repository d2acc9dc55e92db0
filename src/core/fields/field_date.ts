import { Msg, message } from "../base/msg";
import * as Events from "../model/events";
import { DatePicker, today } from "../widgets/date_picker";
import * as WidgetDiv from "../widgets/widget_div";
import { Field, type FieldJson, type FieldValidator, type FieldValue } from "./field";
import { openWidgetPicker } from "./pickers";

/** A date such as "2024-05-31", chosen from a calendar. */
export class FieldDate extends Field {
  override CURSOR = "text";
  /** What was set last, also when it is no date. */
  date_ = "";

  constructor(date?: string | null, validator?: FieldValidator | null) {
    super(null, validator);
    this.setValue(date || today());
    this.addArgType("date");
  }

  static override fromJson(json: FieldJson): FieldDate {
    return new FieldDate(json.date as string | undefined);
  }

  override getValue(): string {
    return this.date_;
  }

  /** Keeps a date that the validators reject, and records no change. */
  override setValue(date: FieldValue): void {
    if (date == null) return;
    const validated = this.sourceBlock_ ? this.callValidator(String(date)) : null;
    this.date_ = validated ?? String(date);
    this.setText(this.date_);
  }

  override showEditor_(): void {
    openWidgetPicker(this, () => this.createWidget_(), FieldDate.widgetDispose_);
  }

  createWidget_(): DatePicker {
    const language = FieldDate.loadLanguage_();
    const picker = new DatePicker(this.date_, { language, todayLabel: message("TODAY") });
    picker.render(WidgetDiv.DIV);
    return picker;
  }

  /** What the widget container runs when it closes the calendar. */
  static widgetDispose_(): void {
    Events.setGroup(false);
  }

  /** The language of the messages, which leave a record without texts under its code; undefined without one. */
  static loadLanguage_(): string | undefined {
    const codes = Object.keys(Msg).filter((key) => typeof Msg[key] === "object");
    return Intl.DateTimeFormat.supportedLocalesOf(codes.map((code) => code.replace("_", "-"))).pop();
  }
}

Field.register("field_date", FieldDate);
