/*
 * Hands the services that know the house to those already running, then starts them and asks for a
 * full poll. It builds on `startServices`, which has to run first, and is meant to run once. All
 * connections precede the first start, so a service that acts while starting finds its neighbours
 * in place.
 */
import { alarmService } from "./arming/alarm_service";
import { armingService } from "./arming/arming_service";
import { devicesManager } from "./devices/devices_manager";
import { devicesParser } from "./devices/devices_parser";
import { shortcuts } from "./favorites/shortcuts";
import { externalPartyAccountsService } from "./hub/external_party_accounts_service";
import { hubState } from "./hub/panel_state";
import { panelsSynchronizationService } from "./hub/panels_synchronization_service";
import { troubleFilter } from "./info_center/trouble_filter";
import { installationToolService } from "./installation/installation_tool_service";
import { appState } from "./navigation/app_state";
import { startTokenCare } from "./nest/nest_token";
import { panelServicePackage } from "./plan/panel_service_package";
import { dataHandler } from "./polling/data_handler";
import { updateAgent } from "./polling/update_agent";
import { rules } from "./rules/rules";
import { serviceMode } from "./service_mode/service_mode";
import { pincodeService } from "./session/pincode_service";
import { sessionState } from "./session/session_state";
import { userStorageLevels } from "./session/user_storage_levels";
import { userManager } from "./users/user_manager";

/**
 * Starts the services that know the house. They aren't needed before the login. The last ones
 * follow in `start_rest`.
 */
export function startHouseServices(): void {
  // `dataHandler` gets its receivers in three parts: those for the login in `startServices`, these
  // here, and the emergency contacts in `startRest`. Until a part is connected, its services get
  // nothing from the polls.
  dataHandler.connect({
    externalParties: externalPartyAccountsService,
    servicePlan: panelServicePackage,
    devices: devicesManager,
    devicesParser,
    users: userManager,
    rules,
    serviceMode,
    shortcuts,
  });
  updateAgent.connect({ installation: installationToolService });
  sessionState.connect({ installation: installationToolService });
  hubState.connect({ devices: devicesManager, troubleFilter, plan: panelServicePackage });
  panelsSynchronizationService.connect({ devices: devicesManager });
  // Adds to the PIN code service that `startServices` connected here earlier.
  userStorageLevels.connect({ devices: devicesManager });
  appState.connect({ alarmService });
  pincodeService.connect({ alarmService });
  // Started after `appState` and `pincodeService` have received it, so both know it before it does
  // any work.
  alarmService.start();
  startTokenCare();
  rules.start();
  panelsSynchronizationService.start();
  armingService.start();
  installationToolService.start();
  shortcuts.start();
  // Makes the next poll return everything, since these services have missed the earlier ones.
  updateAgent.syncFromBackground();
}
