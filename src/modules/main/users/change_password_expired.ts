/*
 * Collects the old password and a new one for the address known to the session, sends them in one
 * request and sorts the answer by its code. Success leads to the login page after a message. Most
 * refusals are explained and point back to the old password, with a text from the small table here
 * if it has one for the code, or else the shared text. Without an address the page gives way to
 * the login at once.
 */
import { PubSubService } from "@/base/bus";
import type { Markup } from "@/base/view";
import { codes } from "@/codes";
import { type Entries, type FormField, FormScreen } from "@/common/forms/form_screen";
import { findPasswordFaults } from "@/common/forms/new_password";
import { errorText } from "@/common/refusals";
import { page } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import type { PlainTextKey } from "@/i18n/text_types";
import { showMessage } from "@/lib/messages";
import { appState } from "@/services/navigation/app_state";
import { explain } from "@/services/requests/explanations";
import { withSpinner } from "@/services/requests/waits";
import { dataModel } from "@/services/session/data_model";
import { changePasswordForUser, loadPasswordPolicy } from "@/services/users/passwords";
import type { Reply } from "@/wire/reply";

type Name = "email" | "oldPassword" | "newPassword" | "confirmPassword";

const { errors } = codes;

/** Refusals that have another text here than elsewhere. */
const refusals: Readonly<Record<number, PlainTextKey>> = {
  [errors.ServiceSuspended]: "loginSuspended",
  [errors.Lockout]: "loginLockout",
  [errors.WrongPassword]: "loginMsgUserOrPwd",
  [errors.PasswordExpired]: "loginMsgUserOrPwd",
};

/**
 * Replaces the history entry, so that going back from the login page doesn't open this form again.
 */
const toLogin = () => location.replace("#login");

/** Lets somebody whose password has expired choose a new one and log in again. */
export default class ChangePasswordExpired extends FormScreen<Name> {
  override className(): string {
    return "page-wrapper";
  }

  override async onShow(): Promise<void> {
    // The address field is fixed, so the user couldn't fill in a missing one, and the request
    // needs it.
    if (!this.entries.email) return toLogin();
    this.listenTo(appState, "app:backButton", () => history.back());
    // The form is drawn again only after this wait, so that the drawing can use the loaded policy.
    await withSpinner(loadPasswordPolicy);
    this.renderSoon();
  }

  override template(): Markup {
    return page({
      title: getText("loginChangePassword"),
      onBack: toLogin,
      content: this.form(),
    });
  }

  override submitLabel(): string {
    return getText("loginChangePasswordOk");
  }

  override fields(): FormField<Name>[] {
    // old_username wins if both are set. The field's value is also what save sends as the address.
    const { old_username, username } = dataModel.session.attributes;
    return [
      {
        name: "email",
        label: getText("loginEmailAddress"),
        type: "email",
        autocomplete: "username",
        value: old_username || username,
        fixed: true,
      },
      {
        name: "oldPassword",
        label: getText("loginOldPassword"),
        secret: "known",
        autocomplete: "current-password",
      },
      {
        name: "newPassword",
        label: getText("loginNewPassword"),
        secret: "new",
        // Compares with what the old password field holds at that moment, so the verdict on an
        // unchanged text can turn when the other field is edited.
        isAllowed: (text) => text !== this.entries.oldPassword,
      },
      {
        name: "confirmPassword",
        label: getText("loginConfirmPassword"),
        secret: "known",
        autocomplete: "new-password",
        enterKey: "done",
      },
    ];
  }

  override check({ oldPassword, newPassword, confirmPassword }: Entries<Name>): readonly Name[] {
    // Tests only that something was entered. Whether the old password is right is left to the
    // server, which gets it as typed, not trimmed.
    if (oldPassword.trim()) return findPasswordFaults(newPassword, confirmPassword);
    showMessage({
      title: texts.titleFillOldPassword,
      message: texts.fillOldPassword,
      button: texts.popupClose,
    });
    return ["oldPassword"];
  }

  override async save({ email, oldPassword, newPassword }: Entries<Name>) {
    const outcome = await withSpinner(() => changePasswordForUser(email, oldPassword, newPassword));
    return outcome.kind === "reply" ? this.#showResult(outcome.reply) : undefined;
  }

  #showResult(reply: Reply & { apiMethod: string }): readonly Name[] | undefined {
    const { Response } = reply;
    if (Response === errors.OK) showMessage(texts.users.popups.passwordChanged, toLogin);
    else if (Response === errors.AppIsOutdated) {
      PubSubService.publish("displayStoreApplicationUpdateMessage", false);
    } else if (reply.ResponseDescription !== "NewPasswordInvalidByHistory") {
      // Undefined for a code that the table lacks; errorText then supplies the message. A lockout,
      // for instance, is in the table and gets loginLockout.
      const own = refusals[Response];
      explain(
        { reply },
        {
          title: texts.popupErrorTitle,
          message: own ? getText(own) : errorText(reply),
        },
      );
      return ["oldPassword"];
    }
    return undefined;
  }
}
