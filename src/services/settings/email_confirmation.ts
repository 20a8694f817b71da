import { ftrManager } from "@/services/registration/ftr_manager";
import { post } from "@/services/requests/sync";
import { accountFields, currentHub } from "@/services/session/data_model";
import { loginRecord } from "@/services/session/login_record";
import type { ConfirmationEmailBody } from "@/wire/account";

/**
 * Makes the server send an email with a link that confirms an address: that of an account being
 * registered, of a user of the hub, or of the logged-in account itself.
 */
export function sendConfirmationEmail(fromRegistration = false, userEmail?: string) {
  return post("Users/SendConfirmationEmail", mailBody(fromRegistration, userEmail));
}

function mailBody(fromRegistration: boolean, userEmail?: string): ConfirmationEmailBody {
  const wizard = wizardData();
  if (fromRegistration) {
    const { panelSerialNumber, userName, name = "", languageCode = "" } = wizard;
    return {
      panelData: {
        panelSerial: panelSerialNumber,
        userEmail: userName,
        userName: name,
        languageCode: String(languageCode),
      },
    };
  }
  // The email may be requested before there is a session. The account is then known from the
  // registration or the login.
  const known = [accountFields(), wizard, loginRecord.getAccount()];
  const { userName, password } = known.find((account) => account.password) ?? accountFields();
  if (!userEmail) return { userData: { userName, password } };
  const panelId = currentHub();
  return { userPanelData: { userName, password, panelId, userEmail } };
}

/** Asks the server whether the address of the account being registered has been confirmed. */
export function isUserEmailConfirmed() {
  const { userName: userEmail, panelSerialNumber } = wizardData();
  return post("Users/IsUserEmailConfirmed", { userEmail, panelSerialNumber });
}

const wizardData = () => ({
  panelSerialNumber: "",
  userName: "",
  password: "",
  ...ftrManager.getFtrData(),
});
