import { codes } from "@/codes";
import { askIn } from "@/lib/messages";
import { excludeUnknownDevice, tellOfNoZwaveDevice } from "@/modules/main/devices/adding/exclusion";
import { deviceRequestManager } from "@/services/devices/commands/device_request_manager";
import { tellRemovalRefusal } from "@/services/devices/commands/removal_refusal";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { type HubOutcome, runOnHub } from "@/services/hub/hub_process";
import { withSpinner } from "@/services/requests/waits";
import { pairingTime } from "./removal";

const { zWaveActivities } = codes;

/**
 * Replaces a Z-Wave device that no longer answers with a new one. The new one first leaves its old
 * network. Then the hub adds it with the name, settings and rules of the old device.
 */
export async function replaceDevice(device: Device, ended: AbortSignal): Promise<void> {
  if (!(await askIn("replaceZwavePopup")) || ended.aborted) return;
  const exclusion = await excludeUnknownDevice(device.get("PanelId") ?? 0, ended);
  if (exclusion.kind === "done") await addReplacement(device, ended);
  else tellRefusal(exclusion);
}

async function addReplacement(device: Device, ended: AbortSignal): Promise<void> {
  const before = device.get("addedOrResetTime") ?? "";
  const inclusion = await runOnHub({
    send: () => withSpinner(() => deviceRequestManager.replacefailingnode(device)),
    find: () => {
      const time = devicesManager.getDeviceByPkId(device.id)?.get("addedOrResetTime") ?? "";
      return time > before || undefined;
    },
    patience: pairingTime,
    popup: {
      name: "zwaveDevicePopup",
      options: { zwaveAction: zWaveActivities.replaceDevice },
      isNotice: true,
    },
    ended,
  });
  if (inclusion.kind === "timeUp") tellOfNoZwaveDevice();
  else tellRefusal(inclusion);
}

function tellRefusal(outcome: HubOutcome<unknown>): void {
  if (outcome.kind === "refused" && outcome.code) tellRemovalRefusal(outcome.code);
}
