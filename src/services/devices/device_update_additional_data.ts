import type Backbone from "backbone";
import { readAdditionalData } from "@/lib/zwave_util";
import { isAccepted, type Outcome, post } from "@/services/requests/sync";
import { hubAccountFields } from "@/services/session/data_model";
import type { AdditionalData, DeviceRecord } from "@/wire/devices";
import type { Reply } from "@/wire/reply";

type Device = Backbone.Model<Partial<DeviceRecord>>;

/** Adds notes to those that the server keeps for the device. */
export function extendAdditionalData(device: Device, notes: AdditionalData): void {
  void setDeviceAdditionalData(device, extendEditDeviceAdditionalData(device, notes));
}

/** The same without telling the server, for a device that is being edited. */
function extendEditDeviceAdditionalData(device: Device, notes: AdditionalData): string {
  const additionalData = JSON.stringify({ ...readAdditionalData(device), ...notes });
  device.set({ additionalData }, { silent: true });
  return additionalData;
}

/** Replaces all notes on the server. The device shows them with the next poll. */
export function setDeviceAdditionalData(
  device: Device,
  additionalData: string,
): Promise<Outcome<Reply>> {
  const { Type: deviceType = 0, Id: deviceId = 0, PkId: devicePkId = 0 } = device.attributes;
  return post("Panels/UpdateDeviceAdditionalData", {
    ...hubAccountFields(),
    deviceType,
    deviceId,
    devicePkId,
    additionalData,
  });
}

/** Replaces all notes. The device has them once the server has taken them. */
export async function saveAdditionalData(
  device: Device,
  notes: AdditionalData,
): Promise<Outcome<Reply>> {
  const additionalData = JSON.stringify(notes);
  const outcome = await setDeviceAdditionalData(device, additionalData);
  if (isAccepted(outcome)) device.set({ additionalData });
  return outcome;
}
