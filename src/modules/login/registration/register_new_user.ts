/*
 * Collects the data of a new owner and lets them go on to the hub's configuration only with a
 * confirmed email address. `check` validates the entries, then `save` stores them through `#keep`
 * and asks for the state of the address. If it isn't confirmed yet, `#sendMail` requests a
 * confirmation mail and opens the page about it. The entries stay in `ftrManager`, from which
 * `fields` fills the form when the user returns and `registerHub` takes the account's data.
 */
import type { Markup } from "@/base/view";
import { codes } from "@/codes";
import { type Entries, type FormField, FormScreen } from "@/common/forms/form_screen";
import { findPasswordFaults } from "@/common/forms/new_password";
import { errorText } from "@/common/refusals";
import { texts } from "@/i18n/manager";
import { checkEmail, checkPhoneNumber, checkUserFullName } from "@/lib/input_validation";
import { showMessage } from "@/lib/messages";
import { fromHere } from "@/lib/screen_router";
import { panelSettings } from "@/services/hub/panel_settings";
import { appState } from "@/services/navigation/app_state";
import { ftrManager } from "@/services/registration/ftr_manager";
import { languagesManager } from "@/services/registration/languages_manager";
import { isDone, type RefusalTable } from "@/services/requests/refusal_table";
import { withSpinner } from "@/services/requests/waits";
import {
  isUserEmailConfirmed,
  sendConfirmationEmail,
} from "@/services/settings/email_confirmation";
import { wizardPage } from "./wizard_page";

type Name = "email" | "newPassword" | "confirmPassword" | "fullName" | "phone";

const { Confirmed } = codes.emailConfirmationStatus;

/**
 * Asks for the data of the owner's new account. The server creates it when the hub is registered.
 */
export default class NewAccount extends FormScreen<Name> {
  readonly #known = ftrManager.getFtrData();

  override className(): string {
    return "page-wrapper";
  }

  override onShow(): void {
    this.listenTo(appState, "app:backButton", this.#back);
    // Nothing waits for this list here. `registerHub` looks up the owner's language in it later,
    // and finds no code if the list is missing.
    void languagesManager.recoverData();
    this.find("input")?.focus();
  }

  override template(): Markup {
    return wizardPage({
      step: 2,
      title: texts.ftr.newUserTitle,
      onBack: this.#back,
      content: this.form(),
    });
  }

  override fields(): FormField<Name>[] {
    // The stored data may belong to an existing account chosen before, which must not fill this
    // form. In that case the empty object leaves the values undefined.
    const isBack = this.#known.registerType === "new";
    const { userName, password, confirmPasword, name, phoneNumber } = isBack ? this.#known : {};
    return [
      {
        name: "email",
        label: texts.loginEmailAddress,
        type: "email",
        autocomplete: "username",
        maxLength: 50,
        value: userName,
      },
      { name: "newPassword", label: texts.loginPassword, secret: "new", value: password },
      {
        name: "confirmPassword",
        label: texts.ftr.confrimPasswordInput,
        secret: "known",
        autocomplete: "new-password",
        value: confirmPasword,
      },
      {
        name: "fullName",
        label: texts.ftr.fullnameInput,
        autocomplete: "name",
        value: name,
      },
      {
        name: "phone",
        label: texts.ftr.phoneNumberInput,
        type: "tel",
        autocomplete: "tel",
        value: phoneNumber,
      },
    ];
  }

  override submitLabel(): string {
    return texts.ftr.next;
  }

  /**
   * Stops at the first fault, in the order of the fields. Only the address and the phone number
   * get their message here; for the passwords and the name just the fields are returned.
   */
  override check(entries: Entries<Name>): readonly Name[] {
    const { email, newPassword, confirmPassword, fullName, phone } = entries;
    const { popupErrorTitle: title, errors } = texts;
    if (!checkEmail(email)) {
      showMessage({ title, message: errors.InvalidEmail });
      return ["email"];
    }
    const faults = findPasswordFaults(newPassword, confirmPassword);
    if (faults.length) return faults;
    if (!checkUserFullName(fullName)) return ["fullName"];
    if (checkPhoneNumber(phone)) return [];
    showMessage({ title, message: errors.PhoneRequerd });
    return ["phone"];
  }

  override async save(entries: Entries<Name>): Promise<readonly Name[] | undefined> {
    this.#keep({ ...entries, email: entries.email.toLowerCase() });
    const { goTo, isHere } = fromHere();
    const outcome = await withSpinner(isUserEmailConfirmed);
    // Without a reply, or if the user has left, nothing more happens here, but the entries are
    // already stored.
    if (!isHere() || outcome.kind !== "reply") return undefined;
    // The refusals in this table concern the address, so only that field is marked.
    if (!isDone(outcome, addressRefusals())) return ["email"];
    if (outcome.reply.emailConfirmationStatus === Confirmed) goTo("#hubConfiguration");
    else await this.#sendMail();
    return undefined;
  }

  async #sendMail(): Promise<void> {
    const { goTo, isHere } = fromHere();
    const outcome = await withSpinner(() => sendConfirmationEmail(true));
    // `isHere` is tested first, so `isDone` isn't called for a user who has left.
    if (isHere() && isDone(outcome, mailRefusals())) goTo("#emailConfirmationGeneric");
  }

  /** Keeps the entries, since the terms lead back to this form. */
  #back = (): void => {
    // `check` doesn't run on this way out, so incomplete entries are stored too, and the address
    // keeps its capitals.
    this.#keep(this.entries);
    location.hash = "#eulaAndPrivacyNoticeGeneric";
  };

  /**
   * The type "new" makes `fields` fill the form again and `registerHub` create an account. The key
   * `confirmPasword` has to be spelled as in `fields`, or the repeated password would be missing
   * on return.
   */
  #keep({ email, newPassword, confirmPassword, fullName, phone }: Entries<Name>): void {
    ftrManager.addData({
      registerType: "new",
      userName: email,
      password: newPassword,
      confirmPasword: confirmPassword,
      name: fullName,
      phoneNumber: phone,
      languageCode: panelSettings.getPanelTypeCode(),
    });
  }
}

function addressRefusals(): RefusalTable {
  const { AddNewUserError, errors, popupClose: button, users } = texts;
  const { title } = AddNewUserError;
  return {
    UserNameError: { title, message: users.UserNameError, button },
    EmailBelongsToBackofficeUser: { title, message: errors.EmailBelongsToBackofficeUser, button },
    // The reply is spread last, so an `apiMethod` of its own replaces the default.
    other: (reply) => ({ title, message: errorText({ apiMethod: "", ...reply }), button }),
  };
}

/**
 * `UserNameError` has another text here than in `addressRefusals`. The remaining refusals share
 * the message about the failed mail.
 */
function mailRefusals(): RefusalTable {
  const { title, message, cancel } = texts.AddNewUserError;
  return {
    UserNameError: { title, message, button: cancel },
    other: { title: texts.emailPopupTitle, message: texts.errors.emailSendingErrorMessage },
  };
}
