import { texts } from "@/i18n/manager";
import { tellRefusal } from "@/modules/main/devices/settings/refusals";
import { wrongLength } from "@/modules/main/devices/settings/tag_code";
import { explainArmed } from "@/services/devices/commands/removal_refusal";
import type { HubOutcome } from "@/services/hub/hub_process";
import { displayFeaturesLimitationsMessage } from "@/services/plan/limitation_popups";
import type { RefusalTable } from "@/services/requests/refusal_table";

/**
 * Tells the user why the hub isn't looking for a new device, unless the error manager has done so.
 */
export function tellWhyNot(outcome: HubOutcome<unknown>, refusals: RefusalTable = {}): void {
  const { popups, toastMessages } = texts.devicesSection;
  explainArmed(outcome, popups.disarmTheSystem);
  tellRefusal(outcome, {
    ActionInvalidByServicePackage() {
      displayFeaturesLimitationsMessage();
      return undefined;
    },
    TagAccessCodeWrongLength: wrongLength(),
    TagAccessCodeDoesntMatchPattern: popups.accessCodeNumbersError,
    PanelArmed: popups.disarmTheSystem,
    AddDeviceInProgress: toastMessages.addDeviceIsInProgress,
    ...refusals,
  });
}
