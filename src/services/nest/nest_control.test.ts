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
  ["target", 1, true, { target: 32 }, undefined],
  ["target", 1, true, { target: 35 }, undefined],
  ["target", -1, true, { target: 9 }, undefined],
  ["target", -1, true, { target: 21 }, { target: 20.5 }],
  ["low", 1, true, { low: 20, high: 21.5 }, { low: 20.5, high: 22 }],
  ["low", 1, true, { low: 30.5, high: 32 }, undefined],
  ["high", -1, false, { low: 50, high: 53 }, undefined],
  ["high", -1, false, { low: 60, high: 63 }, { low: 59, high: 62 }],
] as const)("a step of %s by %i (Celsius: %s) from %j", (bound, by, isCelsius, from, expected) => {
  const next = step(choice(from), bound, by, isCelsius);
  expect(next).toEqual(expected && choice(expected));
});

test("sends only what differs, in one unit", () => {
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

test("a thermostat that only cools never heats", () => {
  const device = thermostat({ CanHeat: false });
  expect(getModes(device)).toEqual(["cool", "off"]);
  expect(readChoice(device, true).mode).toBe("cool");
  expect(getModes(thermostat({ CanHeat: false, CanCool: false }))).toEqual(["off"]);
});

test("a mode that nobody here knows is none", () => {
  expect(readChoice(thermostat({ HvacMode: "eco" as never }), true).mode).toBe("off");
});
