import { EventBase } from "@/base/vent";
import { waitUntil } from "@/lib/wait";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { type HubOutcome, type HubProcess, runOnHub } from "@/services/hub/hub_process";
import { appState } from "@/services/navigation/app_state";
import { updateAgent } from "@/services/polling/update_agent";
import { withSpinner } from "@/services/requests/waits";

/**
 * Returns a function that finds a device of this type that wasn't there when the search began. If
 * there are several, it returns the last one. A device that has left the list since then counts as
 * new when it comes back.
 */
export function searchNewDevice(type: number): () => Device | undefined {
  const known = new Map(devicesManager.map(({ id, attributes }) => [id, attributes.serialNumber]));
  return () => {
    for (const id of known.keys()) if (!devicesManager.get(id)) known.delete(id);
    const numbers = new Set(known.values());
    return devicesManager.models.findLast(
      (device) =>
        device.get("Type") === type &&
        !numbers.has(device.get("serialNumber")) &&
        !device.get("ParentDeviceId"),
    );
  };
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
 * Lets the hub search for a new device. When the time is up, it polls once more, since the hub may
 * have found the device after the last poll.
 */
export async function searchOnHub<Found>(search: HubProcess<Found>): Promise<HubOutcome<Found>> {
  const outcome = await runOnHub(search);
  if (outcome.kind !== "timeUp") return outcome;
  await withSpinner(() => updateAgent.requestUpdate());
  if (search.ended.aborted) return { kind: "left" };
  if (updateAgent.isBehind()) return { kind: "left", isPaused: true };
  const found = search.find();
  return found === undefined ? outcome : { kind: "done", found };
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
