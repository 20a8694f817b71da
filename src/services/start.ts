import { analytics } from "./analytics";
import { appState } from "./app_state";
import { dataHandler } from "./data_handler";
import { checkLogsStatusOnLogin } from "./debug_log";
import { hubsService } from "./hubs_service";
import { logService } from "./log_service";
import { loginService } from "./login_service";
import { onlineService } from "./online_service";
import { panelConfigurationsService } from "./panel_configurations_service";
import { panelSettings } from "./panel_settings";
import { hubState } from "./panel_state";
import { panelCapabilitiesService } from "./panelCapabilities_service";
import { pincodeService } from "./pincode_service";
import { pollingPolicy } from "./polling_policy";
import { popupManager } from "./popup_manager";
import { pushHandler } from "./push_handler";
import { pushToken } from "./push_token";
import { staffService } from "./serviceprovider_staff_service";
import { sessionState } from "./session_state";
import { generalService } from "./settings/general_service";
import { userStorage } from "./storageserver_savedata";
import { updateAgent } from "./update_agent";
import { userStorageLevels } from "./user_storage_levels";

/** Who works with whom, where one can't import the other. */
function connectServices(): void {
  dataHandler.connect({
    hubState,
    capabilities: panelCapabilitiesService,
    configurations: panelConfigurationsService,
    hubSettings: panelSettings,
    userStorage,
    hubs: hubsService,
    staff: staffService,
  });
  userStorageLevels.connect({ pincode: pincodeService });
  updateAgent.connect({ userStorage: userStorageLevels });
  appState.connect({ hubState, loginService, pincode: pincodeService, pushHandler });
  sessionState.connect({ pushToken });
  loginService.connect({ checkLogsStatusOnLogin, popupManager, pincode: pincodeService });
}

/**
 * What it takes to log in and poll; `start_house` has the rest. Who starts first hears first: the
 * order is behaviour.
 */
export function startServices(): void {
  connectServices();
  const services = [
    analytics,
    logService,
    pollingPolicy,
    updateAgent,
    // A hub switch empties the old hub's data before the app state turns to the new one.
    dataHandler,
    panelConfigurationsService,
    panelSettings,
    hubState,
    userStorage,
    hubsService,
    generalService,
    sessionState,
    // Locks the app on return before the session is checked.
    pincodeService,
    loginService,
    staffService,
    onlineService,
    pushHandler,
    appState,
  ];
  for (const service of services) service.start();
}
