import type { AnyView } from "@/base/view";
import { updateAgent } from "@/services/polling/update_agent";

/** Goes back to the list once the hub has lost any device. */
export function leaveWhenDevicesGo(screen: AnyView): void {
  screen.listenTo(updateAgent, "polling:updated", () => {
    if (updateAgent.getDeletedDevices().length) location.hash = "#zwaves";
  });
}
