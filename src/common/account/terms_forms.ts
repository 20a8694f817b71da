import { codes } from "@/codes";
import { errorText } from "@/common/refusals";
import { texts } from "@/i18n/manager";
import { openPopup } from "@/lib/popups";
import { fromHere } from "@/lib/screen_router";
import { explain } from "@/services/requests/explanations";
import { withSpinner } from "@/services/requests/waits";
import { dataModel } from "@/services/session/data_model";
import { loginRecord } from "@/services/session/login_record";
import { loginService } from "@/services/session/login_service";
import { sessionState } from "@/services/session/session_state";
import { acceptEula } from "@/services/settings/terms";
import { goOnToHub } from "./go_on_to_hub";

/** What the terms screen asks, which depends on the page that leads to it. */
interface TermsForm {
  /** The pages from which this form is used. Without them, it is used from any page. */
  from?: readonly string[];
  /** What the two buttons do. Without them, the terms can only be read. */
  choice?: { accept(from: string): unknown; decline(from: string): void };
  /** Used while a hub is being registered and nobody is logged in. */
  isRegistration?: true;
}

const beforeNewAccount = ["ftrStepTwo", "registerNewUser"];

/** The first form that fits is used. */
export const termsForms: readonly TermsForm[] = [
  { from: ["about"] },
  {
    choice: { accept: goOnRegistering, decline: goBackToAccount },
    isRegistration: true,
  },
  { choice: { accept: acceptTerms, decline: askToLogOut } },
];

function goOnRegistering(from: string): void {
  if (beforeNewAccount.includes(from)) location.hash = "#registerNewUser";
  else goOnToHub();
}

function goBackToAccount(from: string): void {
  const isExisting = from === "ftrRegisterExisting" || from === "emailConfirmationGeneric";
  location.hash = isExisting ? "#ftrRegisterExisting" : "#ftrStepTwo";
}

async function acceptTerms(): Promise<void> {
  const { goTo, isHere } = fromHere();
  const outcome = await withSpinner(acceptEula);
  if (outcome.kind !== "reply") return;
  if (outcome.reply.Response !== codes.errors.OK) {
    explain(outcome, {
      title: texts.eulaAndPrivacy.mainTitle,
      message: errorText(outcome.reply),
      button: texts.popupClose,
    });
    return;
  }
  loginRecord.set({ userReadTermsAndConditions: true });
  if (!dataModel.general.get("lastPageLogin")) goTo("#dashboard");
  else if (loginRecord.mustConfirmEmail()) goTo("#emailConfirmationGeneric");
  else if (isHere()) loginService.setCredentialsAfterLogin();
}

function askToLogOut(from: string): void {
  const { title, message, buttonOK, buttonLogout } = texts.eulaAndPrivacy.popups.reviewAndAccept;
  const logOut = () => {
    if (from === "login") sessionState.logout();
    else void sessionState.logoutFromApp();
  };
  openPopup("dialog", logOut, undefined, {
    preventClose: true,
    modelParams: { title, message, buttonCancel: buttonOK, buttonOk: buttonLogout },
  });
}
