import type { DatePickerPlugin } from "@capacitor-community/date-picker";
import { getLocaleTimePattern } from "./globalization";
import { getPlatform, hasPlugin, nativePlugin } from "./shell";

interface DatePickerRequest {
  /** Use "time" on Android only: iPhones may not be able to read the format of the time. */
  mode: "date" | "time";
  /** Where the picker starts. */
  date: Date;
  doneText: string;
  cancelText: string;
}

/**
 * Whether the phone's own picker can be used. On a phone with another calendar, such as Thailand's
 * Buddhist one, the picker would read our dates in that calendar.
 */
export function hasDatePicker(): boolean {
  const { calendar } = new Intl.DateTimeFormat().resolvedOptions();
  return hasPlugin("DatePicker") && calendar === "gregory";
}

/** Lets the user pick a date or time. Resolves to `undefined` if they cancel. */
export async function pickDate({ date, ...request }: DatePickerRequest): Promise<Date | undefined> {
  const isDay = request.mode === "date";
  const start = localText(isDay && getPlatform() === "ios" ? firstReadableDay(date) : date);
  const { value } = await nativePlugin<DatePickerPlugin>("DatePicker").present({
    ...request,
    date: isDay ? start.slice(0, 10) : start,
    format: isDay ? "yyyy-MM-dd" : "yyyy-MM-dd'T'HH:mm:ss",
    // An iPhone may be set to another calendar than the one of its language, and the page can't find
    // out. "r" is our year in all of them; Android doesn't know it.
    ios: isDay ? { format: "r-MM-dd" } : undefined,
    // Without the time zone, Android reads the text as UTC, and the picker starts hours away from
    // it.
    timezone: new Intl.DateTimeFormat().resolvedOptions().timeZone,
    // Without a theme, Android's picker is always white, and an iPhone's keeps the theme that the
    // phone had when the app started.
    theme: matchMedia("(prefers-color-scheme: dark)").matches ? "dark" : "light",
    is24h: !getLocaleTimePattern().endsWith("a"),
  });
  return value ? readLocalText(value) : undefined;
}

/**
 * Returns the date's day, or the next one if the clocks skip its midnight. iPhones read a day as
 * its midnight, and the app crashes if there is none.
 */
function firstReadableDay(date: Date): Date {
  const [year, month, day] = [date.getFullYear(), date.getMonth(), date.getDate()];
  const midnight = new Date(year, month, day);
  return midnight.getHours() === 0 ? midnight : new Date(year, month, day + 1);
}

function localText(date: Date): string {
  const shifted = new Date(date.getTime() - date.getTimezoneOffset() * 60_000);
  return shifted.toISOString().slice(0, 19);
}

/** Reads the picker's answer. Some phones, such as Arabic ones, write it in digits of their own. */
function readLocalText(text: string): Date {
  const zero = (0).toLocaleString().charCodeAt(0);
  const plain = text.replace(/[^-T:\d]/g, (digit) => String(digit.charCodeAt(0) - zero));
  // A day without a time would be read as UTC, which is still the day before in America.
  return new Date(plain.includes("T") ? plain : `${plain}T00:00`);
}
