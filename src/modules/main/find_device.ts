/*
 * Finds the device whose `PkId` matches the given id according to `sameId`.
 */
import { sameId } from "../../lib/ids";
import { type Device, devicesManager } from "./neighbours";

/** The device of an address. */
export function findDevice(id: string | undefined): Device | undefined {
  return devicesManager.find((device) => sameId(device.get("PkId"), id));
}
