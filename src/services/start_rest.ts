import { cameramanagerAccountService } from "./cameras/cameramanager_account_service";
import { cloudSession } from "./cameras/cloud_session";
import { provisionAccountService } from "./cameras/provision_account_service";
import { emergencyContacts } from "./contacts/emergency_contacts";
import { dataHandler } from "./polling/data_handler";
import { pollingRecord } from "./polling/polling_record";
import { updateAgent } from "./polling/update_agent";
import { sessionState } from "./session/session_state";

let areStarted = false;

/**
 * Starts the services that the home screen doesn't need. They start shortly after it, and before
 * any other screen.
 */
export function startRest(): void {
  if (areStarted) return;
  areStarted = true;
  dataHandler.connect({ emergencyContacts });
  updateAgent.connect({ cloudSession });
  sessionState.connect({ provisionedCameras: provisionAccountService });
  provisionAccountService.start();
  cameramanagerAccountService.start();
  // These services have missed the polls so far.
  const contacts = pollingRecord.getEmergencyContactList();
  if (contacts) emergencyContacts.updateData(contacts);
  if (updateAgent.firstPollingReceived()) void cloudSession.open();
}
