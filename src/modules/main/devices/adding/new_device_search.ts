import { EventBase } from "@/base/vent";
import { waitUntil } from "@/lib/wait";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import type { HubOutcome } from "@/services/hub/hub_process";
import { appState } from "@/services/navigation/app_state";
import { updateAgent } from "@/services/polling/update_agent";

/**
 * Returns a function that finds a device of this type that wasn't there when the search began. If
 * there are several, it returns the last one.
 */
export function searchNewDevice(type: number): () => Device | undefined {
  const known = new Set(devicesManager.pluck("serialNumber"));
  return () =>
    devicesManager.models.findLast(
      (device) =>
        device.get("Type") === type &&
        !known.has(device.get("serialNumber")) &&
        !device.get("ParentDeviceId"),
    );
}

/**
 * Waits for a device without a time limit. Used where the hub isn't searching: for HD cameras, and
 * after the hub has reported a failure.
 */
export function watchForNewDevice(
  find: () => Device | undefined,
  found: (device: Device) => void,
  ended: AbortSignal,
): void {
  const listener = new EventBase();
  listener.listenTo(appState, "updatedDevices:completed", () => {
    const device = find();
    if (!device) return;
    listener.stopListening();
    found(device);
  });
  ended.addEventListener("abort", () => listener.stopListening(), { once: true });
}

/**
 * Looks for the device once more if a pause of the app has ended the search, since the hub may have
 * found it just before. The first poll after the return decides.
 */
export async function lookAfterPause(
  outcome: HubOutcome<unknown>,
  find: () => Device | undefined,
  found: (device: Device) => void,
  tellOfNone: () => void,
  ended: AbortSignal,
): Promise<void> {
  if (outcome.kind !== "left" || !outcome.isPaused) return;
  if (!(await waitUntil(() => !updateAgent.isBehind(), ended))) return;
  const device = find();
  if (device) found(device);
  else tellOfNone();
}
