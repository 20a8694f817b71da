import { codes } from "@/codes";
import { Device } from "@/services/devices/device";
import type { DeviceRecord } from "@/wire/devices";

const { CameramanagerCamera, ProvisionCamera } = codes.deviceTypes;

/** Makes a camera that no hub has reported, for tests that need nothing else of a house. */
export const cloudCamera = (fields: Partial<DeviceRecord> = {}) =>
  new Device({ PkId: 990, Id: 7, Type: CameramanagerCamera, CameraId: "7", ...fields });

export const hdCamera = (fields: Partial<DeviceRecord> = {}) =>
  new Device({ PkId: 991, Id: 8, Type: ProvisionCamera, Name: "Drive", ...fields });
