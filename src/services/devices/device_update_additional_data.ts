import type Backbone from "backbone";
import { readAdditionalData } from "@/lib/zwave_util";
import { isAccepted, type Outcome, type PostOptions, post } from "@/services/requests/sync";
import { hubAccountFields } from "@/services/session/data_model";
import type { AdditionalData, DeviceRecord } from "@/wire/devices";
import type { Reply } from "@/wire/reply";

type Device = Backbone.Model<Partial<DeviceRecord>>;

/** Adds notes to those that the server keeps for the device. */
export function extendAdditionalData(
  device: Device,
  notes: AdditionalData,
  options?: PostOptions,
): void {
  void setDeviceAdditionalData(device, extendEditDeviceAdditionalData(device, notes), options);
}

/** Adds notes to the device's model only, and returns all of its notes as JSON text. */
function extendEditDeviceAdditionalData(device: Device, notes: AdditionalData): string {
  const additionalData = JSON.stringify({ ...readAdditionalData(device), ...notes });
  device.set({ additionalData }, { silent: true });
  return additionalData;
}

/** Replaces all notes on the server. The device's model has them after the next poll. */
export function setDeviceAdditionalData(
  device: Device,
  additionalData: string,
  options?: PostOptions,
): Promise<Outcome<Reply>> {
  const { Type: deviceType = 0, Id: deviceId = 0, PkId: devicePkId = 0 } = device.attributes;
  const body = { ...hubAccountFields(), deviceType, deviceId, devicePkId, additionalData };
  return post("Panels/UpdateDeviceAdditionalData", body, options);
}

/**
 * Replaces all notes on the server, and in the device's model once the server has accepted them.
 */
export async function saveAdditionalData(
  device: Device,
  notes: AdditionalData,
): Promise<Outcome<Reply>> {
  const additionalData = JSON.stringify(notes);
  const outcome = await setDeviceAdditionalData(device, additionalData);
  if (isAccepted(outcome)) device.set({ additionalData });
  return outcome;
}
