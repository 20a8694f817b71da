import { getAttributeValue } from "@/lib/zwave_util";
import type { Device } from "@/services/devices/device";
import { colorAction, namedAction, packedAction } from "@/services/smart_home/zwave/actions";
import type { ZwaveAction } from "@/wire/zwave";

/**
 * The Z-Wave reports and commands in rules. The hub compares a report character by character with
 * what its devices send. So spaces, the order of keys, and whether a value is a text or a number
 * make a difference.
 */

/** Warm white, cold white, red, green and blue, 0 to 255 each. */
export type BulbColor = readonly [number, number, number, number, number];

const entry = (className: string, name: string, values: Record<string, string | number>) =>
  namedAction(`COMMAND_CLASS_${className}`, name, values);
const textEntry = (className: string, name: string, text: string) =>
  packedAction(`COMMAND_CLASS_${className}`, name, text, "Value");

/** Returns the value that means "on" for a switch: 99 if it works with levels, otherwise 255. */
export function getFullValue(device: Device): 99 | 255 {
  const kind = getAttributeValue(device, "GENERIC_DEVICE_TYPE");
  const isMultilevel =
    !device.isMultiChannelEndpoint() &&
    getAttributeValue(device, "SUPPORTED_CLASS")?.includes("COMMAND_CLASS_SWITCH_MULTILEVEL") &&
    kind !== undefined &&
    kind !== "GENERIC_TYPE_SWITCH_BINARY";
  return isMultilevel ? 99 : 255;
}

function switchEntry(device: Device, name: "REPORT" | "SET", key: string, isOn: boolean) {
  const full = getFullValue(device);
  const kind = full === 99 ? "SWITCH_MULTILEVEL" : "SWITCH_BINARY";
  return entry(kind, `${kind}_${name}`, { [key]: isOn ? full : 0 });
}

export const switchReport = (device: Device, isOn: boolean) =>
  switchEntry(device, "REPORT", "Value", isOn);

export const switchCommand = (device: Device, isOn: boolean) =>
  device.isMultiChannelEndpoint()
    ? endpointCommand(device.get("Id"), isOn)
    : switchEntry(device, "SET", "Switch Value", isOn);

/** Returns the command for one half of a timed or random action. */
export const timedSwitchCommand = (device: Device, isOn: boolean) =>
  device.isMultiChannelEndpoint()
    ? endpointCommand(device.get("Id"), isOn)
    : entry("SWITCH_BINARY", "SWITCH_BINARY_SET", { "Switch Value": isOn ? "255" : "00" });

/**
 * Returns the command for an outlet of a power strip or an output of a module, given by its number
 * there.
 */
export const endpointCommand = (destinationEndPoint: number | undefined, isOn: boolean) =>
  textEntry(
    "MULTI_CHANNEL_V4",
    "MULTI_CHANNEL_CMD_ENCAP",
    JSON.stringify({
      properties1: { sourceEndPoint: 0, res: 0 },
      properties2: { destinationEndPoint, bitAddress: 0 },
      commandClass: 37,
      command: 1,
      parameter: [isOn ? 255 : 0],
    }),
  );

export const dimmerCommand = (Value: number | string, duration: number | string) =>
  entry("SWITCH_MULTILEVEL", "SWITCH_MULTILEVEL_SET", { Value, "Dimming Duration": duration });

export function bulbCommands(color: BulbColor, level: number): ZwaveAction[] {
  const components = color.map((value, colorComponentId) => ({ colorComponentId, value }));
  return [colorAction(JSON.stringify(components)), dimmerCommand(level, 0)];
}

const lockMode = (isLocked: boolean) => ({ "Door Lock Mode": isLocked ? "255" : "00" });

export const lockReport = (isLocked: boolean) =>
  entry("DOOR_LOCK", "DOOR_LOCK_OPERATION_REPORT", {
    ...lockMode(isLocked),
    "Inside Door Handles Mode": "0",
    "Outside Door Handles Mode": "0",
    "Door Condition": isLocked ? "00" : "02",
    "Lock Timeout Minutes": "FE",
    "Lock Timeout Seconds": "FE",
  });

export const lockCommand = (isLocked: boolean) =>
  entry("DOOR_LOCK", "DOOR_LOCK_OPERATION_SET", lockMode(isLocked));

export const garageReport = (isOpen: boolean) =>
  textEntry("BARRIER_OPERATOR", "BARRIER_OPERATOR_REPORT", `{"state": ${isOpen ? 255 : 0}}`);

export const garageCommand = (isOpen: boolean) =>
  textEntry("BARRIER_OPERATOR", "BARRIER_OPERATOR_SET", `{"targetValue": ${isOpen ? 255 : 0}}`);

/** `mevent` stands for the position of the key. */
export const lockSensorReport = (mevent: number) =>
  textEntry(
    "NOTIFICATION_V7",
    "NOTIFICATION_REPORT",
    JSON.stringify({
      v1AlarmType: 0,
      v1AlarmLevel: 0,
      reserved: 0,
      notificationStatus: 255,
      notificationType: 7,
      mevent,
      properties1: { eventParametersLength: 0, reserved2: 0, sequence: 0 },
      eventParameter: [],
      sequenceNumber: 0,
    }),
  );

export const glassBreakReport = (node: number | undefined) =>
  textEntry(
    "SENSOR_ALARM",
    "SENSOR_ALARM_REPORT",
    `{"sourceNodeId": ${node}, "sensorType": 0, "sensorState": 255, "seconds": [0,0]}`,
  );
