import { Size } from "../base/size";
import { createHtmlElement, windowBox } from "../base/utils";

const DAY = 24 * 60 * 60 * 1000;
const DAYS_IN_WEEK = 7;
/** Any month has room in so many weeks; always showing them all keeps the buttons in their places. */
const WEEKS = 6;

interface DatePickerOptions {
  /** The language of the month and day names; that of the browser when not given. */
  language?: string;
  todayLabel: string;
}

/** A calendar month. Dates are ISO texts; a time of day or a time zone never plays a part. */
export class DatePicker {
  readonly element = createHtmlElement("div", "tessaryDatePicker");
  onChange?: (date: string) => void;
  /** The first day of the shown month. Days are counted in UTC, which has no summer time. */
  private month: Date;

  private readonly selected: string | null;

  /** @param value Anything but an ISO date, with or without a time, leaves the calendar without a date. */
  constructor(
    value: string,
    private readonly options: DatePickerOptions,
  ) {
    this.selected = readIsoDate(value);
    this.month = firstOfMonth(new Date(this.selected ?? today()), 0);
    this.build();
  }

  render(parent: Element): void {
    parent.append(this.element);
  }

  /** On the page, which may show its whole body smaller or larger. */
  getSize(): Size {
    const { width, height } = windowBox(this.element);
    return new Size(width, height);
  }

  private build(): void {
    const title = this.format(this.month, { month: "long", year: "numeric" });
    const header = createHtmlElement(
      "div",
      "tessaryDateHeader",
      this.button("‹", () => this.turn(-1)),
      createHtmlElement("span", "", title),
      this.button("›", () => this.turn(1)),
    );

    const grid = createHtmlElement("div", "tessaryDateGrid");
    const first = this.firstShownDay();
    for (let day = 0; day < DAYS_IN_WEEK; day++) {
      const name = this.format(new Date(first + day * DAY), { weekday: "narrow" });
      grid.append(createHtmlElement("span", "", name));
    }
    for (let day = 0; day < DAYS_IN_WEEK * WEEKS; day++)
      grid.append(this.dayButton(new Date(first + day * DAY)));

    const todayButton = this.button(this.options.todayLabel, () => this.onChange?.(today()));
    todayButton.className = "tessaryDateToday";
    this.element.replaceChildren(header, grid, todayButton);
  }

  private turn(months: number): void {
    this.month = firstOfMonth(this.month, months);
    this.build();
  }

  private dayButton(date: Date): HTMLButtonElement {
    const iso = toIso(date);
    const button = this.button(String(date.getUTCDate()), () => this.onChange?.(iso));
    button.classList.toggle("tessaryDateOtherMonth", date.getUTCMonth() !== this.month.getUTCMonth());
    button.classList.toggle("tessaryDateSelected", iso === this.selected);
    if (iso === today()) button.setAttribute("aria-current", "date");
    return button;
  }

  private button(text: string, onClick: () => void): HTMLButtonElement {
    const button = createHtmlElement("button", "", text);
    button.addEventListener("click", onClick);
    return button;
  }

  private format(date: Date, parts: Intl.DateTimeFormatOptions): string {
    return new Intl.DateTimeFormat(this.options.language, { ...parts, timeZone: "UTC" }).format(date);
  }

  /** The start of the week in which the month begins. */
  private firstShownDay(): number {
    const firstWeekday = firstDayOfWeek(this.options.language ?? navigator.language);
    const daysBefore = (this.month.getUTCDay() - firstWeekday + DAYS_IN_WEEK) % DAYS_IN_WEEK;
    return this.month.getTime() - daysBefore * DAY;
  }
}

/** Today's date where the user is. */
export function today(): string {
  const now = new Date();
  return toIso(new Date(Date.UTC(now.getFullYear(), now.getMonth(), now.getDate())));
}

/** Browsers also take "1/2/2024" for a date, and the 31st of February for the 2nd of March. */
function readIsoDate(text: string): string | null {
  const [date] = text.split("T");
  const time = Date.parse(date);
  return !Number.isNaN(time) && toIso(new Date(time)) === date ? date : null;
}

function toIso(date: Date): string {
  return date.toISOString().slice(0, 10);
}

function firstOfMonth(date: Date, monthsLater: number): Date {
  return new Date(Date.UTC(date.getUTCFullYear(), date.getUTCMonth() + monthsLater, 1));
}

/** 1 for Monday to 7 for Sunday; Monday where the browser doesn't tell. */
function firstDayOfWeek(language: string): number {
  const locale = new Intl.Locale(language) as Intl.Locale & { getWeekInfo?(): { firstDay: number } };
  return locale.getWeekInfo?.().firstDay ?? 1;
}
