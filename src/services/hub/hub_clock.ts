import { createDateObject, getDateInput, getTimezoneOffset } from "@/lib/dates";
import { panelSettings } from "./panel_settings";

const minute = 60_000;

/**
 * Minutes that the hub's clock is ahead of UTC; undefined while it goes with the phone's. It does until
 * a poll has told otherwise, and where both show the same time now: polls don't tell when the hub's
 * clock changes, and in one zone it does so with the phone's.
 */
function getOwnOffset(): number | undefined {
  const offset = panelSettings.get("Value")?.OffsetFromUtcInMinutes ?? undefined;
  return offset === -getTimezoneOffset(new Date()) ? undefined : offset;
}

/** An instant as a date whose local fields show the hub's clock, as those of its events and rules do. */
export function toHubClock(instant: Date): Date {
  const offset = getOwnOffset();
  if (offset === undefined) return instant;
  return createDateObject(new Date(instant.getTime() + offset * minute).toISOString());
}

/** The instant at which the hub's clock shows what the date's local fields do. */
export function fromHubClock(date: Date): Date {
  const offset = getOwnOffset();
  if (offset === undefined) return date;
  return new Date(date.getTime() - (getTimezoneOffset(date) + offset) * minute);
}

export const hubNow = (): Date => toHubClock(new Date());

/** "YYYY-MM-DD" */
export const hubToday = (): string => getDateInput(hubNow());
