import { EventBase } from "@/base/vent";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { appState } from "@/services/navigation/app_state";

/** Finds a device of the type that wasn't there when the search began; of several the last. */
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

/** Waits without an end for a device that the hub isn't asked for, or has failed at. */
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
