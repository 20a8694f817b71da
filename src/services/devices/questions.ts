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

/** The `subType` of each kind of Z-Wave device that the house has, once. */
export function getZwaveTypes(): number[] {
  return [...new Set(devicesManager.models.flatMap((device) => device.get("subType") ?? []))];
}

/** Without the signs that some write between its digits. */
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
