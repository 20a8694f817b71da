/*
 * Checks which kind of model `devicesParser` picks for a record and what state that model reads
 * from it. `record` fills in a minimal Z-Wave record and `node` adds attributes and parses it, so
 * that a table row holds just what decides its case. Kinds come first, then modules with their
 * endpoints, then troubles, on or off, and temperatures. The parser is one shared instance that
 * remembers modules between tests, so records need distinct keys.
 */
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

/**
 * Isn't reset between tests. The parser keeps the `PkId` of modules it has met, so a key used
 * twice could make a record look like part of another test's module.
 */
let key = 0;
/**
 * The defaults lead to no particular kind: an `Id` other than 0 rules out the hub's own
 * controller, and the sub-type 99 stays 99 if nothing else is recognised. `fields` come last and
 * replace them, `Type` included.
 */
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
/**
 * Differs from `multilevel` just by the colour class in the list, which has to count even though
 * it stands after `COMMAND_CLASS_MARK`.
 */
const colored = {
  ...multilevel,
  SUPPORTED_CLASS: "A,COMMAND_CLASS_MARK,COMMAND_CLASS_SWITCH_COLOR",
};
/**
 * Reports the same colour class as `colored`, so only these three ids can lead to the sub-type 17
 * rather than 257.
 */
const smartDimmer = {
  ...colored,
  MANUFACTURER_SPECIFIC_ManufacturerID: "134",
  MANUFACTURER_SPECIFIC_ProductTypeID: "259",
  MANUFACTURER_SPECIFIC_ProductID: "99",
};

// The columns are the title, the kind's name, the model's sub-type, the attributes and changes to
// the default record. Some rows guard an edge: `additionalData` that isn't JSON must still give a
// plain switch, "constructor" is a property that plain objects inherit and must not pass for a
// known model, and "Mimo" has to win over the generic type of a binary switch, so 258 and not 16.
test.each<[string, string, number, Record<string, string>, Partial<DeviceRecord>?]>([
  [
    "a Z-Wave controller with the id 0",
    "ZWaveController",
    2,
    { GENERIC_DEVICE_TYPE: "GENERIC_TYPE_STATIC_CONTROLLER" },
    { Id: 0 },
  ],
  [
    "a Z-Wave controller with an id other than 0",
    "ZWaveSecondaryController",
    2,
    { GENERIC_DEVICE_TYPE: "GENERIC_TYPE_GENERIC_CONTROLLER" },
  ],
  ["a binary switch", "ZWaveSwitch", 16, binary, { additionalData: "not JSON" }],
  [
    "a binary switch marked as a power strip",
    "ZWavePowerStrip",
    256,
    binary,
    { additionalData: '{"isPowerStrip":true}' },
  ],
  ["a multilevel switch", "ZWaveDimmer", 17, multilevel],
  ["a multilevel switch with colours", "ZWaveLEDBulb", 257, colored, { subType: 17 }],
  ["a model of dimmer that wrongly reports colours", "ZWaveDimmer", 17, smartDimmer],
  ["a thermostat", "ZWaveThermostat", 8, { GENERIC_DEVICE_TYPE: "GENERIC_TYPE_THERMOSTAT" }],
  [
    "an entry control with the sub-type 64",
    "ZWaveDoorLock",
    64,
    { GENERIC_DEVICE_TYPE: "GENERIC_TYPE_ENTRY_CONTROL" },
    { subType: 64 },
  ],
  [
    "a device whose model the app doesn't know",
    "ZWaveUnknown",
    99,
    { RecognizedDeviceType: "constructor" },
  ],
  [
    'a switch that the server calls "Mimo"',
    "ZWaveMIMO",
    258,
    { ...binary, RecognizedDeviceType: "Mimo" },
  ],
  [
    'a device that the server calls "GlassBreakDetector"',
    "ZWaveGlassBreakDetector",
    261,
    { RecognizedDeviceType: "GlassBreakDetector" },
  ],
  [
    'a device that the server calls "GarageDoorController"',
    "ZWaveGarageDoorController",
    262,
    { RecognizedDeviceType: "GarageDoorController" },
  ],
  [
    'a device that the server calls "LockSensor"',
    "ZWaveLockSensor",
    263,
    { RecognizedDeviceType: "LockSensor" },
  ],
])("%s is recognised as %s", (_what, name, subType, values, fields) => {
  const device = node(values, fields);
  expect(device.get("subType")).toBe(subType);
  expect(device.getSubTypeName()).toBe(name);
});

test("each model in `recognizedTypes` is recognised as the kind of device listed there", () => {
  for (const [RecognizedDeviceType, name] of recognizedTypes) {
    const device = node({ RecognizedDeviceType });
    expect(device.getSubTypeName()).toBe(name);
    expect(device).toBeInstanceOf(nodeKinds[name].Model);
  }
});

test("every kind of Z-Wave device that is saved by its model's name is in `recognizedTypes`", () => {
  const known: unknown[] = [...recognizedTypes.values()];
  // `instanceof` needs an instance, so a model is created without a record. Kinds that are saved
  // in another way are left out.
  const unknown = Object.entries(nodeKinds).filter(
    ([name, { Model }]) => new Model() instanceof ModifiableZwaveDevice && !known.includes(name),
  );
  expect(unknown.map(([name]) => name)).toEqual([]);
});

test("a module's inputs and outputs are recognised without the module's record, and come last in the list", () => {
  const root = record({ attributes: entries({ RecognizedDeviceType: "Mimo" }) });
  const endpoint = (GENERIC_DEVICE_TYPE: string) =>
    record({ ParentDeviceId: root.PkId, attributes: entries({ GENERIC_DEVICE_TYPE }) });
  const input = endpoint("GENERIC_TYPE_SENSOR_MULTILEVEL");
  const output = endpoint("GENERIC_TYPE_SWITCH_BINARY");
  const other = record();
  // The input stands before its module here. `parseDevices` takes records without a parent first,
  // so the module is known by the time the input is parsed; in the given order the input would be
  // taken for an ordinary device.
  const parsed = devicesParser.parseDevices([input, root, output, other]);
  expect(parsed.map(({ id }) => id)).toEqual([root, other, input, output].map(({ PkId }) => PkId));
  // Like a later poll that brings an output alone. Its module's key is still remembered from the
  // call before; without that, the output would become an ordinary binary switch.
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

describe("the state in a device's record", () => {
  const lost = { hasSupervisionFault: true };
  const panelState = (state: object) => ({ Type: deviceTypes.SmartRepeater, panelState: state });

  // The offline extender has the battery level 4, not 0 as in the next row, so its trouble comes
  // from being offline. The two rows with the level 2 differ only in mains power. Both controllers
  // have the sub-type 2 and differ in `Id`: 0 is the hub's own.
  test.each<[string, boolean, object]>([
    [
      "a door contact that has lost its connection to the hub has a trouble",
      true,
      { Type: deviceTypes.MagneticContact, ...lost },
    ],
    [
      "a key fob has no permanent connection to the hub, so a lost connection is no trouble",
      false,
      { Type: deviceTypes.KeyFob, ...lost },
    ],
    [
      "a tag has no permanent connection to the hub, so a lost connection is no trouble",
      false,
      { Type: deviceTypes.Tag, ...lost },
    ],
    [
      "a Nest thermostat that is offline has a trouble",
      true,
      { Type: deviceTypes.NestThermostat, IsOnline: false },
    ],
    [
      "a cloud camera that is online has no trouble",
      false,
      { Type: deviceTypes.CameramanagerCamera, Available: true, ...lost },
    ],
    [
      "the hub's own Z-Wave controller is part of the hub, so a lost connection is no trouble",
      false,
      { subType: 2, Id: 0, ...lost },
    ],
    [
      "a second Z-Wave controller that has lost its connection to the hub has a trouble",
      true,
      { subType: 2, Id: 3, ...lost },
    ],
    [
      "an extender that is offline has a trouble",
      true,
      panelState({ IsPanelOffline: true, PanelBatteryLevel: 4 }),
    ],
    ["an extender without a battery has a trouble", true, panelState({ PanelBatteryLevel: 0 })],
    [
      "an extender with a low battery and no mains power has a trouble",
      true,
      panelState({ PanelBatteryLevel: 2, IsMainPowerConnected: false }),
    ],
    [
      "an extender with a low battery but mains power has no trouble",
      false,
      panelState({ PanelBatteryLevel: 2, IsMainPowerConnected: true }),
    ],
  ])("%s", (_title, hasErrors, fields) => {
    expect(devicesParser.parseDeviceType(record(fields)).hasErrors()).toBe(hasErrors);
  });

  // A missing report doesn't mean the same for every kind: a switch then counts as off, but a door
  // lock or an unknown device as on. The value 255 is reversed too, as it turns a switch on but
  // means locked, so off, for a door lock.
  test.each<[string, boolean, Record<string, string>, number?]>([
    ["a switch that hasn't reported yet is off", false, binary],
    ["a switch with the value 255 is on", true, { ...binary, SWITCH_BINARY_Value: "255" }],
    ["a dimmer at its lowest level is on", true, { ...multilevel, SWITCH_MULTILEVEL_Value: "1" }],
    [
      "a bulb with colours at the level 60 is on",
      true,
      { ...colored, SWITCH_MULTILEVEL_Value: "60" },
    ],
    [
      "a bulb with colours at the level 0 is off",
      false,
      { ...colored, SWITCH_MULTILEVEL_Value: "0" },
    ],
    ["a locked door lock counts as off", false, { DOOR_LOCK_DoorLockMode: "255" }, 64],
    ["a door lock that hasn't reported yet counts as on, so as unlocked", true, {}, 64],
    ["a thermostat in the mode 0 is off", false, { THERMOSTAT_MODE_Mode: "0" }, 8],
    ["a Z-Wave device of an unknown kind with the value 0 is off", false, { BASIC_Value: "0" }],
    ["a Z-Wave device of an unknown kind with the value 255 is on", true, { BASIC_Value: "255" }],
    ["a Z-Wave device of an unknown kind that hasn't reported yet counts as on", true, {}],
  ])("%s", (_title, isOn, values, subType = 99) => {
    expect(node(values, { subType }).isDeviceOn()).toBe(isOn);
  });

  // The limit lies between 89 and 90, and `hasSupervisionFault` lifts it. The last two columns are
  // the expected temperatures in Celsius and Fahrenheit, both null if the sensor isn't calibrated.
  test.each([
    ["89 °C is accepted as a measured temperature", 89, false, 89, 192],
    [
      "90 °C means that the sensor isn't calibrated, so the device has no temperature",
      90,
      false,
      null,
      null,
    ],
    [
      '90 °C is kept as the last temperature of an offline device, though it means "not calibrated" otherwise',
      90,
      true,
      90,
      194,
    ],
    [
      "a sensor that reports no temperature is treated as not calibrated",
      undefined,
      false,
      null,
      null,
    ],
  ])("%s", (_title, temperatureLevel, hasSupervisionFault, level, fahrenheit) => {
    const fields = { Type: deviceTypes.SmokeDetector, temperatureLevel, hasSupervisionFault };
    const device = devicesParser.parseDeviceType(record(fields));
    expect(device.getTemperatureLevel()).toBe(level);
    // `false` asks for Fahrenheit, as a whole number: 89 × 9 / 5 + 32 = 192.2 gives 192, and 90
    // gives exactly 194.
    expect(device.getTemperatureLevel(false)).toBe(fahrenheit);
    expect(device.isNotCalibrated()).toBe(level === null);
  });
});
