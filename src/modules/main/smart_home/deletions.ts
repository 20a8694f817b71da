import type { AnyView } from "@/base/view";
import { isOnTheWay } from "@/lib/screen_router";
import { devicesManager } from "@/services/devices/devices_manager";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import type { Id } from "@/wire/reply";

/** Whoever is on the way elsewhere gets there. */
function goToList(): void {
  if (!isOnTheWay()) location.hash = "#zwaves";
}

/** Goes back to the list once the device that a screen shows is gone. */
export function leaveWhenGone(screen: AnyView, id: Id | undefined): void {
  const leaveIfGone = () => {
    if (devicesManager.isKnown() && !devicesManager.getDeviceByPkId(id)) goToList();
  };
  // A device that only changed its kind is there again by then.
  screen.listenTo(devicesManager, "remove reset", () => screen.after(0, leaveIfGone));
}

/** Goes back to the list once the hub has lost any device. */
export function leaveWhenDevicesGo(screen: AnyView): void {
  screen.listenTo(updateAgent, "polling:updated", () => {
    if (pollingRecord.getDeletedDevices().length) goToList();
  });
}
