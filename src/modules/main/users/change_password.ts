/*
 * Checks the old password against the one held in the session and the new one against the rules,
 * and only then lets it go further. The address decides between two paths: the new password
 * becomes an edit in the shared draft and the user's form opens again, or it is sent from here and
 * a new login follows. Saving relies on the checks having passed.
 */
import { type Entries, type FormField, FormScreen } from "@/common/forms/form_screen";
import { findPasswordFaults, showPasswordPolicy } from "@/common/forms/new_password";
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { fromHere } from "@/lib/screen_router";
import { isDone } from "@/services/requests/refusal_table";
import { withSpinner } from "@/services/requests/waits";
import { dataModel } from "@/services/session/data_model";
import { editedUser, isCurrentUser } from "@/services/users/edited_user";
import { changePassword, loadPasswordPolicy } from "@/services/users/passwords";
import { goToForm } from "./leaving";
import { askForNewLogin } from "./password_changed";
import { userRefusals } from "./user_refusals";

type Name = "oldPassword" | "newPassword" | "confirmPassword";

const hasBlank = (text: string) => /\s/.test(text);

/**
 * The form for a new password. The user's form sends the password later. If the old one is about to
 * expire, the new one is sent at once.
 */
export default class ChangePassword extends FormScreen<Name> {
  readonly #isExpiring = location.hash === "#changeExpiredPassword";
  /**
   * Also undefined if no user is being edited, for example when the address is opened directly;
   * onShow then leaves for the list.
   */
  readonly #draft = this.#isExpiring ? undefined : editedUser.draft;

  override onShow(): void {
    if (!this.#isExpiring) {
      // Only the password of the current user can be changed here, so a draft of somebody else is
      // turned away too.
      if (this.#draft && isCurrentUser(this.#draft.value)) {
        this.#draft.editedBy(this, { isInside: true, hasOwnEdits: this.hasOwnEdits });
      } else location.replace("#users");
    }
    void loadPasswordPolicy().then(() => this.renderSoon());
  }

  didShow(): void {
    this.takeCursor("input");
  }

  override fields(): FormField<Name>[] {
    return [
      {
        name: "oldPassword",
        label: texts.loginOldPassword,
        secret: "known",
        autocomplete: "current-password",
      },
      {
        name: "newPassword",
        label: texts.loginNewPassword,
        secret: "new",
        isAllowed: (text) => !hasBlank(text),
      },
      {
        name: "confirmPassword",
        label: texts.loginConfirmPassword,
        secret: "known",
        autocomplete: "new-password",
        enterKey: "done",
      },
    ];
  }

  override cancel(): void {
    goToForm(this.#draft?.value);
  }

  override check({ oldPassword, newPassword, confirmPassword }: Entries<Name>): readonly Name[] {
    const { errors, WrongPassword } = texts;
    // Trimming applies to this comparison only. The new password is never trimmed.
    if (oldPassword.trim() !== dataModel.session.get("password")) {
      showMessage(WrongPassword);
      return ["oldPassword"];
    }
    // Must come before the test for blanks, which three spaces would also meet: they get the
    // request to fill the form, while "ab c1" gets the password policy.
    if (!newPassword.trim()) {
      showMessage({ title: WrongPassword.title, message: errors.plzFillForm });
      return ["newPassword"];
    }
    if (hasBlank(newPassword)) {
      showPasswordPolicy();
      return ["newPassword"];
    }
    return findPasswordFaults(newPassword, confirmPassword, WrongPassword.title);
  }

  override async save({ newPassword }: Entries<Name>): Promise<undefined> {
    if (!this.#isExpiring) {
      this.#draft?.change({ newPassword });
      goToForm(this.#draft?.value);
      return;
    }
    // Taken before the request, because the address may change while the answer is awaited.
    const here = fromHere();
    const outcome = await withSpinner(() => changePassword(newPassword));
    if (isDone(outcome, userRefusals(here))) askForNewLogin();
  }
}
