/*
 * Asks for a new address in a dialog and sends it as an edit of the user who is logging in. An
 * entry that is malformed, or refused without a known reason, is marked and the dialog stays open
 * for another try. An unchanged address, a success or a refusal that can be explained closes it.
 */
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { explainRefusal, findErrorText } from "@/common/refusals";
import { texts } from "@/i18n/manager";
import { checkEmail } from "@/lib/input_validation";
import { closePopup, openPopup } from "@/lib/popups";
import type { Role } from "@/services/plan/roles";
import { explain } from "@/services/requests/explanations";
import { withSpinner } from "@/services/requests/waits";
import { loginRecord } from "@/services/session/login_record";
import { sessionState } from "@/services/session/session_state";
import { hasLevel } from "@/services/users/edited_user";
import { editUserToExistingPanel } from "@/services/users/user_requests";
import type { UserRecord } from "@/wire/users";

const dialog = "dialogWithInputPopup";
const wrongStyle = "dialogPopupInputError";

const markAsWrong = () => PubSubService.publish("AddDialogPopupInputStyle", wrongStyle);

/** Lets a user correct the email address that has to be confirmed during the login. */
export function askForNewAddress(): void {
  const user = loginRecord.getUser();
  // The edit has to send the user's role, so a record that fails this check can't be edited. The
  // check also narrows the type to what `changeAddress` takes.
  if (!hasLevel(user)) {
    explainRefusal({});
    return;
  }
  openPopup(dialog, (address: string) => void changeAddress(user, address), undefined, {
    modelParams: {
      ...texts.emailConfirmation.popups.changeEmail,
      inputType: "email",
      inputValue: user.email,
      placeHolderValue: texts.users.email,
    },
  });
}

async function changeAddress(user: UserRecord & { roleId: Role }, address: string): Promise<void> {
  // An unchanged address needs no request.
  if (address === user.email) return closePopup(dialog);
  if (!checkEmail(address)) return markAsWrong();
  // Removes the mark that an earlier wrong entry may have left, before the new one is sent.
  PubSubService.publish("RemoveDialogPopupInputStyle", wrongStyle);
  // The old address identifies the account and the new one goes into `newUserName`. The name,
  // role, language, phone number and permissions repeat their present values, so that the edit
  // changes just the address.
  const change = {
    existingUserName: user.email,
    newUserName: address,
    userName: user.email,
    password: loginRecord.get("password"),
    newName: user.name,
    newPassword: "",
    newLanguageCode: user.languageCode,
    newUserRole: user.roleId,
    newPanelUserNotificationSettings: user.userNotificationsSettings,
    newPhoneNumber: user.phoneNumber,
    newCanViewComfortVideo: user.canViewComfortVideo,
    newCanAccessSmokeCannon: user.canAccessSmokeCannon,
    panelId: loginRecord.getPanelId(),
  };
  // Without `mustStay`, the spinner would lie below the dialog.
  const outcome = await withSpinner(() => editUserToExistingPanel(change), { mustStay: true });
  // Without a reply, nothing is known about the address, so the dialog stays open and the entry
  // isn't marked.
  if (outcome.kind !== "reply") return;

  const problem = findErrorText(outcome.reply);
  if (outcome.reply.Response === codes.errors.OK) {
    closePopup(dialog);
    // The address is also the user name, so the user has to log in again.
    sessionState.logout();
  } else if (problem) {
    // Here the reason is known, so a message takes the place of the dialog.
    closePopup(dialog);
    explain(outcome, { title: texts.popupArmFailedTitle, message: problem });
  } else markAsWrong();
}
