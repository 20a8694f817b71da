import type { DatePickerPlugin } from "@capacitor-community/date-picker";
import { getLocaleTimePattern } from "./globalization";
import { getPlatform, hasPlugin, nativePlugin } from "./shell";

interface DatePickerRequest {
  /** Times are picked on Android only: iPhones may not be able to read the format of theirs. */
  mode: "date" | "time";
  /** Where the picker starts. */
  date: Date;
  doneText: string;
  cancelText: string;
}

/** It would take our days for those of the phone's own calendar, such as the Buddhist one of Thailand. */
export function hasDatePicker(): boolean {
  const { calendar } = new Intl.DateTimeFormat().resolvedOptions();
  return hasPlugin("DatePicker") && calendar === "gregory";
}

/** Lets the user pick a date or time; nothing when they cancel. */
export async function pickDate({ date, ...request }: DatePickerRequest): Promise<Date | undefined> {
  const isDay = request.mode === "date";
  const start = localText(isDay && getPlatform() === "ios" ? firstReadableDay(date) : date);
  const { value } = await nativePlugin<DatePickerPlugin>("DatePicker").present({
    ...request,
    date: isDay ? start.slice(0, 10) : start,
    format: isDay ? "yyyy-MM-dd" : "yyyy-MM-dd'T'HH:mm:ss",
    // Android would take the text for UTC, and begin hours away from it.
    timezone: new Intl.DateTimeFormat().resolvedOptions().timeZone,
    // Android's is white otherwise, and that of iPhones as the phone was when the app began.
    theme: matchMedia("(prefers-color-scheme: dark)").matches ? "dark" : "light",
    is24h: !getLocaleTimePattern().endsWith("a"),
  });
  return value ? readLocalText(value) : undefined;
}

/** iPhones take a day for its midnight, and end the app over one whose clocks skip it. */
function firstReadableDay(date: Date): Date {
  const [year, month, day] = [date.getFullYear(), date.getMonth(), date.getDate()];
  const midnight = new Date(year, month, day);
  return midnight.getHours() === 0 ? midnight : new Date(year, month, day + 1);
}

function localText(date: Date): string {
  const shifted = new Date(date.getTime() - date.getTimezoneOffset() * 60_000);
  return shifted.toISOString().slice(0, 19);
}

/** Some phones, such as Arabic ones, answer in digits of their own. */
function readLocalText(text: string): Date {
  const zero = (0).toLocaleString().charCodeAt(0);
  const plain = text.replace(/[^-T:\d]/g, (digit) => String(digit.charCodeAt(0) - zero));
  // A day alone would be read as UTC, and so be the one before in America.
  return new Date(plain.includes("T") ? plain : `${plain}T00:00`);
}
