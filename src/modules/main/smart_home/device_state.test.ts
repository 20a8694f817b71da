import { expect, test } from "vitest";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import type { DeviceRecord } from "@/wire/devices";
import { getDeviceState } from "./kinds";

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
