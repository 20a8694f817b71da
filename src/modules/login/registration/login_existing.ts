/*
 * Takes the email address and password of an existing account and has them validated before the
 * hub is registered for it. `check` looks at the entries without asking the server. `save` then
 * stores them in `ftrManager`, sends the request and picks the next page from the reply. Welcome
 * codes lead to the terms or on to the hub, while other codes go to `#refuse`, which returns the
 * fields to mark.
 */
import { PubSubService } from "@/base/bus";
import type { Markup } from "@/base/view";
import { codes } from "@/codes";
import { goOnToHub } from "@/common/account/go_on_to_hub";
import { type Entries, type FormField, FormScreen } from "@/common/forms/form_screen";
import { errorText } from "@/common/refusals";
import { getText, texts } from "@/i18n/manager";
import type { PlainTextKey } from "@/i18n/text_types";
import { showMessage } from "@/lib/messages";
import { fromHere } from "@/lib/screen_router";
import { appState } from "@/services/navigation/app_state";
import { ftrManager } from "@/services/registration/ftr_manager";
import { explain } from "@/services/requests/explanations";
import { withSpinner } from "@/services/requests/waits";
import { emailStart } from "@/services/session/login_record";
import { getEula } from "@/services/settings/terms";
import type { Reply } from "@/wire/reply";
import { goTo, wizardPage } from "./wizard_page";

type Name = "email" | "password";

const { errors } = codes;
/**
 * The wizard's `goTo` returns a handler, so the app's back button and the page's own one can share
 * it.
 */
const back = goTo("#ftrStepTwo");

/**
 * Codes with which the registration goes on. If the password has expired, `sessionState` asks the
 * user for a new one.
 */
const welcome: readonly number[] = [errors.OK, errors.NoAssociatedPanel, errors.PasswordExpired];

/** Refusals that have another text here than elsewhere. */
const refusals: Readonly<Record<number, PlainTextKey>> = {
  [errors.ServiceSuspended]: "loginSuspended",
  [errors.Lockout]: "loginLockout",
  [errors.WrongPassword]: "loginMsgUserOrPwd",
};

/** Asks for the login of an existing account, which will also own the new hub. */
export default class ExistingAccount extends FormScreen<Name> {
  override className(): string {
    return "page-wrapper";
  }

  override onShow(): void {
    this.listenTo(appState, "app:backButton", back);
    this.find("input")?.focus();
  }

  override template(): Markup {
    return wizardPage({
      step: 2,
      title: texts.ftr.existingUser,
      onBack: back,
      content: this.form(),
    });
  }

  override fields(): FormField<Name>[] {
    return [
      {
        name: "email",
        label: texts.loginEmailAddress,
        type: "email",
        autocomplete: "username",
      },
      {
        name: "password",
        label: texts.loginPassword,
        secret: "known",
        autocomplete: "current-password",
      },
    ];
  }

  override submitLabel(): string {
    return texts.ftr.next;
  }

  /**
   * Stops at the first fault, so a bad address hides an empty password until the next try. Any
   * password that isn't empty passes here.
   */
  override check({ email, password }: Entries<Name>): readonly Name[] {
    // The screen for changing an expired password shows this address.
    PubSubService.publish("data.sessionData", { username: email });
    const { popupErrorTitle: title } = texts;
    if (!emailStart.test(email)) {
      showMessage({ title, message: texts.errors.InvalidEmail });
      return ["email"];
    }
    if (password) return [];
    showMessage({ title, message: texts.loginMsgPwdEmpty });
    return ["password"];
  }

  override async save({ email, password }: Entries<Name>): Promise<readonly Name[] | undefined> {
    // `validateCredentials` gets no arguments, so the entries have to be stored first.
    // `registerHub` reads them from the same place later.
    ftrManager.addData({ registerType: "existing", userName: email, password });
    // Has to run before the wait, so that `isHere` refers to this screen. This `goTo` hides the
    // imported one and navigates at once instead of returning a handler.
    const { goTo, isHere } = fromHere();
    const outcome = await withSpinner(() => ftrManager.validateCredentials());
    if (outcome.kind !== "reply" || !isHere()) return undefined;
    const { Response, userReadTermsAndConditions } = outcome.reply;
    if (!welcome.includes(Response)) return this.#refuse(outcome.reply);
    // Only an explicit false leads to the terms. A reply without this field goes on to the hub.
    if (userReadTermsAndConditions === false) {
      if (await withSpinner(() => getEula(true))) goTo("#eulaAndPrivacyNoticeGeneric");
    } else goOnToHub();
    return undefined;
  }

  /**
   * An outdated app is no fault of the entries, so no field is marked and the stored data stay.
   * After other refusals the data are deleted. `WrongPassword` then gets its text from `refusals`,
   * and a code that isn't in that table gets the one from `errorText`.
   */
  #refuse(reply: Reply & { apiMethod: string }): readonly Name[] {
    if (reply.Response === errors.AppIsOutdated) {
      PubSubService.publish("displayStoreApplicationUpdateMessage", false);
      return [];
    }
    ftrManager.clearFtrData();
    const own = refusals[reply.Response];
    const message = own ? getText(own) : errorText(reply);
    explain({ reply }, { title: texts.popupErrorTitle, message });
    return ["email", "password"];
  }
}
