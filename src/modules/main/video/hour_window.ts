import { codes } from "@/codes";
import { getFormattedDateTimeByPattern } from "@/lib/util";

const { dateOnly, timeOnly } = codes.dateTimePatternTypes;
const second = 1000;
const hour = 3600 * second;

/** The hour that stored video is played from, by the hub's clock. */
export interface HourWindow {
  start: Date;
  end: Date;
}

/** The full hour that is `hours` away from the one of a date. */
function atHour(date: Date, hours: number): Date {
  const moved = new Date(date);
  moved.setHours(date.getHours() + hours, 0, 0, 0);
  // An hour that the clock leaves out becomes the one after it, where the way back has begun.
  const isStuck = hours < 0 && date.getTime() - moved.getTime() < hour;
  return isStuck ? atHour(date, hours - 1) : moved;
}

export const getHourWindow = (date: Date): HourWindow => ({
  start: atHour(date, 0),
  end: atHour(date, 1),
});

export const moveByHours = atHour;

export function describeWindow({ start, end }: HourWindow): { day: string; hours: string } {
  const hours = [start, end].map((date) => getFormattedDateTimeByPattern(date, timeOnly));
  return { day: getFormattedDateTimeByPattern(start, dateOnly), hours: hours.join(" - ") };
}

/** Where the bar stands: seconds since the full hour. */
export const toBarValue = (date: Date) => date.getMinutes() * 60 + date.getSeconds();

/** The moment that a place on the bar stands for. One after the hour changes nothing. */
export function fromBarValue(value: number, date: Date, { start, end }: HourWindow): Date {
  const chosen = new Date(date);
  chosen.setMinutes(Math.floor(value / 60), value % 60, 0);
  if (chosen < start) return start;
  return chosen > end ? date : chosen;
}

/** What has played is a moment of this hour, or the beginning of the next. */
export function follow(instant: Date, { end }: HourWindow): Date {
  if (instant.getTime() >= end.getTime() - second) return end;
  const played = new Date(instant);
  played.setMilliseconds(0);
  return played;
}
