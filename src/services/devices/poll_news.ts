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

/** A polled record, the model made from it, and the model that the app had of the same device. */
export interface Change {
  record: DeviceRecord;
  device: Device;
  held: Device | undefined;
}

interface Listener {
  trigger(event: string, payload?: unknown): unknown;
}

const { TagReaderKeypad, ZWave } = codes.deviceTypes;

/**
 * Publishes what a poll says about the Z-Wave network: that its update has ended, and that a known
 * device was added again.
 */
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

/** Whether the network's update has ended without failing for any device. */
const isNetworkUpdated = (controller: Device) =>
  getAttributeValue(controller, "NETWORK_UPDATE_STATUS") === "Done" &&
  !getAttributeValue(controller, "NETWORK_UPDATE_STATUS_FAILED_DEVICES");

/** Shows a message when a keypad has locked itself or was unlocked. */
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
