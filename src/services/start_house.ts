import { alarmService } from "./alarm_service";
import { appState } from "./app_state";
import { armingService } from "./arming_service";
import { dataHandler } from "./data_handler";
import { devicesManager } from "./devices_manager";
import { devicesParser } from "./devices_parser";
import { externalPartyAccountsService } from "./external_party_accounts/external_party_accounts_service";
import { panelServicePackage } from "./panel_service_package";
import { hubState } from "./panel_state";
import { panelsSynchronizationService } from "./panels_synchronization_service";
import { pincodeService } from "./pincode_service";
import { generalService } from "./settings/general_service";
import { updateAgent } from "./update_agent";
import { userManager } from "./user_managment/user_manager";

/** The services that know the house: nobody needs them before the login. */
export function startHouseServices(): void {
  dataHandler.connect({
    externalParties: externalPartyAccountsService,
    servicePlan: panelServicePackage,
    devices: devicesManager,
    devicesParser,
    users: userManager,
    generalService,
  });
  hubState.connect({ devices: devicesManager });
  panelsSynchronizationService.connect({ devices: devicesManager });
  appState.connect({ alarmService });
  pincodeService.connect({ alarmService });
  alarmService.start();
  panelsSynchronizationService.start();
  armingService.start();
  // They have missed what came before.
  updateAgent.syncFromBackground();
}
