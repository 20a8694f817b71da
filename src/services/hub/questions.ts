import { codes } from "@/codes";
import { devicesManager } from "@/services/devices/devices_manager";
import type { Id } from "@/wire/reply";
import { panelSettings } from "./panel_settings";
import { hubState } from "./panel_state";
import { securityTypes } from "./synchronization/repeaters";

const { armPartitions, armTypes } = codes;

/** The signal strength of the cellular network, or -1 if there is none. */
export const getReceptionLevel = () => hubState.get("ReceptionLevel") || -1;

const settings = () => panelSettings.get("Value");

/** The exit delays to choose from, in seconds. */
export const getAvailableDelayTimes = () => settings()?.AvailableDelayTimes || [];
export const getAccessCodeMinLength = () => settings()?.TagAccessCodeMinLength || 4;
export const getAccessCodeMaxLength = () => settings()?.TagAccessCodeMaxLength || 6;

/** Whether the hub or repeater has a device that would guard the house in this mode. */
export function canPanelBeArmed(panelId: Id, armType: number, partition: number): boolean {
  if (armType === armTypes.Disarmed) return true;
  const devices = devicesManager
    .getDevicesOfPanel(panelId)
    .filter((device) => securityTypes.includes(device.get("Type") ?? -1));
  if (partition === armPartitions.Full) return devices.length > 0;
  if (partition === armPartitions.Day) return devices.some((device) => device.get("dayPartition"));
  if (partition !== armPartitions.Night) return false;
  return devices.some((device) => device.get("nightPartition"));
}
