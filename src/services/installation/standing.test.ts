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
const testing = (seconds: number) =>
  info({ IsInSignalStrengthTest: true, SecondsRemainingTillEndOfSignalStrengthTest: seconds });

const after = (...records: InstallationInfo[]) =>
  records.reduce<Standing>((before, record) => follow(before, record, 0).standing, unknown);
const news = (before: Standing, record: InstallationInfo, now = 0) =>
  follow(before, record, now).news;

test.each([
  [
    "the first poll reports the beginning if the hub is in installation mode",
    unknown,
    on,
    [{ event: "begun" }],
  ],
  ["the first poll reports nothing if the hub isn't in installation mode", unknown, off, []],
  ["the end of the installation mode is reported", after(on), off, [{ event: "over" }]],
  [
    "more time for the installation is reported as an extension",
    after(on),
    info({ SecondsRemainingTillEndOfInstallation: 1800 }),
    [{ event: "isExtended" }],
  ],
  [
    "a device that was powered up is reported with each poll",
    after(info({ LastPoweredUpDevicePkId: 7 })),
    info({ LastPoweredUpDevicePkId: 7 }),
    [{ event: "devicePowerUp", device: 7 }],
  ],
  [
    "a device that is no longer powered up is reported, too",
    after(info({ LastPoweredUpDevicePkId: 7 })),
    on,
    [{ event: "devicePowerDown" }],
  ],
  [
    "a signal test whose time is up is reported as such",
    after(testing(0)),
    on,
    [{ event: "testOver", isTimeUp: true }],
  ],
  [
    "a signal test that ends early isn't reported as out of time",
    after(testing(40)),
    on,
    [{ event: "testOver", isTimeUp: false }],
  ],
  [
    "a signal test that the hub has refused is reported as out of time",
    { ...after(on), isInTest: true },
    on,
    [{ event: "testOver", isTimeUp: true }],
  ],
])("%s", (_title, before, record, expected) => {
  expect(news(before, record)).toEqual(expected);
});

test("for 15 seconds after the hub has accepted a change of the mode, polls with the old mode are ignored", () => {
  const started = { ...after(off), asked: askFor(true, 0) };
  expect(isOn(started)).toBe(true);
  expect(news(started, off)).toEqual([]);
  expect(news(follow(started, off, 100).standing, on)).toEqual([{ event: "isExtended" }]);
  // The hub never started the mode.
  expect(news(started, off, 15_000)).toEqual([{ event: "over" }]);

  const stopped = { ...after(on), asked: askFor(false, 0) };
  expect(news(stopped, on)).toEqual([]);
  expect(news(follow(stopped, on, 100).standing, off)).toEqual([]);
});

test("the end of the installation mode is calculated anew only if a poll has a new record", () => {
  const { standing } = follow(unknown, on, 0);
  expect(follow(standing, on, 5000).standing.endsAt).toBe(600_000);
  expect(follow(standing, info(), 5000).standing.endsAt).toBe(605_000);
});
