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
  ["the first record of a hub in the mode", unknown, on, [{ event: "begun" }]],
  ["the first record of a hub outside it", unknown, off, []],
  ["the hub ends the mode", after(on), off, [{ event: "over" }]],
  [
    "more time",
    after(on),
    info({ SecondsRemainingTillEndOfInstallation: 1800 }),
    [{ event: "isExtended" }],
  ],
  [
    "batteries in, told with each record",
    after(info({ LastPoweredUpDevicePkId: 7 })),
    info({ LastPoweredUpDevicePkId: 7 }),
    [{ event: "devicePowerUp", device: 7 }],
  ],
  [
    "no device any more",
    after(info({ LastPoweredUpDevicePkId: 7 })),
    on,
    [{ event: "devicePowerDown" }],
  ],
  ["a test that ran out", after(testing(0)), on, [{ event: "testOver", isTimeUp: true }]],
  ["a test ended early", after(testing(40)), on, [{ event: "testOver", isTimeUp: false }]],
  [
    "after a refused test",
    { ...after(on), isInTest: true },
    on,
    [{ event: "testOver", isTimeUp: true }],
  ],
])("%s", (_name, before, record, expected) => {
  expect(news(before, record)).toEqual(expected);
});

test("records from before the hub's answer don't undo what it has accepted", () => {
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

test("the end of the mode stays where it is while no new record comes", () => {
  const { standing } = follow(unknown, on, 0);
  expect(follow(standing, on, 5000).standing.endsAt).toBe(600_000);
  expect(follow(standing, info(), 5000).standing.endsAt).toBe(605_000);
});
