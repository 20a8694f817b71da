import { codes } from "@/codes";
import { getPanelCommErrorStatusString } from "@/codes/lookups/hub";
import { findText } from "@/i18n/manager";
import { devicesManager } from "@/services/devices/devices_manager";
import { filtersService } from "@/services/history/filters_service";
import { hubState } from "@/services/hub/panel_state";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { runtimeService } from "@/services/phone/runtime_service";
import { packageAboutToEndNotification } from "@/services/plan/ending_notice";
import { pollingRecord } from "@/services/polling/polling_record";
import { getUserReadTermsAndConditionsNotification } from "./terms_notice";
import { describeTrouble, type Trouble, type TroubleRow } from "./trouble_row";

const { movedToGSM, noSIM } = codes.panelCommErrorStatus;

const areCommunicationTroublesHidden = () =>
  runtimeService.get("hideInfoCenterNoSimAndBackupChannelNotificationsAndFilters") ?? false;

/** Returns what needs attention in the house, as the last poll shows it. */
export function listTroubles(): TroubleRow[] {
  const isHidden = areCommunicationTroublesHidden();
  const troubles: Trouble[] = [
    packageAboutToEndNotification() || [],
    isHidden ? [] : hubState.checkBackupChannelStatus(),
    isHidden ? [] : hubState.checkPanelStatusAndSettings(),
    devicesManager.filterByErrors().map((device) => device.attributes),
    panelsSynchronizationService.checkSyncStatus(),
  ].flat();
  return troubles.map(describeTrouble);
}

/** Returns the plans that are offered to the user, and the notice of new terms. */
export function listNotes(): TroubleRow[] {
  const offers = pollingRecord.pollingModel.get("userPackageOffering") ?? [];
  const terms = getUserReadTermsAndConditionsNotification();
  return [...offers, ...(terms ? [terms] : [])].map(describeTrouble);
}

interface TroubleSwitch {
  serialNumber: number;
  label: string;
  isOn: boolean;
}

/** Returns the switches for the communication troubles that the user can hide. */
export function listTroubleSwitches(): TroubleSwitch[] {
  if (areCommunicationTroublesHidden()) return [];
  hubState.initializeFilter();
  const filter = filtersService.get("controlerrors");
  return [movedToGSM, noSIM].map((serialNumber) => ({
    serialNumber,
    label: findText(getPanelCommErrorStatusString(serialNumber) ?? "") ?? "",
    isOn: filter.isFiltered({ serialNumber }),
  }));
}

/** Stores on this phone how the switches are set. */
export function saveTroubleFilter(): void {
  filtersService.get("controlerrors").takeSnapshot();
  hubState.saveFilter();
}
