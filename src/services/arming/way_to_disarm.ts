import type { PopupHandle } from "@/lib/popups";
import { panelsSynchronizationService as system } from "@/services/hub/panels_synchronization_service";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import { isArmed, isOnGuard } from "./hub_command";

/**
 * Whether somebody may need "Disarm" at this moment: in an alarm, and on the home screen of a house
 * that isn't known to be disarmed.
 */
export function isDisarmNeeded(): boolean {
  if (system.isAlarmed()) return true;
  const isDisarmed =
    !updateAgent.isBehind() &&
    isArmed(system.attributes) === false &&
    !Object.values(system.getRepeatersData()).some(isOnGuard);
  return location.hash === "#dashboard" && !isDisarmed;
}

/** Closes a message that nobody has asked for as soon as it would cover "Disarm". */
export function keepOffDisarm(message: PopupHandle): void {
  const check = () => {
    if (isDisarmNeeded()) message.close();
  };
  pollingRecord.pollingModel.on("sync", check);
  // The house may be armed by the time when the user returns to the app.
  updateAgent.agentModel.on("change:isBehind", check);
  message.whenGone(() => {
    pollingRecord.pollingModel.off("sync", check);
    updateAgent.agentModel.off("change:isBehind", check);
  });
}
