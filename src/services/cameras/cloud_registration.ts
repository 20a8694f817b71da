import { codes } from "@/codes";
import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import type { Ending } from "@/services/requests/explanations";
import { withSpinner } from "@/services/requests/waits";
import { untilSessionEnds } from "@/services/session/lifetime";
import { cloudSession, readAccount } from "./cloud_session";
import { tellWizardFailure } from "./wizard_messages";

/**
 * Logs in to the cloud cameras' service, where the hub first gets an account if it has none. Shows
 * a message if that fails.
 */
export async function register(): Promise<boolean> {
  if (cloudSession.login && cloudSession.getPolledAccount()) return true;
  const session = untilSessionEnds();
  let answer: Ending = {};
  const isIn = await withSpinner(async () => {
    const outcome = await externalPartyAccountsService.externalPartyConnect({
      ExternalPartyConnectType: "CameramanagerRegister",
    });
    answer = outcome;
    const { Email, Password } = readAccount(outcome) ?? {};
    return Email && Password ? cloudSession.open({ Email, Password }) : false;
  });
  if (!isIn && !session.aborted) {
    tellWizardFailure(codes.cameraManagerWizardErrorCodes.ERROR_ADDING_CAMERA_DC, answer);
  }
  return isIn;
}
