/*
 * Adds samples of less common devices to the hub that is passed in, changing it in place. Each
 * goes through `addDevice` or `addZwave`; the module comes last among the Z-Wave devices, because
 * its channels need the `PkId` that its own record gets first. Z-Wave attributes are text, so
 * numbers and flags are quoted, and whole reports are JSON inside a string. The two constants are
 * turned into such text at every use, so hubs don't share their arrays.
 */
import { addDevice, addZwave } from "./devices";
import type { Hub } from "./hub";

/**
 * The position in the list becomes the component's id, so the order matters: the third number
 * gives `{ colorComponentId: 2, value: 255 }`.
 */
const colors = [0, 0, 255, 120, 0].map((value, colorComponentId) => ({ colorComponentId, value }));

/** Both inputs react between 1 and 16, as they are delivered. */
const inputSettings = [3, 9].flatMap((start) =>
  [[192], [5, 160], [3, 224], [15, 255], [15, 255]].map((configurationValue, offset) => ({
    parameterNumber: start + offset,
    properties1: { size: configurationValue.length, reserved: 0 },
    configurationValue,
  })),
);

/** One of each kind that few houses have, so that every screen has something to show. */
export function addSpecialDevices(hub: Hub) {
  addDevice(hub, "tagReader", "Garden gate reader", { isOutdoorMode: true, doorBellEnabled: true });
  // `additionalData` is a string field, so its object has to be turned into JSON first.
  addDevice(hub, "transmitter", "Cellar flood transmitter", {
    additionalData: JSON.stringify({ isNormallyOpen: true, isPulseDevice: true, utDeviceType: 3 }),
  });

  addZwave(hub, "Kids' colour bulb", 17, "BASIC SWITCH_MULTILEVEL SWITCH_COLOR", {
    GENERIC_DEVICE_TYPE: "GENERIC_TYPE_SWITCH_MULTILEVEL",
    SWITCH_MULTILEVEL_Value: "60",
    "COMMAND_CLASS_SWITCH_COLOR.SWITCH_COLOR_REPORT": JSON.stringify(colors),
  });
  // A precision of 0 means no decimals, so the setpoint "24" is 24 and the sensor's "26" is 26.
  addZwave(
    hub,
    "Air conditioner",
    8,
    "BASIC THERMOSTAT_MODE THERMOSTAT_FAN_MODE THERMOSTAT_SETPOINT SENSOR_MULTILEVEL CONFIGURATION",
    {
      GENERIC_DEVICE_TYPE: "GENERIC_TYPE_THERMOSTAT",
      MANUFACTURER_SPECIFIC_ManufacturerID: "21076",
      MANUFACTURER_SPECIFIC_ProductTypeID: "257",
      MANUFACTURER_SPECIFIC_ProductID: "33655",
      THERMOSTAT_MODE_Mode: "2",
      THERMOSTAT_MODE_BitMask: "359",
      THERMOSTAT_FAN_MODE_FanMode: "1",
      THERMOSTAT_FAN_MODE_BitMask: "43",
      THERMOSTAT_SETPOINT_BitMask: "6",
      THERMOSTAT_SETPOINT_SetpointType: "2",
      THERMOSTAT_SETPOINT_Value: "24",
      THERMOSTAT_SETPOINT_Precision: "0",
      THERMOSTAT_SETPOINT_Scale: "0",
      SENSOR_MULTILEVEL_SensorValue: "26",
      SENSOR_MULTILEVEL_Precision: "0",
      SENSOR_MULTILEVEL_Scale: "0",
    },
    { additionalData: JSON.stringify({ isConfigured: true, method: 0, value: 96 }) },
  );
  // The last argument holds fields of the device record, apart from the Z-Wave attributes before
  // it.
  addZwave(
    hub,
    "Terrace glass",
    64,
    "BASIC BATTERY SENSOR_ALARM",
    { RecognizedDeviceType: "GlassBreakDetector" },
    { glassBreakBrokenState: true },
  );
  addZwave(
    hub,
    "Cellar lock",
    64,
    "BASIC BATTERY CONFIGURATION",
    { RecognizedDeviceType: "LockSensor" },
    { lockedPosition: "Horizontal", isStateLocked: false },
  );
  // "False" is text here, and a non-empty string is truthy in JavaScript, so code that reads it
  // has to compare it with a string.
  addZwave(hub, "Garage door", 64, "BASIC BARRIER_OPERATOR", {
    RecognizedDeviceType: "GarageDoorController",
    IsSuspended: "False",
    IsPreSuspended: "False",
    "COMMAND_CLASS_BARRIER_OPERATOR.BARRIER_OPERATOR_REPORT": JSON.stringify([{ state: 0 }]),
  });
  addModule(hub);

  hub.externalParties.Nest = { Home: { NestName: "Town house", AwayState: "Home" } };
  // Both units are stored as whole numbers and have to be changed together: 21 °C is 69.8 °F, kept
  // as 70.
  addDevice(hub, "nest", "Basement", {
    NestId: "thermostat-1",
    NestName: "Basement (EA96)",
    HomeId: "home-1",
    CanCool: true,
    CanHeat: true,
    HasFan: true,
    FanTimerActive: false,
    HasLeaf: true,
    HvacMode: "heat",
    AmbientTemperatureC: 20,
    AmbientTemperatureF: 68,
    TargetTemperatureC: 21,
    TargetTemperatureF: 70,
    TargetTemperatureLowC: 18,
    TargetTemperatureLowF: 64,
    TargetTemperatureHighC: 24,
    TargetTemperatureHighF: 75,
  });
}

/** A module with two inputs and two relay outputs. */
function addModule(hub: Hub) {
  // The report lists ten settings, parameters 3 to 7 for one input and 9 to 13 for the other. For
  // example, `[5, 160]` has offset 1, so it becomes parameters 4 and 10, each with size 2.
  const module = addZwave(
    hub,
    "Greenhouse module",
    16,
    "BASIC MULTI_CHANNEL CONFIGURATION",
    {
      RecognizedDeviceType: "Mimo",
      GENERIC_DEVICE_TYPE: "GENERIC_TYPE_SWITCH_BINARY",
      "COMMAND_CLASS_CONFIGURATION.CONFIGURATION_REPORT": JSON.stringify(inputSettings),
    },
    { additionalData: JSON.stringify({ isFirstTimeSetOutputConfigurationsValues: true }) },
  );
  // Both inputs share this very object, and the loop below recognises them by identity. A copy
  // with equal contents would be taken for an output.
  const input = { GENERIC_DEVICE_TYPE: "GENERIC_TYPE_SENSOR_MULTILEVEL" };
  const output = { GENERIC_DEVICE_TYPE: "GENERIC_TYPE_SWITCH_BINARY", SWITCH_BINARY_Value: "0" };
  const channels = { "Soil moisture": input, "Water level": input, Pump: output, Vent: output };
  // The outer `entries` numbers the channels in the order they are written: "Soil moisture" gets
  // `Id` 1 and "Vent" 4.
  for (const [index, [name, values]] of Object.entries(channels).entries()) {
    const isInput = values === input;
    // Channels point to the module's `PkId`, not its `Id`, since `removeNode` finds a node's
    // endpoints that way.
    addZwave(hub, name, 16, isInput ? "SENSOR_MULTILEVEL" : "SWITCH_BINARY", values, {
      Id: index + 1,
      ParentDeviceId: module.PkId,
    });
  }
}
