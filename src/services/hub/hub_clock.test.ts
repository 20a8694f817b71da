/*
 * Checks the conversion between real moments and dates whose local fields show the hub's clock.
 * The table's cases fix the phone's time zone, the present time and the hub's offset, then convert
 * there and back. The last test covers a date on the other side of a change to summer time.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { takePhoneTo } from "@/testing/phone_zone";
import { fromHubClock, hubNow, toHubClock } from "./hub_clock";
import { panelSettings } from "./panel_settings";

/**
 * Without an argument, it stands for an offset that no poll has returned yet.
 */
const setOffset = (OffsetFromUtcInMinutes?: number) =>
  panelSettings.set({ Value: { OffsetFromUtcInMinutes } as never });

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  panelSettings.clear();
});

test.each<[string, phone: string, offset: number | undefined, now: string, shown: string]>([
  [
    "on a phone in London, a hub that is 13 hours ahead already has the next day",
    "Europe/London",
    780,
    "2026-01-04T20:30Z",
    "2026-01-05 09:30:00",
  ],
  [
    "on a phone in Auckland, a hub that is 21 hours behind still has the day before",
    "Pacific/Auckland",
    -480,
    "2026-01-04T20:30Z",
    "2026-01-04 12:30:00",
  ],
  [
    "the hub's time isn't shifted by an hour on the day when the phone changes to summer time",
    "Europe/London",
    720,
    // The phone's clock changes at 01:00, between its own present time and the hub's.
    "2026-03-29T00:30Z",
    "2026-03-29 12:30:00",
  ],
  [
    "a hub whose offset from UTC is zero has the time of UTC, not the phone's time",
    "Pacific/Auckland",
    0,
    "2026-01-04T20:30Z",
    "2026-01-04 20:30:00",
  ],
  [
    "until the hub's offset from UTC is known, the phone's own time is used",
    "Pacific/Auckland",
    undefined,
    "2026-01-04T20:30Z",
    "2026-01-05 09:30:00",
  ],
])("%s", (_title, phone, offset, now, shown) => {
  takePhoneTo(phone);
  vi.setSystemTime(new Date(now));
  setOffset(offset);
  // The Swedish locale prints the local fields as "YYYY-MM-DD HH:mm:ss". With the offset 780,
  // 20:30 UTC plus 13 hours gives 09:30 on the next day.
  expect(hubNow().toLocaleString("sv")).toBe(shown);
  expect(fromHubClock(hubNow())).toEqual(new Date(now));
});

test("if phone and hub are in one time zone, times before the change to summer time aren't shifted by an hour", () => {
  takePhoneTo("America/New_York");
  vi.setSystemTime(new Date("2026-03-09T12:00Z"));
  // This equals the phone's present offset, so dates pass unchanged and follow the phone's own
  // rules. At 15:00 UTC on 7 March, New York is still 5 hours behind, which gives 10; a fixed -240
  // would give 11.
  setOffset(-240);
  const before = new Date("2026-03-07T15:00Z");
  expect(toHubClock(before).getHours()).toBe(10);
  expect(fromHubClock(new Date("2026-03-07T10:00"))).toEqual(before);
});
