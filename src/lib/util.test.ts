/*
 * Checks the helpers that `util` offers for dates, temperatures, device checks and encoded texts.
 * The date and time patterns are state shared by the whole module: a test sets them from a phone's
 * pattern, and the formatting functions then use them. They are therefore put back after each
 * test, as are the stubbed environment variables. The number passed to a formatting function
 * selects which parts are written and in which format.
 */
import { afterEach, expect, test, vi } from "vitest";
import { readDevice } from "@/platform/device";
import * as util from "./util";

afterEach(() => {
  vi.unstubAllEnvs();
  util.setFixedDatePattern("MM/DD/YYYY");
  util.setFixedTimePattern("h:mm a");
});

const dateOnly = 2;
const timeOnly = 3;

test.each([
  ["d/M/yy", "DD/MM/YYYY"],
  ["M/d/yyyy", "MM/DD/YYYY"],
  ["yyyy/dd/MM", "YYYY/DD/MM"],
  ["dd.MM.yyyy г.", "DD.MM.YYYY"],
  ["d. M. yyyy", "DD.MM.YYYY"],
  ["yyyy. MM. dd.", "YYYY.MM.DD"],
  ["d.MM.yyyy.", "DD.MM.YYYY"],
  ["y.MM.dd", "YYYY.MM.DD"],
  ["yyyy-MM-dd", "YYYY-MM-DD"],
  ["dd-MM-yyyy", "DD-MM-YYYY"],
])("if the phone's date pattern is %s, dates are written as %s", (locale, pattern) => {
  // A known pattern is set first, so that a phone's pattern that was wrongly ignored would show up
  // as YYYY/MM/DD.
  util.setFixedDatePattern("yyyy/MM/dd");
  util.setFixedDatePattern(locale);
  expect(util.getDateTimePatternByType(dateOnly)).toBe(pattern);
});

test.each(["M/yyyy/d", ""])("an unusable date pattern of the phone, %j, is ignored", (locale) => {
  // The pattern that must survive the unusable one.
  util.setFixedDatePattern("yyyy/MM/dd");
  util.setFixedDatePattern(locale);
  expect(util.getDateTimePatternByType(dateOnly)).toBe("YYYY/MM/DD");
});

test.each([
  ["h:mm a", "9:05 AM", "12:30 AM", "12:00 PM"],
  ["hh:mm a", "09:05 AM", "12:30 AM", "12:00 PM"],
  ["HH:mm", "09:05", "00:30", "12:00"],
  ["H:mm", "9:05", "0:30", "12:00"],
])("if the phone's time pattern is %s, a time is written as %s", (locale, ...written) => {
  util.setFixedTimePattern(locale);
  // Morning, just after midnight and noon: in the 12-hour format, 00:30 becomes 12:30 AM and 12:00
  // becomes 12:00 PM.
  const times = ["09:05", "00:30", "12:00"].map((time) => util.dateFromString("2026-05-01", time));
  expect(times.map((time) => util.getFormattedDateTimeByPattern(time, timeOnly))).toEqual(written);
});

test("the phone's date and time patterns are read only when a date is written for the first time", async () => {
  // The patterns are remembered inside the module, so a fresh copy is needed that hasn't read them
  // yet. `doMock` affects only later imports, which is why the module is imported dynamically
  // after it.
  vi.resetModules();
  const getLocaleDatePattern = vi.fn(() => "dd.MM.yyyy");
  const getLocaleTimePattern = vi.fn(() => "HH:mm");
  vi.doMock("@/platform/globalization", () => ({ getLocaleDatePattern, getLocaleTimePattern }));
  const fresh = await import("./date_patterns");
  expect(getLocaleDatePattern).not.toHaveBeenCalled();
  // Months count from 0, so 4 is May.
  const date = new Date(2026, 4, 1, 17, 8);
  expect(fresh.getFormattedDateTimeByPattern(date, 0)).toBe("01.05.2026, 17:08");
  // The second call must use the remembered patterns, which the count below confirms.
  fresh.getFormattedDateTimeByPattern(date, 0);
  expect(getLocaleDatePattern).toHaveBeenCalledTimes(1);
  vi.doUnmock("@/platform/globalization");
});

test("a date is written in the format that the caller chooses by a number from 0 to 11", () => {
  const date = new Date(2026, 4, 1, 17, 8, 9);
  // The index in the array serves as the format number, so the expected list is in the order of
  // these numbers.
  const written = Array.from({ length: 12 }, (_, type) =>
    util.getFormattedDateTimeByPattern(date, type),
  );
  expect(written).toEqual([
    "05/01/2026, 5:08 PM",
    "05/01/2026, 5:08:09 PM",
    "05/01/2026",
    "5:08 PM",
    "5:08:09 PM",
    "2026-05-01",
    "2026-05-01 17:08:09",
    "05-01-2026_17-08-09",
    "01-05-2026",
    "17:08:09",
    "05/01/2026 - 5:08 PM",
    "2026-05-01",
  ]);
});

test.each([
  ["America/St_Johns", 150],
  ["UTC", 0],
  ["Asia/Kolkata", -330],
  ["Pacific/Kiritimati", -840],
])("on a phone in %s, the server's times aren't converted to local time", (zone, offset) => {
  // Dates follow the `TZ` variable, so each row runs as if the phone were in that zone.
  vi.stubEnv("TZ", zone);
  expect(util.getFormattedDateTimeUTCByPattern("2026-05-01", dateOnly)).toBe("05/01/2026");
  // Whatever zone or offset follows the time, and whether "T" or a space precedes it, the clock
  // time must be written as it stands: 10:00 AM.
  for (const end of ["", "Z", ".123Z", "-05:00", " -05:00", ".123+05:30", "+0530"]) {
    for (const written of [`2026-05-01T10:00:00${end}`, `2026-05-01 10:00:00${end}`]) {
      expect(util.getFormattedDateTimeByPattern(written, timeOnly), written).toBe("10:00 AM");
    }
  }
  const date = util.dateFromString("2026-05-01", "23:30");
  // The offset is in minutes and is positive west of UTC: 150 means two and a half hours behind,
  // -330 five and a half hours ahead.
  expect(util.getTimezoneOffset(date)).toBe(offset);
  expect([util.getDateInput(date), date.getHours(), date.getMinutes()]).toEqual([
    "2026-05-01",
    23,
    30,
  ]);
});

test("a temperature converted to Fahrenheit has no decimals", () => {
  // 21 °C is 69.8 °F, and the fraction is cut off instead of rounded, which gives 69.
  expect([-10, 21].map(util.toFarenheit)).toEqual([14, 69]);
});

test("a browser isn't taken for a phone with a notch", async () => {
  await readDevice();
  expect(util.isPhoneWithEdges()).toBe(false);
});

test("a text can be read again after it was encoded in Base64 or encrypted", async () => {
  const text = "Pässword ☂";
  // "ü" is two bytes in UTF-8, so this fails if the characters are encoded as single bytes.
  expect(util.B64encode("ü")).toBe("w7w=");
  expect(util.B64decode(util.B64encode(text))).toBe(text);

  const [first, second] = [await util.enText(text, "key"), await util.enText(text, "key")];
  // Each encryption draws a new random nonce, so the same text and key give different results.
  expect(first).not.toBe(second);
  expect(await util.deText(first, "key")).toBe(text);
  // AES-GCM authenticates the data, so a wrong key leads to an error and not to a garbled text.
  await expect(util.deText(first, "other key")).rejects.toThrow();
});

// These fixed texts catch a change of cipher, key derivation or format that is made in `enText`
// and `deText` alike, which encrypting and decrypting in one go wouldn't notice. The second row
// also has characters outside ASCII in both text and key.
test.each([
  ["admin", "camera42constant", "NWKrb4wHw1ksSk62wcp0NY4dgDCq5PxWwuMzEvTVG8PV"],
  ["Sécret", "LVHD0000000001A1001constänt", "AQIDBAUGBwgJCgsMwsEzFlnyHbfmNYKbNndz88zA5yeHyVo="],
])(
  "%j, encrypted by an earlier version with the key %j, can still be read",
  async (text, key, cipher) => {
    expect(await util.deText(cipher, key)).toBe(text);
  },
);
