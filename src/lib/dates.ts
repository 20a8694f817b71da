export type DateInput = Date | number | string | null;

export const DAY = 86_400_000;

/** Returns the last two digits of a number, padded with zeros. */
export function d2(number: number): string {
  return `00${number}`.slice(-2);
}

/**
 * Makes a date from a date, milliseconds or a text; without a value, the present time. The server's
 * texts are in the hub's own time, whether they end in "Z", in a zone such as "-05:00" or in none.
 */
export function createDateObject(value?: DateInput): Date {
  if (value === undefined || value === null || value === "") return new Date();
  if (typeof value !== "string") return new Date(value);
  const written = value.replace(/(:[\d.]+(?: [AP]M)?) ?[+-][\d:]+$/, "$1");
  if (!/[TZ]|^\d+-\d+-\d+$/.test(written)) return new Date(written);
  // Some web views refuse fractions of a second in this form.
  return new Date(written.replace(/\.\d+/, "").replaceAll("-", "/").replace(/[TZ]/g, " "));
}

/**
 * Returns the moment at which the phone's clock shows this day ("YYYY-MM-DD") and time ("hh:mm").
 */
export function dateFromString(date: string, time: string): Date {
  return new Date(`${date}T${time}`);
}

/** Minutes from local time to UTC, so positive west of Greenwich. */
export function getTimezoneOffset(date: Date): number {
  return date.getTimezoneOffset();
}

/** Returns the local day as a date input needs it: "YYYY-MM-DD". */
export function getDateInput(date: Date): string {
  return `${date.getFullYear()}-${d2(date.getMonth() + 1)}-${d2(date.getDate())}`;
}

/** Adds days to a day; both are "YYYY-MM-DD". */
export function addDays(day: string, days: number): string {
  const [year = 0, month = 1, date = 1] = day.split("-").map(Number);
  return getDateInput(new Date(year, month - 1, date + days));
}

/** Minutes since midnight of a time such as "07:30". */
export function getTimeValue(time: string): number {
  const [hours = 0, minutes = 0] = time.split(":").map(Number);
  return hours * 60 + minutes;
}

export function isSameDay(a: Date, b: Date): boolean {
  return a.toDateString() === b.toDateString();
}

const days = ["Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"];

/** The English name under which rule schedules keep a weekday. */
export function dayOfWeek(number = 0): string {
  return days.at(number % days.length) as string;
}
