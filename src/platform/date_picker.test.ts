/*
 * Tests how dates and times travel to the phone's picker and back, against a pretend phone that
 * records calls and gives set answers. The cases vary what can shift a day or garble a text: time
 * zone, platform, calendar, digits and the 12 or 24 hour clock.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { type PretendPhone, pretendPhone } from "@/testing/pretend_phone";
import { hasDatePicker, pickDate } from "./date_picker";
import * as globalization from "./globalization";

const words = { doneText: "OK", cancelText: "Cancel" };
let phone: PretendPhone;

beforeEach(() => {
  phone = pretendPhone({ platform: "ios" });
});

afterEach(() => {
  phone.remove();
  vi.unstubAllEnvs();
});

/** Picks the day `to` in the phone's picker, which starts at `from`. */
async function pickDay(from: Date, to: string) {
  // The answer has to be set before `pickDate` asks for it.
  phone.answer("DatePicker.present", { value: to });
  const picked = await pickDate({ mode: "date", date: from, ...words });
  return { asked: phone.calls.at(-1)?.options, picked: picked?.toDateString() };
}

// The third column is the start day that the picker should be given, not the day picked, which is
// the 6th in each case.
test.each([
  ["Pacific/Auckland", "ios", "2026-09-06"],
  ["Europe/Copenhagen", "ios", "2026-09-06"],
  ["America/Los_Angeles", "ios", "2026-09-06"],
  // This day begins at one o'clock there, and iPhones can't read it.
  ["America/Santiago", "ios", "2026-09-07"],
  ["America/Santiago", "android", "2026-09-06"],
] as const)("in %s, a date picked on %s isn't off by a day", async (timezone, platform, date) => {
  vi.stubEnv("TZ", timezone);
  phone.remove();
  phone = pretendPhone({ platform });
  // Half past eleven at night shows up mistakes with UTC: in Los Angeles it is already 06:30 on
  // the 7th there. Taking off the offset of 420 minutes gives 23:30 on the 6th again, hence
  // "2026-09-06".
  const { asked, picked } = await pickDay(new Date(2026, 8, 6, 23, 30), "2026-09-06");
  expect(asked).toMatchObject({ mode: "date", format: "yyyy-MM-dd", date, timezone, ...words });
  expect(asked?.ios).toEqual({ format: "r-MM-dd" });
  expect(picked).toBe("Sun Sep 06 2026");
});

test("the phone's own date picker isn't used if the phone has another calendar, such as Thailand's", () => {
  expect(hasDatePicker()).toBe(true);
  // Has to be read before the spy is set, as the spy replaces this very method.
  const thai = new Intl.DateTimeFormat("th-TH").resolvedOptions();
  vi.spyOn(Intl.DateTimeFormat.prototype, "resolvedOptions").mockReturnValue(thai);
  expect(hasDatePicker()).toBe(false);
});

test("a date that the phone writes in Arabic digits can be read", async () => {
  // The code takes the phone's zero as its base: "٠" is 1632 and "٢" is 1634, which makes 2.
  vi.spyOn(Number.prototype, "toLocaleString").mockReturnValue("٠");
  expect((await pickDay(new Date(), "٢٠٢٦-٠٩-٠٦")).picked).toBe("Sun Sep 06 2026");
});

test("a time is picked in local time, with 12 or 24 hours as the phone is set", async () => {
  const asked = { mode: "time", date: new Date(2001, 0, 1, 7, 5), ...words } as const;
  phone.answer("DatePicker.present", { value: "2001-01-01T18:40:00" });
  expect(await pickDate(asked)).toEqual(new Date(2001, 0, 1, 18, 40));
  vi.spyOn(globalization, "getLocaleTimePattern").mockReturnValue("HH:mm");
  await pickDate(asked);
  // Same start both times, with no shift to UTC. Only the pattern differs: one ending in "a" means
  // 12 hours, "HH:mm" means 24.
  expect(phone.calls.map(({ options }) => [options.date, options.is24h])).toEqual([
    ["2001-01-01T07:05:00", false],
    ["2001-01-01T07:05:00", true],
  ]);
});
