import { hubsService } from "./hub/hubs_service";
import { onlineService } from "./hub/online_service";
import { panelCapabilitiesService } from "./hub/panel_capabilities_service";
import { panelConfigurationsService } from "./hub/panel_configurations_service";
import { panelSettings } from "./hub/panel_settings";
import { hubState } from "./hub/panel_state";
import { appState } from "./navigation/app_state";
import { analytics } from "./phone/analytics";
import { dataHandler } from "./polling/data_handler";
import { pollingPolicy } from "./polling/polling_policy";
import { updateAgent } from "./polling/update_agent";
import { popupManager } from "./popups/popup_manager";
import { pushHandler } from "./push/push_handler";
import { pushToken } from "./push/push_token";
import { ftrManager } from "./registration/ftr_manager";
import { checkLogsStatusOnLogin } from "./requests/debug_log";
import { logService } from "./requests/log_service";
import { loginService } from "./session/login_service";
import { pincodeService } from "./session/pincode_service";
import { staffService } from "./session/serviceprovider_staff_service";
import { sessionState } from "./session/session_state";
import { userStorage } from "./session/storageserver_savedata";
import { userStorageLevels } from "./session/user_storage_levels";

/** Hands services to those that need them but can't import them. */
function connectServices(): void {
  dataHandler.connect({
    hubState,
    capabilities: panelCapabilitiesService,
    configurations: panelConfigurationsService,
    hubSettings: panelSettings,
    userStorage,
  });
  userStorageLevels.connect({ pincode: pincodeService });
  updateAgent.connect({ userStorage: userStorageLevels });
  appState.connect({ hubState, loginService, pincode: pincodeService, pushHandler });
  sessionState.connect({ pushToken });
  loginService.connect({ checkLogsStatusOnLogin, popupManager, pincode: pincodeService });
}

/**
 * Starts the services that the login and the polls need. `start_house` and `start_rest` start the
 * others. The order matters: a service that starts earlier is notified of events earlier.
 */
export function startServices(): void {
  connectServices();
  const services = [
    analytics,
    logService,
    pollingPolicy,
    updateAgent,
    dataHandler,
    panelConfigurationsService,
    panelSettings,
    hubState,
    userStorage,
    hubsService,
    ftrManager,
    sessionState,
    // On return from the background, the app has to be locked before the session is checked.
    pincodeService,
    loginService,
    staffService,
    onlineService,
    pushHandler,
    appState,
  ];
  for (const service of services) service.start();
}
