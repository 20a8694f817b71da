import { codes } from "@/codes";
import { getDeviceTypeString } from "@/codes/lookups/devices";
import { type DeviceLike, fieldsOf } from "@/lib/zwave_util";
import { devicesManager } from "@/services/devices/devices_manager";
import { kindsByType } from "@/services/devices/kinds";
import { isAccepted, type Outcome } from "@/services/requests/sync";
import type { Account } from "@/services/session/data_model";
import type { ModifyDeviceParameters } from "@/wire/devices";
import type { Id, Reply } from "@/wire/reply";
import { sendCommand } from "./command";
import { deviceCommands } from "./device_commands";
import type { NewDevice } from "./new_device";
import { writeSettings } from "./settings";

const { errors } = codes;

/**
 * Sends the commands about devices. Each returns the outcome of its own request. Whether the hub
 * carried the command out shows in later polls. No command opens a spinner.
 */
class DeviceRequestManager {
  setDeviceName = (device: DeviceLike, name: string) =>
    sendCommand(deviceCommands.setDeviceName, device, name);

  /** Saves the name and the settings that the device's model has. */
  setDeviceData(device: DeviceLike): Promise<Outcome<Reply>> {
    const fields = fieldsOf(device);
    const kind = kindsByType.get(fields.Type ?? 0);
    if (!kind?.command) return rename(device, fields.Name ?? "");
    // The server takes `petImmune` only in the request of `setDeviceDataWithPetImmune`.
    const settings = kind.saves.filter((name) => name !== "petImmune");
    return sendCommand(kind.command, device, writeSettings(fields, settings));
  }

  setDeviceDataWithPetImmune(detector: DeviceLike): Promise<Outcome<Reply>> {
    const fields = fieldsOf(detector);
    const { Type = 0, Name = "" } = fields;
    return this.modifyDeviceData(detector, {
      deviceType: getDeviceTypeString(Type as never) as "PirMotionDetector" | "PhotoPir",
      deviceName: Name,
      ...writeSettings(fields, kindsByType.get(Type)?.saves ?? []),
    });
  }

  async modifyDeviceData(
    device: DeviceLike,
    parameters: ModifyDeviceParameters,
  ): Promise<Outcome<Reply>> {
    const outcome = await sendCommand(deviceCommands.modifyDevice, device, parameters);
    if (isAccepted(outcome)) devicesManager.getDeviceByPkId(fieldsOf(device).PkId)?.onModified();
    return outcome;
  }

  /** Renames the device on the server, and in the app once the server has accepted the name. */
  async renameDevice(device: DeviceLike, newName: string): Promise<Outcome<Reply>> {
    const outcome = await rename(device, newName);
    if (isAccepted(outcome)) {
      devicesManager.updateDeviceName(fieldsOf(device).PkId ?? 0, newName);
    }
    return outcome;
  }

  removeDevice = (device: DeviceLike) => sendCommand(deviceCommands.removeDevice, device);

  /** Removes a repeater together with its devices. */
  removeZolDevice = (repeater: DeviceLike) => sendCommand(deviceCommands.removeRepeater, repeater);

  /** Unlocks a keypad that locked itself after wrong codes. */
  setDeviceLockoutState = (keypad: DeviceLike) =>
    sendCommand(deviceCommands.setDeviceLockoutState, keypad);

  /** Makes the hub or repeater remove the Z-Wave device whose button is pressed next. */
  removeZwaveDevice = (PanelId: Id) => sendCommand(deviceCommands.removeZwaveDevice, { PanelId });

  abortRemoveZwaveDevice = (PanelId: Id, account?: Account) =>
    sendCommand(deviceCommands.abortRemoveZwaveDevice, { PanelId }, undefined, { account });

  /** Removes a device that no longer answers. */
  forceRemoveZwaveDevice = (device: DeviceLike) =>
    sendCommand(deviceCommands.forceRemoveZwaveDevice, device);

  /** Replaces this device by the Z-Wave device that joins the network next. */
  replacefailingnode = (device: DeviceLike) =>
    sendCommand(deviceCommands.replaceFailingNode, device);

  /** Makes the hub or repeater add the Z-Wave device whose button is pressed next. */
  addNewZwaveDevice = (PanelId: Id) => sendCommand(deviceCommands.addNewZwaveDevice, { PanelId });

  abortAddNewZwaveDevice = (PanelId: Id, account?: Account) =>
    sendCommand(deviceCommands.abortAddNewZwaveDevice, { PanelId }, undefined, { account });

  // These are about the Z-Wave controller of the current hub.
  SetControllerToPrimary = () => sendCommand(deviceCommands.setControllerToPrimary, {});
  joinExistingNetwork = () => sendCommand(deviceCommands.joinExistingNetwork, {});
  abortJoinExistingNetwork = () => sendCommand(deviceCommands.abortJoinExistingNetwork, {});
  ExcludeFromExistingNetwork = () => sendCommand(deviceCommands.excludeFromExistingNetwork, {});

  /** Makes the hub or repeater add the next device of this type that is switched on. */
  addNewDevice = (PanelId: Id, device: NewDevice) =>
    sendCommand(deviceCommands.addNewDevice, { PanelId }, device);

  abortAddDevice = (PanelId: Id, account?: Account) =>
    sendCommand(deviceCommands.abortAddDevice, { PanelId }, undefined, { account });

  /**
   * `begun` has the hub and the account that the adding began with, if they may have changed since.
   */
  abortAddRepeater = (repeaterPanelId: Id, begun: { panelId?: Id; account?: Account } = {}) =>
    sendCommand(
      deviceCommands.abortAddRepeater,
      { PanelId: begun.panelId },
      String(repeaterPanelId),
      { account: begun.account },
    );
}

async function rename(device: DeviceLike, name: string): Promise<Outcome<Reply>> {
  // An endpoint's `Id` is unique only within its device, so "RenameDevice" would find another
  // device.
  if (fieldsOf(device).ParentDeviceId) {
    return sendCommand(deviceCommands.setDeviceName, device, name);
  }
  const outcome = await sendCommand(deviceCommands.renameDevice, device, name);
  if (!isAccepted(outcome) || outcome.reply.Value !== false) return outcome;
  // For a name that is taken the server replies with the code for success, but with the value
  // false.
  return { ...outcome, reply: { ...outcome.reply, Response: errors.DuplicateDeviceName } };
}

export const deviceRequestManager = new DeviceRequestManager();
