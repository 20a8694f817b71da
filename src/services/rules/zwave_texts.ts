import { getAttributeValue } from "@/lib/zwave_util";
import type { Device } from "@/services/devices/device";
import { colorAction, namedAction, packedAction } from "@/services/smart_home/zwave/actions";
import type { ZwaveAction } from "@/wire/zwave";

/**
 * Every Z-Wave report and command that rules hold. The hub compares reports letter by letter with
 * what its devices send: blanks, the order of keys, and whether a value is text or number count.
 */

/** Warm white, cold white, red, green and blue, 0 to 255 each. */
export type BulbColor = readonly [number, number, number, number, number];

const entry = (className: string, name: string, values: Record<string, string | number>) =>
  namedAction(`COMMAND_CLASS_${className}`, name, values);
const textEntry = (className: string, name: string, text: string) =>
  packedAction(`COMMAND_CLASS_${className}`, name, text, "Value");

/** What "on" is to a switch: some count in levels up to 99. */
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

/** For the halves of a pair. */
export const timedSwitchCommand = (device: Device, isOn: boolean) =>
  device.isMultiChannelEndpoint()
    ? endpointCommand(device.get("Id"), isOn)
    : entry("SWITCH_BINARY", "SWITCH_BINARY_SET", { "Switch Value": isOn ? "255" : "00" });

/** An outlet of a power strip or an output of a module, by its number there. */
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

/** `mevent` tells the position of the handle. */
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
