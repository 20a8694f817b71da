/*
 * Checks how the standing of a hub changes from poll to poll. The records and the time are passed
 * in as plain values, so the tests need neither fake timers nor a server. Each row of the table
 * feeds one record to a given state and compares the whole list of news, so an unexpected extra
 * event fails too. The last two tests cover what depends on time: the wait after a request and the
 * end of the mode.
 */
import { expect, test } from "vitest";
import type { InstallationInfo } from "@/wire/installer";
import { askFor, follow, isOn, type Standing, unknown } from "./standing";

const info = (fields: Partial<InstallationInfo> = {}): InstallationInfo => ({
  panelId: 1,
  IsInInstallationMode: true,
  IsInSignalStrengthTest: false,
  SecondsRemainingTillEndOfInstallation: 600,
  SecondsRemainingTillEndOfSignalStrengthTest: 0,
  InstallationStartDate: null,
  LastPoweredUpDevicePkId: null,
  SignalStrengthTestDevicePkId: null,
  InstallationProcessDevicePkId: null,
  ...fields,
});
const on = info();
const off = info({ IsInInstallationMode: false, SecondsRemainingTillEndOfInstallation: 0 });
/**
 * The installation mode stays on in these records, so going from one of them to `on` changes
 * nothing but the test.
 */
const testing = (seconds: number) =>
  info({ IsInSignalStrengthTest: true, SecondsRemainingTillEndOfSignalStrengthTest: seconds });

/**
 * Builds the earlier state by running the records through `follow` itself, from `unknown` and at
 * time 0.
 */
const after = (...records: InstallationInfo[]) =>
  records.reduce<Standing>((before, record) => follow(before, record, 0).standing, unknown);
const news = (before: Standing, record: InstallationInfo, now = 0) =>
  follow(before, record, now).news;

test.each([
  [
    "the app notices with the first poll that the hub is in installation mode",
    unknown,
    on,
    [{ event: "begun" }],
  ],
  ["the app notices no change if the first poll shows no installation mode", unknown, off, []],
  ["the app notices that the installation mode has ended", after(on), off, [{ event: "over" }]],
  [
    "the app notices that the installation mode was extended",
    after(on),
    info({ SecondsRemainingTillEndOfInstallation: 1800 }),
    [{ event: "isExtended" }],
  ],
  [
    'every poll that names a powered-up device triggers "devicePowerUp", not only the first',
    after(info({ LastPoweredUpDevicePkId: 7 })),
    info({ LastPoweredUpDevicePkId: 7 }),
    [{ event: "devicePowerUp", device: 7 }],
  ],
  [
    "the app notices that a device is no longer powered up",
    after(info({ LastPoweredUpDevicePkId: 7 })),
    on,
    [{ event: "devicePowerDown" }],
  ],
  [
    "the app notices that a signal test has ended because its time was up",
    after(testing(0)),
    on,
    [{ event: "testOver", isTimeUp: true }],
  ],
  [
    "the app notices that a signal test has ended before its time was up",
    after(testing(40)),
    on,
    [{ event: "testOver", isTimeUp: false }],
  ],
  [
    "a signal test that the hub has refused ends as if its time were up",
    { ...after(on), isInTest: true },
    on,
    [{ event: "testOver", isTimeUp: true }],
  ],
])("%s", (_title, before, record, expected) => {
  expect(news(before, record)).toEqual(expected);
});

test("for 15 seconds after the installation mode was started or ended, polls that show the old state are ignored", () => {
  const started = { ...after(off), asked: askFor(true, 0) };
  // The requested mode outranks the one in the last record, which is still off here.
  expect(isOn(started)).toBe(true);
  expect(news(started, off)).toEqual([]);
  // The remaining time rises from 0 to 600 seconds, hence "isExtended". There is no "begun", since
  // the mode has counted as on from the request.
  expect(news(follow(started, off, 100).standing, on)).toEqual([{ event: "isExtended" }]);
  // The hub never started the mode.
  expect(news(started, off, 15_000)).toEqual([{ event: "over" }]);

  const stopped = { ...after(on), asked: askFor(false, 0) };
  expect(news(stopped, on)).toEqual([]);
  // The mode has counted as off since the request, so the poll that confirms it brings no "over".
  expect(news(follow(stopped, on, 100).standing, off)).toEqual([]);
});

test("a poll without a new record of the installation mode doesn't postpone the end of the mode", () => {
  const { standing } = follow(unknown, on, 0);
  // The same object counts as no new record, so the end stays at 0 + 600 * 1000.
  expect(follow(standing, on, 5000).standing.endsAt).toBe(600_000);
  // An equal but newly made record counts as new, so the end becomes 5000 + 600 * 1000.
  expect(follow(standing, info(), 5000).standing.endsAt).toBe(605_000);
});
