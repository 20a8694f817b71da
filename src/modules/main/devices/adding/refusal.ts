import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { tellRefusal } from "@/modules/main/devices/settings/refusals";
import { wrongLength } from "@/modules/main/devices/settings/tag_code";
import type { HubOutcome } from "@/services/hub/hub_process";
import { displayFeaturesLimitationsMessage } from "@/services/plan/limitation_popups";

/**
 * Tells the user why the hub isn't looking for a new device, unless the error manager has done so.
 */
export function tellWhyNot(outcome: HubOutcome<unknown>): void {
  const { popups, toastMessages } = texts.devicesSection;
  if (outcome.kind === "failed" && outcome.name === "SecurityStateNotReady") {
    showMessage(popups.disarmTheSystem);
  }
  tellRefusal(outcome, {
    ActionInvalidByServicePackage() {
      displayFeaturesLimitationsMessage();
      return undefined;
    },
    TagAccessCodeWrongLength: wrongLength(),
    TagAccessCodeDoesntMatchPattern: popups.accessCodeNumbersError,
    PanelArmed: popups.disarmTheSystem,
    AddDeviceInProgress: toastMessages.addDeviceIsInProgress,
  });
}
