import { texts } from "@/i18n/manager";
import type { MessageTexts } from "@/lib/messages";
import { tellRefusal } from "@/modules/main/devices/settings/refusals";
import { wrongLength } from "@/modules/main/devices/settings/tag_code";
import { explainFailure } from "@/services/devices/commands/removal_refusal";
import type { HubOutcome } from "@/services/hub/hub_process";
import { displayFeaturesLimitationsMessage } from "@/services/plan/limitation_popups";

/**
 * Tells the user why the hub isn't looking for a new device, unless the error manager has done so.
 */
export function tellWhyNot(outcome: HubOutcome<unknown>): void {
  const { popups, toastMessages } = texts.devicesSection;
  explainLateRefusal(outcome, popups.disarmTheSystem);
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

/** Tells the user why the hub has refused a new device after it had begun to look for one. */
export function explainLateRefusal(outcome: HubOutcome<unknown>, whenArmed: MessageTexts): void {
  const message = texts.devicesSection.toastMessages.cannotAddDeviceSystemLimit;
  explainFailure(outcome, {
    SecurityStateNotReady: whenArmed,
    LimitedMemory: { title: texts.popupErrorTitle, message },
  });
}
