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

/** Says so when it is only for now that rules can't be changed. */
export function tellWhenNotSynced(): void {
  if (!panelServicePackage.isManageAnyRuleTypesAllowed()) return;
  if (panelsSynchronizationService.isSystemSynced()) return;
  PubSubService.publish("openToast", texts.devicesSection.toastMessages.syncIssues);
}

/** The plan keeps rules to schedules. */
export const isScheduleOnly = (): boolean =>
  Boolean(panelServicePackage.isActionRestricted("ManageRulesExceptScheduleTrigger"));
