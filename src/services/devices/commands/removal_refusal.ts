import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { type MessageTexts, showMessage } from "@/lib/messages";
import type { HubOutcome } from "@/services/hub/hub_process";
import { runtimeService } from "@/services/phone/runtime_service";
import { type CommandFailure, errorManager } from "@/services/requests/error_manager";
import { explain } from "@/services/requests/explanations";

/** Returns the message for an action that the hub refuses while it is armed. */
export function askToDisarm(): MessageTexts {
  const productName = runtimeService.get("productName") ?? "";
  const path = ["devicesSection", "popups", "disarmTheSystemAndRemove", "message"] as const;
  const message = getText(path, { productName });
  return { ...texts.devicesSection.popups.disarmTheSystemAndRemove, message };
}

/**
 * Shows a screen's own message in place of the general one if the hub has accepted a command, but then
 * refused it for one of these reasons.
 */
export function explainFailure(
  outcome: HubOutcome<unknown>,
  reasons: Partial<Record<NonNullable<CommandFailure["name"]>, MessageTexts>>,
): void {
  const message = outcome.kind === "failed" && outcome.name && reasons[outcome.name];
  if (message) explain(outcome, message);
}

/** Shows why a device couldn't be removed, unless the error manager has done so. */
export function tellRemovalRefusal(outcome: HubOutcome<unknown>): void {
  explainFailure(outcome, { SecurityStateNotReady: askToDisarm() });
  if (outcome.kind !== "refused" || !outcome.code) return;
  if (outcome.code === codes.errors.PanelArmed) showMessage(askToDisarm());
  else if (!errorManager.isHandled(outcome.code)) {
    showMessage(texts.devicesSection.popups.removeDeviceFailed);
  }
}
