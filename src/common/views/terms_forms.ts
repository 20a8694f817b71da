/*
 * Decides what the terms screen offers, depending on the page it was opened from, and carries out
 * the answer. "about" matches the entry without a choice, so there the terms can only be read.
 * Other pages fall through to the second entry, whose answer either sends the acceptance and moves
 * on, or opens a dialog about logging out.
 */
import { openPopup } from "@/base/vent";
import { errorText } from "@/common/refusals";
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { codes } from "@/services/codes";
import { withSpinner } from "@/services/requests/sync";
import { dataModel } from "@/services/session/data_model";
import { loginService } from "@/services/session/login_service";
import { sessionState } from "@/services/session/session_state";
import { generalService } from "@/services/settings/general_service";

/** What the terms screen asks, which depends on the page that leads to it. */
export interface TermsForm {
  /** Without these any page leads to it. */
  from?: readonly string[];
  /** Without these the terms are only there to be read. */
  choice?: { accept(): unknown; decline(from: string): void };
}

/** The first that fits holds. */
export const termsForms: readonly TermsForm[] = [
  { from: ["about"] },
  { choice: { accept: acceptTerms, decline: askToLogOut } },
];

async function acceptTerms(): Promise<void> {
  const outcome = await withSpinner(() => generalService.acceptEula());
  // Without a reply the user stays on the terms, and no message is shown from here.
  if (outcome.kind !== "reply") return;
  if (outcome.reply.Response !== codes.errors.OK) {
    showMessage({
      title: texts.eulaAndPrivacy.mainTitle,
      message: errorText(outcome.reply),
      button: texts.popupClose,
    });
  } else if (!dataModel.general.get("lastPageLogin")) location.hash = "#dashboard";
  else if (loginService.mustConfirmEmail()) location.hash = "#emailConfirmationGeneric";
  else loginService.setCredentialsAfterLogin();
}

function askToLogOut(from: string): void {
  const { title, message, buttonOK, buttonLogout } = texts.eulaAndPrivacy.popups.reviewAndAccept;
  const logOut = () => {
    if (from === "login") sessionState.logout();
    else void sessionState.logoutFromApp();
  };
  // The labels swap sides: `buttonOk` shows the logout text, and `buttonCancel` the text named
  // `buttonOK`.
  openPopup("dialog", logOut, undefined, {
    preventClose: true,
    modelParams: { title, message, buttonCancel: buttonOK, buttonOk: buttonLogout },
  });
}
