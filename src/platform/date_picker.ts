import type { DatePickerPlugin } from "@capacitor-community/date-picker";
import { hasPlugin, nativePlugin } from "./shell";

interface DatePickerRequest {
  mode: "date" | "time";
  /** Where the picker starts. */
  date: Date;
  is24h?: boolean;
  doneText?: string;
  cancelText?: string;
}

export function hasDatePicker(): boolean {
  return hasPlugin("DatePicker");
}

function localText(date: Date): string {
  const shifted = new Date(date.getTime() - date.getTimezoneOffset() * 60_000);
  return shifted.toISOString().slice(0, 19);
}

/** Lets the user pick a date or time; nothing when they cancel. */
export async function pickDate(request: DatePickerRequest): Promise<Date | undefined> {
  const { value } = await nativePlugin<DatePickerPlugin>("DatePicker").present({
    ...request,
    date: localText(request.date),
    // Android would take the text for UTC, and begin hours away from it.
    timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
    format: "yyyy-MM-dd'T'HH:mm:ss",
  });
  return value ? new Date(value) : undefined;
}
