import { createDateObject, getDateInput, getTimezoneOffset } from "@/lib/dates";
import { panelSettings } from "./panel_settings";

const minute = 60_000;

/**
 * Returns how many minutes the hub's clock is ahead of UTC, or `undefined` if the phone's own time
 * zone is to be used. That is so until a poll has returned the offset, and as long as both clocks
 * show the same time: polls don't say when the hub's clock changes to summer time, but in the same
 * time zone it changes with the phone's.
 */
function getOwnOffset(): number | undefined {
  const offset = panelSettings.get("Value")?.OffsetFromUtcInMinutes ?? undefined;
  return offset === -getTimezoneOffset(new Date()) ? undefined : offset;
}

/**
 * Converts a moment into a date whose local fields, such as `getHours()`, show the hub's clock. The
 * dates of the hub's events and rules are of this kind, too.
 */
export function toHubClock(instant: Date): Date {
  const offset = getOwnOffset();
  if (offset === undefined) return instant;
  return createDateObject(new Date(instant.getTime() + offset * minute).toISOString());
}

/** Returns the moment at which the hub's clock shows the local fields of this date. */
export function fromHubClock(date: Date): Date {
  const offset = getOwnOffset();
  if (offset === undefined) return date;
  return new Date(date.getTime() - (getTimezoneOffset(date) + offset) * minute);
}

export const hubNow = (): Date => toHubClock(new Date());

/** "YYYY-MM-DD" */
export const hubToday = (): string => getDateInput(hubNow());
