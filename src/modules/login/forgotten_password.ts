/*
 * Handles a forgotten password in two steps: `offerResetMail` checks the address and asks for
 * confirmation, then `sendResetMail` sends the request and tells how it ended. Faults in the
 * address and general refusals go to the caller's `voice`, the other results to messages of their
 * own.
 */
import { codes } from "@/codes";
import { firstTexts, getText } from "@/i18n/first_texts";
import { markup } from "@/i18n/markup";
import { checkEmail } from "@/lib/input_validation";
import { showMessage } from "@/lib/messages";
import { openPopup } from "@/lib/popups";
import { forgotPassword } from "@/services/registration/forgot_password_manager";
import { explain } from "@/services/requests/explanations";
import type { Voice } from "./modes";
import { entryNotices } from "./notices";

/** The server's code for a mail that it could not send. */
const mailNotSent = 174;

/** Offers to send a mail with a link to the page for a new password. */
export function offerResetMail(email: string, voice: Voice): void {
  // An empty field gets its own explanation, so it has to be tested before the address check.
  if (!email) {
    const { title, message } = firstTexts().ForgotPassword;
    showMessage({ title, message });
  } else if (!checkEmail(email)) {
    voice.show(entryNotices.email);
  } else {
    // Nothing is sent yet: the request starts only when the dialog calls this function back.
    openPopup("dialog", () => void sendResetMail(email, voice), undefined, {
      modelParams: {
        ...firstTexts().PasswordReset,
        message: getText(["PasswordReset", "message"], { userName: email }),
      },
    });
  }
}

async function sendResetMail(email: string, voice: Voice): Promise<void> {
  const outcome = await forgotPassword(email);
  // Without a reply there is no response code to judge, so nothing more is shown from here.
  if (outcome.kind !== "reply") return;
  const { Response } = outcome.reply;
  if (Response === codes.errors.OK) {
    const { title, message } = firstTexts().getEmail;
    showMessage({ title, message });
  } else if (Response === mailNotSent) {
    const { title } = firstTexts().sendEmailFailed;
    explain(outcome, { title, message: markup(["sendEmailFailed", "message"]) });
  } else voice.explainRefusal(outcome);
}
