import { beforeEach, describe, expect, test, vi } from "vitest";
import { codes } from "@/codes";
import { recognizedTypes } from "@/codes/devices";
import type { DeviceRecord } from "@/wire/devices";
import { devicesParser } from "./devices_parser";
import { nodeKinds } from "./kinds";
import { ModifiableZwaveDevice } from "./kinds/modifiable_zwave_device";

const { deviceTypes, subdeviceTypes } = codes;

const entries = (values: Record<string, string>) =>
  Object.entries(values).map(([name, value]) => ({ name, value }));

let key = 0;
const record = (fields: Partial<DeviceRecord> = {}) => {
  key += 1;
  return { PkId: key, Id: 5, Type: deviceTypes.ZWave, subType: 99, ...fields } as DeviceRecord;
};
const node = (values: Record<string, string>, fields: Partial<DeviceRecord> = {}) =>
  devicesParser.parseDeviceType(record({ attributes: entries(values), ...fields }));

beforeEach(() => {
  vi.spyOn(console, "log").mockImplementation(() => {});
});

const binary = { GENERIC_DEVICE_TYPE: "GENERIC_TYPE_SWITCH_BINARY" };
const multilevel = { GENERIC_DEVICE_TYPE: "GENERIC_TYPE_SWITCH_MULTILEVEL" };
const colored = {
  ...multilevel,
  SUPPORTED_CLASS: "A,COMMAND_CLASS_MARK,COMMAND_CLASS_SWITCH_COLOR",
};
const smartDimmer = {
  ...colored,
  MANUFACTURER_SPECIFIC_ManufacturerID: "134",
  MANUFACTURER_SPECIFIC_ProductTypeID: "259",
  MANUFACTURER_SPECIFIC_ProductID: "99",
};

test.each<[string, number, Record<string, string>, Partial<DeviceRecord>?]>([
  ["ZWaveController", 2, { GENERIC_DEVICE_TYPE: "GENERIC_TYPE_STATIC_CONTROLLER" }, { Id: 0 }],
  ["ZWaveSecondaryController", 2, { GENERIC_DEVICE_TYPE: "GENERIC_TYPE_GENERIC_CONTROLLER" }],
  ["ZWaveSwitch", 16, binary, { additionalData: "not JSON" }],
  ["ZWavePowerStrip", 256, binary, { additionalData: '{"isPowerStrip":true}' }],
  ["ZWaveDimmer", 17, multilevel],
  ["ZWaveLEDBulb", 257, colored, { subType: 17 }],
  ["ZWaveDimmer", 17, smartDimmer],
  ["ZWaveThermostat", 8, { GENERIC_DEVICE_TYPE: "GENERIC_TYPE_THERMOSTAT" }],
  ["ZWaveDoorLock", 64, { GENERIC_DEVICE_TYPE: "GENERIC_TYPE_ENTRY_CONTROL" }, { subType: 64 }],
  ["ZWaveUnknown", 99, { RecognizedDeviceType: "constructor" }],
  ["ZWaveMIMO", 258, { ...binary, RecognizedDeviceType: "Mimo" }],
  ["ZWaveGlassBreakDetector", 261, { RecognizedDeviceType: "GlassBreakDetector" }],
  ["ZWaveGarageDoorController", 262, { RecognizedDeviceType: "GarageDoorController" }],
  ["ZWaveLockSensor", 263, { RecognizedDeviceType: "LockSensor" }],
])("a Z-Wave node that is a %s has the sub-type %i", (name, subType, values, fields) => {
  const device = node(values, fields);
  expect(device.get("subType")).toBe(subType);
  expect(device.getSubTypeName()).toBe(name);
});

test("a model that the server knows is of the kind that it stands beside", () => {
  for (const [RecognizedDeviceType, name] of recognizedTypes) {
    const device = node({ RecognizedDeviceType });
    expect(device.getSubTypeName()).toBe(name);
    expect(device).toBeInstanceOf(nodeKinds[name].Model);
  }
});

test("the server knows every kind that it changes by name", () => {
  const known: unknown[] = [...recognizedTypes.values()];
  const unknown = Object.entries(nodeKinds).filter(
    ([name, { Model }]) => new Model() instanceof ModifiableZwaveDevice && !known.includes(name),
  );
  expect(unknown.map(([name]) => name)).toEqual([]);
});

test("devices come before their endpoints, and a module's endpoints are known without it", () => {
  const root = record({ attributes: entries({ RecognizedDeviceType: "Mimo" }) });
  const endpoint = (GENERIC_DEVICE_TYPE: string) =>
    record({ ParentDeviceId: root.PkId, attributes: entries({ GENERIC_DEVICE_TYPE }) });
  const input = endpoint("GENERIC_TYPE_SENSOR_MULTILEVEL");
  const output = endpoint("GENERIC_TYPE_SWITCH_BINARY");
  const other = record();
  const parsed = devicesParser.parseDevices([input, root, output, other]);
  expect(parsed.map(({ id }) => id)).toEqual([root, other, input, output].map(({ PkId }) => PkId));
  const [alone] = devicesParser.parseDevices([endpoint("GENERIC_TYPE_SWITCH_BINARY")]);
  expect([...parsed, alone].map((device) => device?.get("subType"))).toEqual([
    subdeviceTypes.ZWaveMIMO,
    99,
    subdeviceTypes.ZWaveMIMOInput,
    subdeviceTypes.ZWaveMIMOOutput,
    subdeviceTypes.ZWaveMIMOOutput,
  ]);
  expect(parsed[0]?.get("enabledForRules")).toBe(false);
  expect(parsed[2]?.get("enabledForShortcuts")).toBe(false);
});

describe("what a device tells of itself", () => {
  const lost = { hasSupervisionFault: true };
  const panelState = (state: object) => ({ Type: deviceTypes.SmartRepeater, panelState: state });

  test.each<[string, boolean, object]>([
    ["a contact that lost its hub", true, { Type: deviceTypes.MagneticContact, ...lost }],
    ["a key fob", false, { Type: deviceTypes.KeyFob, ...lost }],
    ["a tag", false, { Type: deviceTypes.Tag, ...lost }],
    ["an outside thermostat offline", true, { Type: deviceTypes.NestThermostat, IsOnline: false }],
    [
      "a cloud camera online",
      false,
      { Type: deviceTypes.CameramanagerCamera, Available: true, ...lost },
    ],
    ["the hub's Z-Wave controller", false, { subType: 2, Id: 0, ...lost }],
    ["another Z-Wave node", true, { subType: 2, Id: 3, ...lost }],
    ["a repeater offline", true, panelState({ IsPanelOffline: true, PanelBatteryLevel: 4 })],
    ["a repeater without battery", true, panelState({ PanelBatteryLevel: 0 })],
    [
      "a repeater, low, on battery",
      true,
      panelState({ PanelBatteryLevel: 2, IsMainPowerConnected: false }),
    ],
    [
      "a repeater, low, on mains",
      false,
      panelState({ PanelBatteryLevel: 2, IsMainPowerConnected: true }),
    ],
  ])("%s: trouble %s", (_name, hasErrors, fields) => {
    expect(devicesParser.parseDeviceType(record(fields)).hasErrors()).toBe(hasErrors);
  });

  test.each<[string, boolean, Record<string, string>, number?]>([
    ["a switch that said nothing yet", false, binary],
    ["a switch", true, { ...binary, SWITCH_BINARY_Value: "255" }],
    ["a dimmer", true, { ...multilevel, SWITCH_MULTILEVEL_Value: "1" }],
    ["a bulb with colours", true, { ...colored, SWITCH_MULTILEVEL_Value: "60" }],
    ["the same bulb, dark", false, { ...colored, SWITCH_MULTILEVEL_Value: "0" }],
    ["a locked door", false, { DOOR_LOCK_DoorLockMode: "255" }, 64],
    ["a door that said nothing yet", true, {}, 64],
    ["a heating that is off", false, { THERMOSTAT_MODE_Mode: "0" }, 8],
    ["another node", false, { BASIC_Value: "0" }],
    ["another node that is on", true, { BASIC_Value: "255" }],
    ["another node that said nothing", true, {}],
  ])("%s: on %s", (_name, isOn, values, subType = 99) => {
    expect(node(values, { subType }).isDeviceOn()).toBe(isOn);
  });

  test.each([
    [89, false, 89],
    [90, false, null],
    [90, true, 90],
    [undefined, false, null],
  ])("%s degrees with a fault %s read as %s", (temperatureLevel, hasSupervisionFault, level) => {
    const fields = { Type: deviceTypes.SmokeDetector, temperatureLevel, hasSupervisionFault };
    const device = devicesParser.parseDeviceType(record(fields));
    expect(device.getTemperatureLevel()).toBe(level);
    expect(device.isNotCalibrated()).toBe(level === null);
  });
});
