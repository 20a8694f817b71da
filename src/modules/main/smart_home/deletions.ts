import type { AnyView } from "@/base/view";
import { isLoadingScreen } from "@/lib/screen_router";
import { devicesManager } from "@/services/devices/devices_manager";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import type { Id } from "@/wire/reply";

/** Opens the list of devices, unless the user is already going to another screen. */
function goToList(): void {
  if (!isLoadingScreen()) location.hash = "#zwaves";
}

/** Goes back to the list when the device that a screen shows was removed. */
export function leaveWhenGone(screen: AnyView, id: Id | undefined): void {
  const leaveIfGone = () => {
    if (devicesManager.isKnown() && !devicesManager.getDeviceByPkId(id)) goToList();
  };
  // A device that has only changed its kind is removed and added again at once, so this is checked
  // a moment later.
  screen.listenTo(devicesManager, "remove reset", () => screen.after(0, leaveIfGone));
}

/** Goes back to the list when any device was removed from the hub. */
export function leaveWhenDevicesGo(screen: AnyView): void {
  screen.listenTo(updateAgent, "polling:updated", () => {
    if (pollingRecord.getDeletedDevices().length) goToList();
  });
}
