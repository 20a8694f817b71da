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

/** What needs a look on the hub, as the last poll told. */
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

/** Offers to the user, and new terms. */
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

/** The communication troubles that the user can keep from the list. */
export function listTroubleSwitches(): TroubleSwitch[] {
  if (areCommunicationTroublesHidden()) return [];
  const filter = filtersService.get("controlerrors");
  return [movedToGSM, noSIM].map((serialNumber) => ({
    serialNumber,
    label: findText(getPanelCommErrorStatusString(serialNumber) ?? "") ?? "",
    isOn: filter.isFiltered({ serialNumber }),
  }));
}

/** Keeps the switches as they stand, on this phone. */
export function saveTroubleFilter(): void {
  filtersService.get("controlerrors").takeSnapshot();
  hubState.saveFilter();
}
