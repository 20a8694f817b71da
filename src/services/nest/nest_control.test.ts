import { expect, test } from "vitest";
import { Device } from "@/services/devices/device";
import type { DeviceRecord } from "@/wire/devices";
import { getModes, type NestChoice, readChoice, step, toCommands } from "./nest_control";

const record: Partial<DeviceRecord> = {
  PkId: 991,
  NestId: "T1",
  CanCool: true,
  CanHeat: true,
  HasFan: true,
  FanTimerActive: false,
  HvacMode: "heat",
  TargetTemperatureC: 21,
  TargetTemperatureF: 48,
  TargetTemperatureLowC: 18,
  TargetTemperatureLowF: 64,
  TargetTemperatureHighC: 24,
  TargetTemperatureHighF: 75,
};
const thermostat = (more: Partial<DeviceRecord> = {}) => new Device({ ...record, ...more });
const choice = (fields: Partial<NestChoice>): NestChoice => ({
  ...readChoice(thermostat(), true),
  ...fields,
});

test.each([
  ["a temperature can't be raised above 32 °C", "target", 1, true, { target: 32 }, undefined],
  [
    "a temperature that is above 32 °C already can't be raised",
    "target",
    1,
    true,
    { target: 35 },
    undefined,
  ],
  ["a temperature can't be lowered below 9 °C", "target", -1, true, { target: 9 }, undefined],
  ["a step down is half a degree Celsius", "target", -1, true, { target: 21 }, { target: 20.5 }],
  [
    "raising the low end of a range raises the high end, too, if they are too close",
    "low",
    1,
    true,
    { low: 20, high: 21.5 },
    { low: 20.5, high: 22 },
  ],
  [
    "the low end of a range can't be raised if the high end is at its limit",
    "low",
    1,
    true,
    { low: 30.5, high: 32 },
    undefined,
  ],
  [
    "the high end of a range can't be lowered if the low end is at its limit",
    "high",
    -1,
    false,
    { low: 50, high: 53 },
    undefined,
  ],
  [
    "lowering the high end of a range lowers the low end, too, if they are too close",
    "high",
    -1,
    false,
    { low: 60, high: 63 },
    { low: 59, high: 62 },
  ],
] as const)("%s", (_title, bound, by, isCelsius, from, expected) => {
  const next = step(choice(from), bound, by, isCelsius);
  expect(next).toEqual(expected && choice(expected));
});

test("only the settings that the user has changed are sent, with temperatures in the hub's unit", () => {
  const device = thermostat();
  const commands = (fields: Partial<NestChoice>) => toCommands(device, choice(fields), true);
  const temperature = { CommandType: "Temperature", NestDeviceId: "T1", Scale: "Celsius" };
  expect(commands({})).toEqual([]);
  expect(commands({ mode: "heat-cool", low: 19, isFanOn: true })).toEqual([
    { CommandType: "Hvac", NestDeviceId: "T1", HvacMode: "HeatCool" },
    { CommandType: "Fan", NestDeviceId: "T1", FanTimerActive: true },
    { ...temperature, TemperatureLowValue: 19, TemperatureHighValue: 24 },
  ]);
  expect(commands({ mode: "off", target: 25 })).toEqual([
    { CommandType: "Hvac", NestDeviceId: "T1", HvacMode: "Off" },
  ]);
  // The user takes the change back before the thermostat has reported it.
  expect(toCommands(device, choice({}), true, choice({ target: 25 }))).toEqual([
    { ...temperature, TemperatureValue: 21 },
  ]);
  // A temperature below the lowest in Fahrenheit is raised to that.
  expect(toCommands(device, readChoice(device, false), false)).toEqual([
    { ...temperature, Scale: "Fahrenheit", TemperatureValue: 50 },
  ]);
});

test("a thermostat that can only cool has no mode for heating, even if it reports one", () => {
  const device = thermostat({ CanHeat: false });
  expect(getModes(device)).toEqual(["cool", "off"]);
  expect(readChoice(device, true).mode).toBe("cool");
  expect(getModes(thermostat({ CanHeat: false, CanCool: false }))).toEqual(["off"]);
});

test("a thermostat with an unknown mode is shown as off", () => {
  expect(readChoice(thermostat({ HvacMode: "eco" as never }), true).mode).toBe("off");
});
