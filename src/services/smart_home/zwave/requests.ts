import type { DeviceLike } from "@/lib/zwave_util";
import { sendCommand } from "@/services/devices/commands/command";
import { deviceCommands } from "@/services/devices/commands/device_commands";
import type { PostOptions } from "@/services/requests/sync";
import type { ZwaveAction } from "@/wire/zwave";
import { namedAction, packedAction } from "./actions";
import { type ControlValues, getControlActions } from "./control_actions";

/** The time limit for commands that a screen waits for, in milliseconds. */
export const commandTimeout = 30_000;

const configuration = "COMMAND_CLASS_CONFIGURATION";

/** Sends commands to a Z-Wave device. Whether it carried them out shows in later polls. */
export const executeActions = (device: DeviceLike, actions: ZwaveAction[], options?: PostOptions) =>
  sendCommand(deviceCommands.executeActions, device, actions, options);

/** Sets a device: `controlDevice(lamp, { SWITCH_BINARY_Value: 255 })`. */
export const controlDevice = (device: DeviceLike, wanted: ControlValues, options?: PostOptions) =>
  executeActions(device, getControlActions(device, wanted), options);

/** Asks a device to report its whole state again. */
export const refreshDevice = (device: DeviceLike) => sendCommand(deviceCommands.refresh, device);

/** A configuration parameter of a module or a lock sensor. */
export interface ConfigurationParameter {
  parameterNumber: number;
  size: number;
  /** Bytes, the highest first. */
  configurationValue: number[];
}

export function setConfigurations(
  device: DeviceLike,
  parameters: ConfigurationParameter[],
  options?: PostOptions,
) {
  const actions = parameters.map(({ parameterNumber, size, configurationValue }) => {
    const properties1 = { size, reserved: 0, mdefault: 0 };
    const text = JSON.stringify({ parameterNumber, properties1, configurationValue });
    return packedAction(configuration, "CONFIGURATION_SET", text);
  });
  return executeActions(device, actions, options);
}

/** Asks the device to report these parameters. */
export function getConfigurations(
  device: DeviceLike,
  parameterNumbers: number[],
  options?: PostOptions,
) {
  const actions = parameterNumbers.map((parameterNumber) =>
    packedAction(configuration, "CONFIGURATION_GET", JSON.stringify({ parameterNumber })),
  );
  return executeActions(device, actions, options);
}

/**
 * Sets a parameter of an infrared extender, which takes plain values. By default the value takes as
 * few bytes as possible.
 */
export const requestDeviceConfigurationSet = (
  device: DeviceLike,
  parameter: string,
  value: string,
  { size, ...options }: PostOptions & { size?: number } = {},
) =>
  executeActions(
    device,
    [
      namedAction(configuration, "CONFIGURATION_SET", {
        "Parameter Number": parameter,
        Size: String(size || getByteCount(Number(value))),
        Default: "0",
        "Configuration Value": value,
      }),
    ],
    { timeout: commandTimeout, ...options },
  );

export const requestDeviceConfigurationGet = (
  device: DeviceLike,
  parameter: string,
  options?: PostOptions,
) =>
  executeActions(
    device,
    [namedAction(configuration, "CONFIGURATION_GET", { "Parameter Number": parameter })],
    { timeout: commandTimeout, ...options },
  );

export const requestDeviceConfigurationBulkGet = (
  device: DeviceLike,
  offset: string,
  count: string,
  options?: PostOptions,
) =>
  executeActions(
    device,
    [
      namedAction(configuration, "CONFIGURATION_BULK_GET", {
        "Parameter Offset": offset,
        "Number of Parameters": count,
      }),
    ],
    { timeout: commandTimeout, ...options },
  );

export const requestDeviceManufacturerSpecificGet = (device: DeviceLike) =>
  executeActions(device, [
    namedAction("COMMAND_CLASS_MANUFACTURER_SPECIFIC", "MANUFACTURER_SPECIFIC_GET"),
  ]);

/** How many bytes a parameter's value takes. */
export function getByteCount(value: number): number {
  if (value <= 255) return 1;
  return value <= 65_535 ? 2 : 4;
}
