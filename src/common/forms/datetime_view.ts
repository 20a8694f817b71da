import { View, type ViewOptions } from "@/base/view";
import { codes } from "@/codes";
import { findText, getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import {
  createDateObject,
  d2,
  getDateInput,
  getFormattedDateTimeByPattern,
  getFormattedDateTimeUTCByPattern,
} from "@/lib/util";
import { hasDatePicker, pickDate } from "@/platform/date_picker";
import { getPlatform } from "@/platform/shell";

const { dateOnly, timeOnly } = codes.dateTimePatternTypes;

interface Schedule {
  date?: Date | string;
  endDate?: Date | string;
}

type PickHandler = (tap: Event, picked: Date) => void;

/** How many years ahead a schedule may lie. */
const yearsAhead = 10;

/**
 * Returns a date with a time of day such as "07:30", or with the present time if there is none. On
 * this day no clock is changed, so that every time exists.
 */
function atTime(time: string): Date {
  const [hours = 0, minutes = 0] = (time || timeInput(new Date())).split(":").map(Number);
  return new Date(2001, 0, 1, hours, minutes);
}

const timeInput = (date: Date) => `${d2(date.getHours())}:${d2(date.getMinutes())}`;

/**
 * Returns the chosen days of a record such as `{ Monday: "1", Tuesday: "0" }`, with three letters
 * each.
 */
export function weekdaysText(weekdays?: Record<string, string | number>): string {
  if (!weekdays) return getText("tapToSelect");
  return Object.entries(weekdays)
    .filter(([day, isOn]) => day !== "IsCyclic" && Number.parseInt(String(isOn), 10))
    .map(([day]) => findText(day.toLowerCase())?.slice(0, 3))
    .join(", ");
}

/**
 * A screen with date or time inputs. On a phone, each input is hidden behind a field that shows the
 * value in the user's own format and opens the phone's picker. The screen still reads the hidden
 * input.
 */
export abstract class DatetimeView<
  Options extends ViewOptions = ViewOptions,
> extends View<Options> {
  /** Called once the fields are in place. */
  customInputMaskRender?(): void;

  isAndroid(): boolean {
    return getPlatform() === "android" && hasDatePicker();
  }

  isIOS(): boolean {
    return getPlatform() === "ios" && hasDatePicker();
  }

  /** Ids of the inputs whose field starts empty. */
  emptyDateIds(): string[] {
    return [];
  }

  override events(): Record<string, (event: Event) => void> {
    return {
      ...(this.isAndroid() || this.isIOS()
        ? {
            "click .type-date": (tap) => void this.showDatepicker(tap),
            "keydown .type-date, .type-time": openByKey,
          }
        : {}),
      ...(this.isAndroid() ? { "click .type-time": (tap) => void this.showTimepicker(tap) } : {}),
    };
  }

  override render(): this {
    super.render();
    const types = [
      ...(this.isAndroid() || this.isIOS() ? ["date"] : []),
      ...(this.isAndroid() ? ["time"] : []),
    ];
    for (const type of types) {
      for (const input of this.el.querySelectorAll<HTMLInputElement>(`input[type=${type}]`)) {
        this.#fill(input);
      }
    }
    if (types.length) this.customInputMaskRender?.();
    return this;
  }

  /** Whether a schedule's date can't be used. If so, tells the user why. */
  notValidYear({ date, endDate }: Schedule): boolean {
    const lastYear = new Date().getFullYear() + yearsAhead;
    const years = [date ?? Number.NaN, ...(endDate ? [endDate] : [])].map((value) =>
      createDateObject(value).getFullYear(),
    );
    if (years.some(Number.isNaN)) {
      showMessage(texts.rules.popups.invalidDate);
      return true;
    }
    if (years.every((year) => year <= lastYear)) return false;
    const { title, button } = texts.rules.popups.yearExceedsLimit;
    const message = getText(["rules", "popups", "yearExceedsLimit", "message"], {
      yearLimit: lastYear,
    });
    showMessage({ title, message, button });
    return true;
  }

  /**
   * Opens the date picker. `onPick` gets every date that is picked, even an invalid one, and may
   * pass it to `setDate`.
   */
  async showDatepicker(tap: Event, onPick?: PickHandler): Promise<void> {
    const picked = await this.#pick(tap, "date", ({ value }) => createDateObject(value));
    if (!picked) return;
    if (onPick) onPick(tap, picked);
    else this.setDate(tap, picked);
  }

  setDate(tap: Event, date: Date): void {
    this.#write(tap, date, dateOnly, getDateInput);
  }

  async showTimepicker(tap: Event): Promise<void> {
    const picked = await this.#pick(tap, "time", ({ value }) => atTime(value));
    if (picked) this.#write(tap, picked, timeOnly, timeInput);
  }

  async #pick(
    tap: Event,
    mode: "date" | "time",
    startOf: (input: HTMLInputElement) => Date,
  ): Promise<Date | undefined> {
    const input = inputOf(tap);
    if (!input || input.disabled) return undefined;
    tap.preventDefault();
    try {
      return await pickDate({
        mode,
        date: startOf(input),
        doneText: getText("popupOk"),
        cancelText: getText("popupCancel"),
      });
    } catch (error) {
      console.log(`The date picker failed: ${error}`);
      return undefined;
    }
  }

  #write(
    tap: Event,
    date: Date,
    pattern: typeof dateOnly | typeof timeOnly,
    format: (date: Date) => string,
  ): void {
    const input = inputOf(tap);
    if (!input || Number.isNaN(date.getTime())) return;
    (tap.target as HTMLInputElement).value = getFormattedDateTimeByPattern(date, pattern);
    input.value = format(date);
    // The browser triggers these events only if the user changes the input.
    for (const type of ["input", "change"]) input.dispatchEvent(new Event(type, { bubbles: true }));
  }

  /** Shows an input's value in its field, which is created if it doesn't exist yet. */
  #fill(input: HTMLInputElement): void {
    const isNew = !input.hidden;
    const field = isNew ? addField(input) : (input.previousElementSibling as HTMLInputElement);
    field.disabled = input.disabled;
    if (isNew ? this.emptyDateIds().includes(input.id) : !field.value) return;
    field.value =
      input.type === "date"
        ? getFormattedDateTimeUTCByPattern(input.value || undefined, dateOnly)
        : getFormattedDateTimeByPattern(atTime(input.value), timeOnly);
  }
}

/** Hides an input, and puts a field for the user in its place. */
function addField(input: HTMLInputElement): HTMLInputElement {
  const field = document.createElement("input");
  // Classes that begin with "js-" stay with the hidden input, since the screen finds it by them.
  field.className = `${input.className.replace(/\s*js-.*/, "")} type-${input.type}`.trim();
  field.readOnly = true;
  // The browser knows an input's labels only once the input is on the page.
  const label = (input.getRootNode() as ParentNode).querySelector(`label[for="${input.id}"]`);
  field.setAttribute("aria-label", label?.textContent?.trim() ?? "");
  input.hidden = true;
  input.before(field);
  return field;
}

/** Opens the picker by a key that would otherwise submit the form or scroll the page. */
function openByKey(event: Event): void {
  if (!["Enter", " "].includes((event as KeyboardEvent).key)) return;
  event.preventDefault();
  (event.target as HTMLElement).click();
}

/** Returns the hidden input behind a tapped field. */
function inputOf({ target }: Event): HTMLInputElement | undefined {
  const next = (target as Element | null)?.nextElementSibling;
  return next instanceof HTMLInputElement ? next : undefined;
}
