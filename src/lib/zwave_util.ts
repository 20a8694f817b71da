import Backbone from "backbone";
import { codes } from "@/codes";
import type { AdditionalData, DeviceAttribute, DeviceRecord } from "@/wire/devices";

/** A device model or a record as the server sends it. */
export type DeviceLike = Backbone.Model<Partial<DeviceRecord>> | Partial<DeviceRecord>;

type ManufacturerModel = keyof typeof codes.zwaveManufacturerSpecificDevicesInfo;

const { deviceTypes, irZXT120ConfigurationMethodCodes, subdeviceTypes } = codes;
export const infraredExtenders: ManufacturerModel[] = ["ZXT120", "ZXT120_US", "ZXT120_AU"];
const multiChannel = "COMMAND_CLASS_MULTI_CHANNEL";
const mark = "COMMAND_CLASS_MARK";

export function fieldsOf(device: DeviceLike): Partial<DeviceRecord> {
  return device instanceof Backbone.Model ? device.attributes : device;
}

function findEntry(device: DeviceLike, name: string): DeviceAttribute | undefined {
  return fieldsOf(device).attributes?.find((entry) => entry?.name === name);
}

/** Returns the value as text, also if the server sent a boolean or a number. */
export function getAttributeValue(device: DeviceLike, name: string): string | undefined {
  const value = findEntry(device, name)?.value ?? undefined;
  return value === undefined ? undefined : String(value);
}

/** Changes the attribute in place, without a change event. A missing attribute isn't added. */
export function setAttributeValue(device: DeviceLike, name: string, value: string): void {
  const entry = findEntry(device, name);
  if (entry) entry.value = value;
}

/** Reads the app's own notes on a device. Notes that can't be read count as empty. */
export function readAdditionalData(device: DeviceLike): AdditionalData {
  try {
    return Object(JSON.parse(fieldsOf(device).additionalData || "{}"));
  } catch {
    return {};
  }
}

/**
 * Whether a switch was wired the other way round: then the user sees "on" while the hub reports
 * "off".
 */
export const isReversedSwitch = (device: DeviceLike): boolean =>
  readAdditionalData(device).reverseSwitch === true;

function isManufacturerSpecificDevice(device: DeviceLike, model: ManufacturerModel) {
  const { manufacturerID, productTypeID, productID } =
    codes.zwaveManufacturerSpecificDevicesInfo[model];
  const has = (name: string, id: string) =>
    getAttributeValue(device, `MANUFACTURER_SPECIFIC_${name}`) === id;
  return (
    has("ManufacturerID", manufacturerID) &&
    has("ProductTypeID", productTypeID) &&
    (productID === undefined || has("ProductID", productID))
  );
}

export function isManufacturerSpecificDevices(
  device: DeviceLike,
  models: readonly ManufacturerModel[],
): boolean {
  return models.some((model) => isManufacturerSpecificDevice(device, model));
}

/** An infrared extender that has learned its commands can't switch the fan. */
function isFeatureEnabled(device: DeviceLike, commandClass: string): boolean {
  return !(
    commandClass === "COMMAND_CLASS_THERMOSTAT_FAN_MODE" &&
    isManufacturerSpecificDevices(device, infraredExtenders) &&
    readAdditionalData(device).method === irZXT120ConfigurationMethodCodes.Learning
  );
}

/**
 * Whether the device has a command class. Classes after "COMMAND_CLASS_MARK" don't count, since the
 * device only controls them in other devices. If the list has that mark twice in a row, both are
 * ignored.
 */
export function isFeatureSupported(device: DeviceLike, commandClass: string): boolean {
  if (!isFeatureEnabled(device, commandClass)) return false;
  const classes = (getAttributeValue(device, "SUPPORTED_CLASS") ?? "")
    .replace(`${mark},${mark},`, "")
    .split(",");
  const position = classes.indexOf(commandClass);
  const end = classes.indexOf(mark);
  return position >= 0 && (end < 0 || position < end);
}

/**
 * Finds out what kind a Z-Wave device is from its own attributes, since the record's `subType`
 * isn't reliable.
 */
export function getSubTypeByGenericType(device: DeviceLike): number | null | undefined {
  switch (getAttributeValue(device, "GENERIC_DEVICE_TYPE")) {
    case "GENERIC_TYPE_GENERIC_CONTROLLER":
    case "GENERIC_TYPE_STATIC_CONTROLLER":
      return subdeviceTypes.ZWaveController;
    case "GENERIC_TYPE_SWITCH_BINARY":
      return readAdditionalData(device).isPowerStrip === true
        ? subdeviceTypes.ZWavePowerStrip
        : subdeviceTypes.ZWaveSwitch;
    case "GENERIC_TYPE_SWITCH_MULTILEVEL":
      return hasColor(device) ? subdeviceTypes.ZWaveLEDBulb : subdeviceTypes.ZWaveDimmer;
    case "GENERIC_TYPE_THERMOSTAT":
      return subdeviceTypes.ZWaveThermostat;
    default:
      return fieldsOf(device).subType;
  }
}

function hasColor(device: DeviceLike): boolean {
  const classes = getAttributeValue(device, "SUPPORTED_CLASS") ?? "";
  return (
    classes.includes("COMMAND_CLASS_SWITCH_COLOR") &&
    !isManufacturerSpecificDevice(device, "AEOTEC_SmartDimmer6")
  );
}

export function isNotMultiChannelDeviceOfSubType(
  device: DeviceLike,
  subTypeName: keyof typeof subdeviceTypes,
): boolean {
  const { Type, subType } = fieldsOf(device);
  return (
    Type === deviceTypes.ZWave &&
    subType === subdeviceTypes[subTypeName] &&
    !isFeatureSupported(device, multiChannel)
  );
}

export function isRegularMultiChannelDevice(device: DeviceLike): boolean {
  return (
    isFeatureSupported(device, multiChannel) &&
    fieldsOf(device).subType !== subdeviceTypes.ZWavePowerStrip
  );
}

/** Whether this is the controller of the hub itself or of a repeater. */
export function isMainZWaveController(device: DeviceLike): boolean {
  const { Type, subType, Id } = fieldsOf(device);
  return Type === deviceTypes.ZWave && subType === subdeviceTypes.ZWaveController && Id === 0;
}
