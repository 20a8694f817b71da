/*
 * Makes a set of sample devices for a hub, one from each builder. The builders use the same
 * constructors as real devices, so the samples get the usual defaults, and then `modifyDevice`
 * replaces their ids and marks their names. The id counters belong to the module, so repeated
 * calls and different hubs get different ids. The hub is only read: its clock, settings, devices
 * and first member go into the samples, but the caller has to add them.
 */
import type { DeviceRecord } from "../src/wire/devices";
import { newDevice, newRepeater, newZwave } from "./devices";
import type { Hub } from "./hub";

/**
 * For a hub without members, both fields are `undefined`.
 */
const ofFirstUser = ({ members: [member] }: Hub) => ({
  owner: member?.id,
  userName: member?.account.name,
});

/**
 * The position in the list becomes the component id: 255 gets id 2 and 120 gets id 3.
 */
const colors = [0, 0, 255, 120, 0].map((value, colorComponentId) => ({ colorComponentId, value }));
/**
 * Two samples share these values. That does no harm, since `newZwave` copies them into new
 * attribute objects for each device.
 */
const plug = { GENERIC_DEVICE_TYPE: "GENERIC_TYPE_SWITCH_BINARY", SWITCH_BINARY_Value: "0" };
const reverseSwitch = { additionalData: JSON.stringify({ reverseSwitch: false }) };

/**
 * Null replaces the levels 5, 90 and 21 that `newDevice` would otherwise fill in.
 */
const withoutMeters = { rfLevel: null, batteryLevel: null, temperatureLevel: null };

/** Each function returns a sample of one kind of device. */
export const builders = {
  getMagnetJson: (hub) =>
    newDevice(hub, "contact", "Main Door Magnet", {
      dayPartition: true,
      nightPartition: true,
      securityMode: 8,
    }),
  // Null replaces the `false` that motion detectors get by default.
  getPIRJson: (hub) =>
    newDevice(hub, "motion", "Kitchen PIR", { dayPartition: true, petImmune: null }),
  getSirenJson: (hub) => newDevice(hub, "siren", "Siren-1"),
  // The flag and the level are independent fields, so a sample with a weak battery has to set
  // both.
  getIPDJson: (hub) =>
    newDevice(hub, "camera", "Entrance Photo Detector", {
      securityMode: 16,
      hasLowBattery: true,
      batteryLevel: 30,
    }),
  getFloodDetectorJson: (hub) => newDevice(hub, "water", "Bath Flood Detector"),
  getSmokeDetectorJson: (hub) =>
    newDevice(hub, "smoke", "Kitchen Smoke Detector", { hasSupervisionFault: true }),
  getKeyFobJson: (hub) =>
    newDevice(hub, "keyFob", `${ofFirstUser(hub).userName} Keyfob`, ofFirstUser(hub)),
  getTagReaderJson: (hub) => newDevice(hub, "tagReader", "TagReader-1", { rfLevel: 0 }),
  getTagJson: (hub) =>
    newDevice(hub, "tag", "Tag-1", {
      ...ofFirstUser(hub),
      accessCode: "2580",
      serialNumber: "04A1B2C3D4E5F6FF",
    }),
  // `additionalData` holds JSON text, not an object, so it has to be stringified here.
  getUTJson: (hub) =>
    newDevice(hub, "transmitter", "U.T-1", {
      additionalData: JSON.stringify({
        isNormallyOpen: true,
        isPulseDevice: true,
        utDeviceType: 3,
      }),
    }),
  // The number becomes the repeater's own panel id and serial number. The sample's `PanelId` is
  // still that of the hub.
  getRepeaterJson: (hub) => newRepeater(hub, "Repeater-1", 10_000_999),
  // Unlike the controller that `addZwaveController` adds, this one doesn't keep the id 0:
  // `modifyDevice` gives it a new one.
  getZwaveControllerJson: (hub) =>
    newZwave(hub, "Z-WAVE® CONTROLLER-999", 2, "BASIC", {
      GENERIC_DEVICE_TYPE: "GENERIC_TYPE_STATIC_CONTROLLER",
      CONTROLLER_IS_REAL_PRIMARY: "True",
      HOME_ID: "3735928559",
      NETWORK_UPDATE_STATUS: "Done",
      NETWORK_UPDATE_STATUS_FAILED_DEVICES: "",
    }),
  getZwaveRGBLedBulbJson: (hub) =>
    newZwave(hub, "Kids RGB Led Bulb", 17, "BASIC SWITCH_MULTILEVEL SWITCH_COLOR", {
      GENERIC_DEVICE_TYPE: "GENERIC_TYPE_SWITCH_MULTILEVEL",
      SWITCH_MULTILEVEL_Value: "60",
      "COMMAND_CLASS_SWITCH_COLOR.SWITCH_COLOR_REPORT": JSON.stringify(colors),
    }),
  getZwavePlugSwitchJson: (hub) =>
    newZwave(hub, "Fan Plug Switch", 16, "BASIC SWITCH_BINARY", plug, reverseSwitch),
  getZwaveBulbSwitchJson: (hub) =>
    newZwave(hub, "Parents Bulb Switch", 16, "BASIC SWITCH_BINARY", plug, reverseSwitch),
  // The first record holds node attributes, which become a list of names and values. The second
  // sets fields of the device itself, here the state of the lock.
  getZwaveLockSensorJson: (hub) =>
    newZwave(
      hub,
      "LOCK SENSOR-2",
      263,
      "BASIC BATTERY CONFIGURATION",
      { RecognizedDeviceType: "LockSensor" },
      { lockedPosition: "Horizontal", isStateLocked: false },
    ),
  // Attribute values are text even where they look like numbers. The 96 in `additionalData` is the
  // same number as the configuration value "096", so change both together.
  getZwaveZXT120ThermostatJson: (hub) =>
    newZwave(
      hub,
      "A/C IR Thermostat",
      8,
      "BASIC THERMOSTAT_MODE THERMOSTAT_FAN_MODE THERMOSTAT_SETPOINT SENSOR_MULTILEVEL CONFIGURATION",
      {
        GENERIC_DEVICE_TYPE: "GENERIC_TYPE_THERMOSTAT",
        MANUFACTURER_SPECIFIC_ManufacturerID: "21076",
        MANUFACTURER_SPECIFIC_ProductTypeID: "257",
        MANUFACTURER_SPECIFIC_ProductID: "33655",
        CONFIGURATION_ParameterNumber: "27",
        CONFIGURATION_Size: "2",
        CONFIGURATION_ConfigurationValue: "096",
        THERMOSTAT_MODE_Mode: "2",
        THERMOSTAT_MODE_BitMask: "26369",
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
    ),
  getZwaveDimmerJson: (hub) =>
    newZwave(hub, "SWITCH MULTILEVEL-2", 17, "BASIC SWITCH_MULTILEVEL", {
      GENERIC_DEVICE_TYPE: "GENERIC_TYPE_SWITCH_MULTILEVEL",
      SWITCH_MULTILEVEL_Value: "0",
    }),
  getZwaveDoorlockJson: (hub) =>
    newZwave(hub, "ENTRY CONTROL-2", 64, "BASIC DOOR_LOCK BATTERY", {
      GENERIC_DEVICE_TYPE: "GENERIC_TYPE_ENTRY_CONTROL",
      DOOR_LOCK_DoorLockMode: "0",
    }),
  // The broken state is a field of the device, not an attribute, so it goes into the last
  // argument.
  getZwaveGlassBreakJson: (hub) =>
    newZwave(
      hub,
      "GLASS BREAK DETECTOR-7",
      261,
      "BASIC BATTERY SENSOR_ALARM",
      { RecognizedDeviceType: "GlassBreakDetector" },
      { glassBreakBrokenState: true },
    ),
  getZwaveGarageDoorJson: (hub) =>
    newZwave(hub, "GARAGE DOOR CONTROLLER-8", 262, "BASIC BARRIER_OPERATOR", {
      RecognizedDeviceType: "GarageDoorController",
      IsSuspended: "False",
      IsPreSuspended: "False",
      "COMMAND_CLASS_BARRIER_OPERATOR.BARRIER_OPERATOR_REPORT": JSON.stringify([{ state: 0 }]),
    }),
  // Nothing converts between the scales, so each temperature is given in both, with Fahrenheit
  // rounded: 21 °C is 69.8 °F, given as 70. Keep the pairs in step when you change one.
  // `modifyDevice` replaces the `NestId`.
  getNestJson: (hub) =>
    newDevice(hub, "nest", "Basement (EA96)", {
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
    }),
  getSecurityTransmitterJson: (hub) => newDevice(hub, "securityTransmitter", "Cellar U.T"),
  getCloudCameraJson: (hub) =>
    newDevice(hub, "cloudCamera", "Garden HD Camera", {
      ...withoutMeters,
      CameraId: "camera-1",
      Available: true,
      ExternalAvailable: true,
      AddStatus: "Active",
      ZoneProfile: "Custom",
      FirmwareVersion: "4.7.2",
      SupportsWirelessMode: true,
      Ssid: "Home",
      Model: "HD-220",
      MacAddress: "00:1B:44:11:3A:B7",
    }),
  getHdCameraJson: (hub) =>
    newDevice(hub, "hdCamera", "Porch HD Camera", {
      ...withoutMeters,
      Uid: "ABCD-123456-EFGHI",
      MacAddress: "00:1B:44:11:3A:B8",
    }),
} satisfies Record<string, (hub: Hub) => DeviceRecord>;

/**
 * The counters start well above those of `newDevice`, which begin at 1 for `Id` and at 10,001 for
 * `PkId`, so that samples don't clash with the devices of a small hub. They are never reset: with
 * 25 builders, the first call uses the ids 500 to 524 and the second starts at 525.
 */
let nextId = 500;
let nextPkId = 50_000;

/** Gives a sample ids of its own and a name that marks it as a sample. */
function modifyDevice(hub: Hub, device: DeviceRecord) {
  const Name = `(Debug) ${device.Name}`;
  // The builders' own ids won't do. `newDevice` counts only devices that are in the hub, so
  // samples of the same type, such as the two switches, would all get the same `Id`.
  Object.assign(device, { Id: nextId, PkId: nextPkId, PanelId: hub.id, Name });
  // Must come before the counter moves on, so that the number matches the `Id` just given.
  if (device.NestId) device.NestId = `thermostat-${nextId}`;
  nextId += 1;
  nextPkId += 1;
  return device;
}

/** Returns new samples of all kinds. They aren't added to the hub yet. */
export function getDebugDevices(hub: Hub) {
  // The samples come in the order in which the builders are written above.
  return Object.values(builders).map((build) => modifyDevice(hub, build(hub)));
}
