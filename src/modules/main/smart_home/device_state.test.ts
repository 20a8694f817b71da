import { expect, test } from "vitest";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import type { DeviceRecord } from "@/wire/devices";
import { onOff } from "./device_controls";
import { getDeviceState, isSwitchedOn } from "./kinds";

const house = useSimulatedHouse();

const values = (device: DeviceRecord, changes: Record<string, string>) => ({
  attributes: [
    ...(device.attributes ?? []).filter(({ name }) => !(name in changes)),
    ...Object.entries(changes).map(([name, value]) => ({ name, value })),
  ],
});

test.each<
  [name: string, changes: Record<string, string>, fields: object, text: string | undefined]
>([
  ["Dining table", { SWITCH_MULTILEVEL_Value: "99" }, {}, "100%"],
  ["Dining table", { SWITCH_MULTILEVEL_Value: "1" }, {}, "1%"],
  ["Dining table", {}, { ParentDeviceId: "Garden lights" }, "0%"],
  [
    "Front door lock",
    { DOOR_LOCK_DoorLockMode: "0" },
    { ParentDeviceId: "Garden lights" },
    "Unlocked",
  ],
  ["Garden lights", { SWITCH_BINARY_Value: "255" }, {}, "On"],
  [
    "Garden lights",
    { SWITCH_BINARY_Value: "255" },
    { additionalData: '{"reverseSwitch":true}' },
    "Off",
  ],
  ["Heating", { SENSOR_MULTILEVEL_SensorValue: "300" }, {}, "30ºC"],
  ["Heating", { SENSOR_MULTILEVEL_SensorValue: "850" }, {}, "--"],
  ["Heating", { THERMOSTAT_MODE_Mode: "0" }, {}, "Off"],
  ["LOCK SENSOR-2", {}, { isStateLocked: null }, undefined],
  ["GLASS BREAK DETECTOR-7", {}, {}, undefined],
  ["Basement (EA96)", {}, {}, "20ºC"],
  ["Basement (EA96)", {}, { HvacMode: "off" }, "Off"],
])("%s with %o %o says %s", async (name, changes, { ...fields }, text) => {
  panelSettings.set({ Value: { TemperatureUnit: 0 } } as never);
  const home = house.simulator.house();
  const parent = (fields as { ParentDeviceId?: string }).ParentDeviceId;
  if (parent) Object.assign(fields, { ParentDeviceId: home.device(parent).PkId });
  home.change(name, { ...values(home.device(name), changes), ...fields });
  devicesManager.reset();
  await house.takeDevices();
  expect(getDeviceState(findHeld(name))?.text).toBe(text);
});

const speaksSwitch = { SUPPORTED_CLASS: "COMMAND_CLASS_BASIC,COMMAND_CLASS_SWITCH_BINARY" };

test.each<[values: Record<string, string>, text: string]>([
  [{ ...speaksSwitch, SWITCH_BINARY_Value: "0" }, "Off"],
  [{ ...speaksSwitch, SWITCH_BINARY_Value: "255", BASIC_Value: "0" }, "On"],
  [{ ...speaksSwitch, BASIC_Value: "0" }, "Off"],
  [speaksSwitch, "On"],
  [{ SUPPORTED_CLASS: "COMMAND_CLASS_BASIC", SWITCH_BINARY_Value: "0" }, "On"],
])(
  "a device without a kind of its own that tells %o is %s wherever it shows",
  async (told, text) => {
    const home = house.simulator.house();
    const attributes = Object.entries(told).map(([name, value]) => ({ name, value }));
    const find = async (ParentDeviceId: number | null) => {
      home.change("Dining table", { subType: 99, attributes, ParentDeviceId });
      devicesManager.reset();
      await house.takeDevices();
      return findHeld("Dining table");
    };
    const device = await find(null);
    expect(getDeviceState(device)?.text).toBe(text);
    expect([onOff.report(device), isSwitchedOn(device)]).toEqual([text === "On", text === "On"]);
    const parent = home.device("Garden lights").PkId;
    expect(getDeviceState(await find(parent))?.text).toBe("Off");
  },
);

test("the sign of a dimmer's endpoint goes by its level", async () => {
  const home = house.simulator.house();
  home.change(
    "Dining table",
    values(home.device("Dining table"), { SWITCH_MULTILEVEL_Value: "0" }),
  );
  await house.takeDevices();
  expect(isSwitchedOn(findHeld("Dining table"))).toBe(false);
});
