import { PubSubService } from "@/base/bus";
import { texts } from "@/i18n/manager";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";

/** Whether rules can be made, changed and deleted now. */
export const canEditRules = (): boolean =>
  panelServicePackage.isManageAnyRuleTypesAllowed() &&
  !installationToolService.isInInstallationMode() &&
  panelsSynchronizationService.isSystemSynced();

/**
 * Shows a message if rules can't be changed for now because the hub and its repeaters aren't in
 * sync.
 */
export function tellWhenNotSynced(): void {
  if (!panelServicePackage.isManageAnyRuleTypesAllowed()) return;
  if (panelsSynchronizationService.isSystemSynced()) return;
  PubSubService.publish("openToast", texts.devicesSection.toastMessages.syncIssues);
}

/** Whether the plan allows only rules that a schedule starts. */
export const isScheduleOnly = (): boolean =>
  Boolean(panelServicePackage.isActionRestricted("ManageRulesExceptScheduleTrigger"));
