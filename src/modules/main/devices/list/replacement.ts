import { codes } from "@/codes";
import { askIn } from "@/lib/messages";
import { excludeUnknownDevice, tellOfNoZwaveDevice } from "@/modules/main/devices/adding/exclusion";
import { searchOnHub } from "@/modules/main/devices/adding/new_device_search";
import { tellWhyNot } from "@/modules/main/devices/adding/refusal";
import { deviceRequestManager } from "@/services/devices/commands/device_request_manager";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { withSpinner } from "@/services/requests/waits";
import { pairingTime } from "./removal";

const { zWaveActivities } = codes;

/**
 * The present attempt. It goes on after the user has closed its popup, and must not disturb the next
 * one.
 */
let attempt = new AbortController();

/**
 * Replaces a Z-Wave device that no longer answers with a new one. The new one first leaves its old
 * network. Then the hub adds it with the name, settings and rules of the old device.
 */
export async function replaceDevice(device: Device, left: AbortSignal): Promise<void> {
  if (!(await askIn("replaceZwavePopup")) || left.aborted) return;
  attempt.abort();
  const present = new AbortController();
  attempt = present;
  left.addEventListener("abort", () => present.abort(), { once: true });
  const { signal: ended } = present;
  const exclusion = await excludeUnknownDevice(device.get("PanelId") ?? 0, ended);
  if (exclusion.kind === "done") await addReplacement(device, ended);
  else tellWhyNot(exclusion);
}

async function addReplacement(device: Device, ended: AbortSignal): Promise<void> {
  const before = device.get("addedOrResetTime") ?? "";
  const inclusion = await searchOnHub({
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
  else tellWhyNot(inclusion);
}
