import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { getText } from "@/i18n/manager";
import { getAttributeValue, isMainZWaveController } from "@/lib/zwave_util";
import type { DeviceRecord } from "@/wire/devices";
import type { Device } from "./device";

declare module "@/base/bus" {
  interface Topics {
    ZWaveNetworkUpdateDone: undefined;
  }
}

/** A polled record, the model made of it, and the one that is held of the same device. */
export interface Change {
  record: DeviceRecord;
  device: Device;
  held: Device | undefined;
}

interface Listener {
  trigger(event: string, payload?: unknown): unknown;
}

const { TagReaderKeypad, ZWave } = codes.deviceTypes;

/** What a poll tells about the Z-Wave network beside the devices' own state. */
export function tellZwaveNews(changes: Change[], manager: Listener, isAddingDevice: boolean): void {
  const nodes = changes.filter(({ record }) => record.Type === ZWave);
  const controller = nodes.find(({ device }) => isMainZWaveController(device));
  if (controller && isNetworkUpdated(controller.device)) {
    PubSubService.publish("ZWaveNetworkUpdateDone");
  }

  if (!isAddingDevice) return;
  for (const { record, held } of nodes) {
    if (held && record.addedOrResetTime > (held.get("addedOrResetTime") ?? "")) {
      manager.trigger("zWaveDevice:tryToAddExistingDevice", [held]);
    }
  }
}

/** With all its devices. */
const isNetworkUpdated = (controller: Device) =>
  getAttributeValue(controller, "NETWORK_UPDATE_STATUS") === "Done" &&
  !getAttributeValue(controller, "NETWORK_UPDATE_STATUS_FAILED_DEVICES");

/** Tells of keypads that locked themselves or were freed. */
export function tellDeviceNews({ record, held }: Change): void {
  if (
    held?.get("Type") === TagReaderKeypad &&
    (held.get("isLockout") ?? null) !== (record.isLockout ?? null)
  ) {
    const key = record.isLockout ? "keypadLocked" : "keypadUnlocked";
    const text = getText(["generalToastMessages", key], { keypadName: record.Name });
    PubSubService.publish("openToast", text);
  }
}
