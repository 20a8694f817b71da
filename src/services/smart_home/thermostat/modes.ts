import { codes } from "@/codes";
import {
  type DeviceLike,
  getAttributeValue,
  infraredExtenders,
  isFeatureSupported,
  isManufacturerSpecificDevices,
  readAdditionalData,
} from "@/lib/zwave_util";

const {
  irZXT120ConfigurationMethodCodes,
  thermostatFanMap,
  thermostatModeMap,
  thermostatSetPointTypeMap,
} = codes;

/** The mask for off, heat, cool and dry air: all that an infrared extender can learn. */
const learnableModes = "1793";

const features = {
  mode: "COMMAND_CLASS_THERMOSTAT_MODE",
  fan: "COMMAND_CLASS_THERMOSTAT_FAN_MODE",
  setPoint: "COMMAND_CLASS_THERMOSTAT_SETPOINT",
  sensor: "COMMAND_CLASS_SENSOR_MULTILEVEL",
} as const;

export function supports(device: DeviceLike, feature: keyof typeof features): boolean {
  return isFeatureSupported(device, features[feature]);
}

export function isInfraredExtender(device: DeviceLike): boolean {
  return isManufacturerSpecificDevices(device, infraredExtenders);
}

/** Whether the device is an infrared extender that knows only what the user taught it. */
export function isLearningExtender(device: DeviceLike): boolean {
  const { Learning } = irZXT120ConfigurationMethodCodes;
  return isInfraredExtender(device) && readAdditionalData(device).method === Learning;
}

/**
 * Bit n stands for code n. A mask has up to four bytes. The thermostat sends the lowest one first,
 * but the hub reads it as the highest one.
 */
export function calculateBitmask(text: string): number {
  let mask = 0;
  for (let rest = Number.parseInt(text, 10) >>> 0; rest; rest >>>= 8) {
    mask = (mask << 8) | (rest & 255);
  }
  return mask;
}

/**
 * Returns the codes in a mask, in the table's order and without "Off". A mask without any of the
 * codes means all of them.
 */
function getSupportedModesByBitmask(
  text: string | undefined,
  table: Readonly<Record<string, number>>,
): number[] {
  if (!text) return [];
  const mask = calculateBitmask(text);
  const entries = Object.entries(table);
  const supported = entries.filter(([, code]) => code >= 0 && mask & (1 << code));
  return (supported.length ? supported : entries)
    .filter(([name]) => name !== "Off")
    .map(([, code]) => code);
}

export function getSupportedThermostatModes(device: DeviceLike): number[] {
  const reported = getAttributeValue(device, "THERMOSTAT_MODE_BitMask");
  const mask = isLearningExtender(device) ? learnableModes : reported;
  return getSupportedModesByBitmask(mask, thermostatModeMap);
}

export function getSupportedThermostatFanModes(device: DeviceLike): number[] {
  const mask = getAttributeValue(device, "THERMOSTAT_FAN_MODE_BitMask");
  return getSupportedModesByBitmask(mask, thermostatFanMap);
}

/**
 * Whether a temperature can be set in this mode, or for this set-point type if the device has no
 * modes.
 */
export function isTemperatureSupportedInCurrentSetPointType(
  device: DeviceLike,
  { mode, setPointType }: { mode: number; setPointType: number },
): boolean {
  const mask = getAttributeValue(device, "THERMOSTAT_SETPOINT_BitMask");
  if (!mask) return true;
  const code = supports(device, "mode") ? mode : setPointType;
  return (
    getSupportedModesByBitmask(mask, thermostatSetPointTypeMap).includes(code) ||
    hasSetPointAtPlace(mask, code)
  );
}

/**
 * For most thermostats, bit n of the mask stands for the nth type of the list, not for type n. Since
 * nothing tells which ones they are, both are accepted.
 */
function hasSetPointAtPlace(mask: string, code: number): boolean {
  const types: number[] = Object.values(thermostatSetPointTypeMap);
  const place = types.indexOf(code) + 1;
  return place > 0 && (calculateBitmask(mask) & (1 << place)) !== 0;
}

/**
 * Returns the code after the current one; the first follows the last. An unsupported current code
 * is treated as the first.
 */
export function getNextMode(supported: number[], current: number): number | undefined {
  return supported[(Math.max(supported.indexOf(current), 0) + 1) % supported.length];
}
