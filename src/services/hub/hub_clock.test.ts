import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { takePhoneTo } from "@/testing/phone_zone";
import { fromHubClock, hubNow, toHubClock } from "./hub_clock";
import { panelSettings } from "./panel_settings";

const setOffset = (OffsetFromUtcInMinutes?: number) =>
  panelSettings.set({ Value: { OffsetFromUtcInMinutes } as never });

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  panelSettings.clear();
});

test.each<[phone: string, offset: number | undefined, now: string, shown: string]>([
  ["Europe/London", 780, "2026-01-04T20:30Z", "2026-01-05 09:30:00"],
  ["Pacific/Auckland", -480, "2026-01-04T20:30Z", "2026-01-04 12:30:00"],
  // The phone's clock changes to summer time at 01:00, between its own present time and the hub's.
  ["Europe/London", 720, "2026-03-29T00:30Z", "2026-03-29 12:30:00"],
  ["Pacific/Auckland", 0, "2026-01-04T20:30Z", "2026-01-04 20:30:00"],
  ["Pacific/Auckland", undefined, "2026-01-04T20:30Z", "2026-01-05 09:30:00"],
])("with the phone in %s the clock of a hub at %s shows at %s: %s", (phone, offset, now, shown) => {
  takePhoneTo(phone);
  vi.setSystemTime(new Date(now));
  setOffset(offset);
  expect(hubNow().toLocaleString("sv")).toBe(shown);
  expect(fromHubClock(hubNow())).toEqual(new Date(now));
});

test("the time before a clock change is right, too, where phone and hub are in one zone", () => {
  takePhoneTo("America/New_York");
  vi.setSystemTime(new Date("2026-03-09T12:00Z"));
  setOffset(-240);
  const before = new Date("2026-03-07T15:00Z");
  expect(toHubClock(before).getHours()).toBe(10);
  expect(fromHubClock(new Date("2026-03-07T10:00"))).toEqual(before);
});
