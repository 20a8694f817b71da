import type { Device } from "./device";
import { devicesManager } from "./devices_manager";

/** Whether it is a Z-Wave device of a kind that the app doesn't know. */
export function isUnknownType(device: Device): boolean {
  return Boolean(device.get("attributes")) && device.getSubTypeName() === "ZWaveUnknown";
}

export const filterByTampered = () => devicesManager.filter((device) => device.hasTampered());
export const filterByOpen = () => devicesManager.filter((device) => device.hasOpen());
export const filterByOffLine = () =>
  devicesManager.filter((device) => device.hasSupervisionFault());

/** Returns the `Type` of each kind of device in the house, without duplicates. */
export function getDeviceTypes(): number[] {
  return [...new Set(devicesManager.models.flatMap((device) => device.get("Type") ?? []))];
}

/** Returns the `subType` of each kind of Z-Wave device in the house, without duplicates. */
export function getZwaveTypes(): number[] {
  return [...new Set(devicesManager.models.flatMap((device) => device.get("subType") ?? []))];
}

/** Removes separators such as ":" from a MAC address. */
export function getHDCameraAlphaNumericMacAddress(macAddress: string): string {
  return macAddress.replace(/[^a-z\d\s]/gi, "");
}

export function isHDCameraExist(macAddress: string): boolean {
  const address = getHDCameraAlphaNumericMacAddress(macAddress);
  return devicesManager.some((device) => {
    const own = device.get("MacAddress");
    return Boolean(own) && getHDCameraAlphaNumericMacAddress(own ?? "") === address;
  });
}
