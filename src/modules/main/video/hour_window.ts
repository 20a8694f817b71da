import { codes } from "@/codes";
import { getFormattedDateTimeByPattern } from "@/lib/util";

const { dateOnly, timeOnly } = codes.dateTimePatternTypes;
const second = 1000;
const hour = 3600 * second;

/** The hour from which stored video is played, in the hub's time. */
export interface HourWindow {
  start: Date;
  end: Date;
}

/**
 * Returns the beginning of the hour that is `hours` after the one of a date, or before it if
 * negative.
 */
function atHour(date: Date, hours: number): Date {
  const moved = new Date(date);
  moved.setHours(date.getHours() + hours, 0, 0, 0);
  // When summer time begins, the clock skips an hour, which `setHours` replaces by the one after
  // it. On the way back that is the hour of `date` itself, so this goes back one more.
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

/** The position on the bar: seconds since the full hour. */
export const toBarValue = (date: Date) => date.getMinutes() * 60 + date.getSeconds();

/**
 * Returns the moment for a position on the bar. A position after the window's end doesn't change
 * the date.
 */
export function fromBarValue(value: number, date: Date, { start, end }: HourWindow): Date {
  const chosen = new Date(date);
  chosen.setMinutes(Math.floor(value / 60), value % 60, 0);
  if (chosen < start) return start;
  return chosen > end ? date : chosen;
}

/**
 * Returns the moment that the video has reached, in full seconds. In the last second of the hour
 * that is the beginning of the next one.
 */
export function follow(instant: Date): Date {
  const { end } = getHourWindow(instant);
  if (instant.getTime() >= end.getTime() - second) return end;
  const played = new Date(instant);
  played.setMilliseconds(0);
  return played;
}
