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

  /** Style rules of the calendar; the editor's style sheet takes them in. */
  static readonly CSS: readonly string[] = [
    ".tessaryWidgetDiv .tessaryDatePicker { background: #fff; border-radius: 8px; box-shadow: 0 2px 12px rgba(0, 0, 0, .25); color: #575E75; font-size: 16px; box-sizing: border-box; max-height: 100vh; overflow-y: auto; touch-action: pan-y; padding: 8px; width: 324px; }",
    ".tessaryWidgetDiv .tessaryDatePicker button { background: none; border: 0; border-radius: 18px; color: inherit; cursor: pointer; font: inherit; height: 36px; min-width: 44px; padding: 0; }",
    ".tessaryWidgetDiv .tessaryDatePicker button:hover { background: rgba(0, 0, 0, .08); }",
    ".tessaryWidgetDiv .tessaryDateHeader { align-items: center; display: flex; font-weight: bold; justify-content: space-between; }",
    ".tessaryWidgetDiv .tessaryDateHeader button { font-size: 28px; }",
    ".tessaryWidgetDiv .tessaryDateGrid { display: grid; grid-template-columns: repeat(7, 44px); text-align: center; }",
    ".tessaryWidgetDiv .tessaryDateGrid span { font-size: 13px; opacity: .85; }",
    ".tessaryWidgetDiv .tessaryDatePicker .tessaryDateOtherMonth { opacity: .4; }",
    ".tessaryWidgetDiv .tessaryDatePicker [aria-current] { font-weight: bold; text-decoration: underline; }",
    ".tessaryWidgetDiv .tessaryDatePicker .tessaryDateSelected { background: #4C97FF; color: #fff; }",
    ".tessaryWidgetDiv .tessaryDatePicker .tessaryDateToday { width: 100%; }",
  ];
}

Field.register("field_date", FieldDate);
