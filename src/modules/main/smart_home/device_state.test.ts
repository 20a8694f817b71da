/*
 * Changes records in a simulated house, lets the devices manager take them, and checks what the
 * device list then makes of each device: the word for its state, whether it counts as on, whether
 * it has a control and whether it is connected. The tests share one `house` and start from its
 * named devices, changing only what a case is about. A record has to be changed before
 * `takeDevices`, and the model has to be looked up after it, because the checks run on the held
 * model and not on the record.
 */
import { expect, test } from "vitest";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { hubState } from "@/services/hub/panel_state";
import { findHeld, useSimulatedHouse } from "@/testing/simulated_house";
import type { DeviceRecord } from "@/wire/devices";
import { onOff } from "./device_controls";
import { isConnected } from "./device_state";
import { controlOf, getDeviceState, isSwitchedOn } from "./kinds";

const house = useSimulatedHouse();

/**
 * Removes the old entries of the changed names before adding the new ones, so no changed name
 * occurs twice. With a changed SWITCH_MULTILEVEL_Value of "99", the old level goes, the new one is
 * added at the end and all other attributes stay.
 */
const values = (device: DeviceRecord, changes: Record<string, string>) => ({
  attributes: [
    ...(device.attributes ?? []).filter(({ name }) => !(name in changes)),
    ...Object.entries(changes).map(([name, value]) => ({ name, value })),
  ],
});

// `changes` are attribute values, while `fields` are properties of the record itself. `dimmed`
// scales a level by 100/99 and cuts off the fraction: 99 gives 100, and 1 gives 1.01 and so 1. The
// two rows with a parent differ because `dimmed` looks at the parent before its own level, whereas
// `doorLock` never asks the parent.
test.each<
  [string, name: string, changes: Record<string, string>, fields: object, text: string | undefined]
>([
  [
    'a dimmer at 99, the highest level, is shown as "100%"',
    "Dining table",
    { SWITCH_MULTILEVEL_Value: "99" },
    {},
    "100%",
  ],
  [
    'a dimmer at level 1 is shown as "1%"',
    "Dining table",
    { SWITCH_MULTILEVEL_Value: "1" },
    {},
    "1%",
  ],
  [
    'a dimmer that is part of another device is shown as "0%" while that device is off',
    "Dining table",
    {},
    { ParentDeviceId: "Garden lights" },
    "0%",
  ],
  [
    "a door lock that is part of another device shows its own state even while that device is off",
    "Front door lock",
    { DOOR_LOCK_DoorLockMode: "0" },
    { ParentDeviceId: "Garden lights" },
    "Unlocked",
  ],
  [
    'a switch with the value 255 is "On"',
    "Garden lights",
    { SWITCH_BINARY_Value: "255" },
    {},
    "On",
  ],
  [
    'a switch that is wired the other way round is "Off" with the value 255',
    "Garden lights",
    { SWITCH_BINARY_Value: "255" },
    { additionalData: '{"reverseSwitch":true}' },
    "Off",
  ],
  [
    "a thermostat's state is the measured temperature",
    "Heating",
    { SENSOR_MULTILEVEL_SensorValue: "300" },
    {},
    "30ºC",
  ],
  [
    'a measured temperature of 85 °C can\'t be true, so a thermostat shows "--"',
    "Heating",
    { SENSOR_MULTILEVEL_SensorValue: "850" },
    {},
    "--",
  ],
  ['a thermostat in mode 0 is "Off"', "Heating", { THERMOSTAT_MODE_Mode: "0" }, {}, "Off"],
  [
    "a lock sensor has no state until it has reported one",
    "LOCK SENSOR-2",
    {},
    { isStateLocked: null },
    undefined,
  ],
  [
    "in the list, a glass break detector has no word for its state",
    "GLASS BREAK DETECTOR-7",
    {},
    {},
    undefined,
  ],
  ["a cloud thermostat's state is the measured temperature", "Basement (EA96)", {}, {}, "20ºC"],
  [
    'a cloud thermostat in the mode "off" is "Off"',
    "Basement (EA96)",
    {},
    { HvacMode: "off" },
    "Off",
  ],
])("%s", async (_title, name, changes, { ...fields }, text) => {
  // The expected temperatures are in Celsius, so the unit is fixed before any state is read.
  panelSettings.set({ Value: { TemperatureUnit: 0 } } as never);
  const home = house.simulator.house();
  const parent = (fields as { ParentDeviceId?: string }).ParentDeviceId;
  // The table gives the parent's name, which is exchanged here for the key that `parentOf` looks
  // up. `fields` is a copy made in the parameter list, so the table's row keeps the name.
  if (parent) Object.assign(fields, { ParentDeviceId: home.device(parent).PkId });
  home.change(name, { ...values(home.device(name), changes), ...fields });
  devicesManager.reset();
  await house.takeDevices();
  // A device without a state gives undefined here, which is what the rows without a text expect.
  // The tone isn't compared.
  expect(getDeviceState(findHeld(name))?.text).toBe(text);
});

/**
 * Both classes are listed, so these devices may report a general value as well as a switch value.
 */
const speaksSwitch = { SUPPORTED_CLASS: "COMMAND_CLASS_BASIC,COMMAND_CLASS_SWITCH_BINARY" };

// The rows settle which value counts. A supported switch value comes first, so 255 wins over a
// general value of 0; then comes the general value; with neither, the device is on. In the last
// row the switch value of 0 is ignored because its class isn't supported.
test.each<[string, values: Record<string, string>, text: string]>([
  ['"Off" if it reports 0 as a switch', { ...speaksSwitch, SWITCH_BINARY_Value: "0" }, "Off"],
  [
    '"On" if it reports 255 as a switch, even if its general value is 0',
    { ...speaksSwitch, SWITCH_BINARY_Value: "255", BASIC_Value: "0" },
    "On",
  ],
  [
    '"Off" if its general value is 0 and it reports nothing as a switch',
    { ...speaksSwitch, BASIC_Value: "0" },
    "Off",
  ],
  ['"On" if it has reported no value', speaksSwitch, "On"],
  [
    '"On" if it reports 0 as a switch but supports no commands for switches',
    { SUPPORTED_CLASS: "COMMAND_CLASS_BASIC", SWITCH_BINARY_Value: "0" },
    "On",
  ],
])("a Z-Wave device of an unknown kind is %s", async (_title, told, text) => {
  const home = house.simulator.house();
  const attributes = Object.entries(told).map(([name, value]) => ({ name, value }));
  // The attributes replace the whole list, unlike with `values`, so no level of the dimmer is left
  // to affect the result. It is called twice, first for a device on its own and then for one with
  // a parent.
  const find = async (ParentDeviceId: number | null) => {
    home.change("Dining table", { subType: 99, attributes, ParentDeviceId });
    devicesManager.reset();
    await house.takeDevices();
    return findHeld("Dining table");
  };
  const device = await find(null);
  expect(getDeviceState(device)?.text).toBe(text);
  // The text, the control's report and `isSwitchedOn` have to agree on the same values.
  expect([onOff.report(device), isSwitchedOn(device)]).toEqual([text === "On", text === "On"]);
  const parent = home.device("Garden lights").PkId;
  // Garden lights is off in the house, so even the rows that expect "On" read "Off" once it is the
  // parent.
  expect(getDeviceState(await find(parent))?.text).toBe("Off");
});

test.each<[string, type: string, classes: string, isSwitch: boolean]>([
  ["smoke detector has neither a state nor a control", "SENSOR_ALARM", "BASIC", false],
  ["meter has neither", "METER_PULSE", "BASIC", false],
  ["wall controller has neither", "WALL_CONTROLLER", "BASIC", false],
  [
    "sensor that can be switched has both",
    "SENSOR_BINARY",
    "BASIC,COMMAND_CLASS_SWITCH_BINARY",
    true,
  ],
  ["sensor with several channels has both", "SENSOR_BINARY", "MULTI_CHANNEL", true],
  ["blind has both", "WINDOW_COVERING", "BASIC", true],
])("another maker's %s", async (_title, type, classes, isSwitch) => {
  // The prefix is added only once, so a second class in the table has to bring its own:
  // "BASIC,COMMAND_CLASS_SWITCH_BINARY" becomes a list of two full names.
  const attributes = [
    { name: "GENERIC_DEVICE_TYPE", value: `GENERIC_TYPE_${type}` },
    { name: "SUPPORTED_CLASS", value: `COMMAND_CLASS_${classes}` },
  ];
  house.simulator.house().change("Dining table", { subType: 99, attributes });
  devicesManager.reset();
  await house.takeDevices();
  const device = findHeld("Dining table");
  // No value is reported here, and a switch without a value counts as on. That is why `isSwitch`
  // is the expected result for both the control and the state.
  expect([controlOf(device) !== undefined, isSwitchedOn(device)]).toEqual([isSwitch, isSwitch]);
  expect(getDeviceState(device)?.text).toBe(isSwitch ? "On" : undefined);
});

test("a Z-Wave device has no connection while its extender or the hub is offline", async () => {
  const home = house.simulator.house();
  hubState.connect({ devices: devicesManager });
  const PanelId = home.device("Garage").panelState?.PanelId;
  // Moves the lock to the Garage extender. Garden lights stays as it is, to show that the
  // extender's connection matters only to its own devices.
  home.change("Front door lock", { PanelId });
  // Sets both connections, passes the hub's state on, and returns the results in the order lock,
  // lights.
  const see = async (isHubOnline: boolean, isExtenderOnline: boolean) => {
    home.setOnline(isHubOnline);
    home.setRepeaterOnline("Garage", isExtenderOnline);
    hubState.updateData(home.hub.state);
    await house.takeDevices();
    return ["Front door lock", "Garden lights"].map((name) => isConnected(findHeld(name)));
  };
  expect(await see(true, true)).toEqual([true, true]);
  expect(await see(true, false)).toEqual([false, true]);
  // An extender that is online doesn't help while the hub is offline, as either one being offline
  // is enough to lose the connection.
  expect(await see(false, true)).toEqual([false, false]);
});

test("a dimmer at level 0 is treated as switched off", async () => {
  const home = house.simulator.house();
  home.change(
    "Dining table",
    values(home.device("Dining table"), { SWITCH_MULTILEVEL_Value: "0" }),
  );
  await house.takeDevices();
  expect(isSwitchedOn(findHeld("Dining table"))).toBe(false);
});
