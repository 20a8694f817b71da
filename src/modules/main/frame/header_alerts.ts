/*
 * Adds up the alerts from devices, polling, the hub connection, the plan, the terms and the hub
 * synchronization. Lists count with their length, whereas a notice counts as one at most.
 */
import { devicesManager } from "@/services/devices/devices_manager";
import { hubState } from "@/services/hub/panel_state";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { getUserReadTermsAndConditionsNotification } from "@/services/info_center/terms_notice";
import { runtimeService } from "@/services/phone/runtime_service";
import { packageAboutToEndNotification } from "@/services/plan/ending_notice";
import { pollingRecord } from "@/services/polling/polling_record";

/** Returns how many alerts the bell in the header shows, such as devices with a trouble. */
export function countAlerts(): number {
  return (
    devicesManager.filterByErrors().length +
    (pollingRecord.pollingModel.get("userPackageOffering") ?? []).length +
    countConnectionAlerts() +
    Number(Boolean(packageAboutToEndNotification())) +
    Number(Boolean(getUserReadTermsAndConditionsNotification())) +
    panelsSynchronizationService.checkSyncStatus().length
  );
}

function countConnectionAlerts(): number {
  // This setting silences both connection alerts, but none of the other summands.
  if (runtimeService.get("hideInfoCenterNoSimAndBackupChannelNotificationsAndFilters")) return 0;
  // However many troubles the hub reports, they count once: three troubles and a failed backup
  // channel make 2, not 4.
  const hasTroubles = hubState.checkPanelStatusAndSettings().length > 0;
  return Number(hasTroubles) + Number(hubState.isBackupChannelFailed());
}
