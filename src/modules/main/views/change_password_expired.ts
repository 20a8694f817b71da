/*
 * Shows the form for replacing an expired password, checks the entries, sends them and turns the
 * reply into messages and marked fields. The entries live only in the page and are read from there
 * when needed; the view model holds just the names of the fields at fault, from which the template
 * draws the marks. Control runs from #submit, which checks locally, through #change, which sends,
 * to #tell, which reads the reply. A successful change leads to the login screen, as does opening
 * the page without a known user.
 */
import Backbone from "backbone";
import { html } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { findPasswordFaults, loadPasswordPolicy, newPasswordField } from "@/common/new_password";
import { errorText } from "@/common/refusals";
import { button, field, page, passwordField } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import type { PlainTextKey } from "@/i18n/text_types";
import { showMessage } from "@/lib/messages";
import { codes } from "@/services/codes";
import { appState } from "@/services/navigation/app_state";
import { withSpinner } from "@/services/requests/sync";
import { dataModel } from "@/services/session/data_model";
import { userManager } from "@/services/user_managment/user_manager";
import type { Reply } from "@/wire/reply";

const { errors } = codes;

/** Refusals that have another text here than elsewhere. */
const refusals: Readonly<Record<number, PlainTextKey>> = {
  [errors.ServiceSuspended]: "loginSuspended",
  [errors.Lockout]: "loginLockout",
  [errors.WrongPassword]: "loginMsgUserOrPwd",
  [errors.PasswordExpired]: "loginMsgUserOrPwd",
};

const toLogin = () => {
  location.hash = "#login";
};

/** Lets somebody whose password has expired choose a new one and log in again. */
export default class ChangePasswordExpired extends View {
  /**
   * Holds field names as the inputs carry them, such as "oldPassword", because the template looks
   * them up by that name.
   */
  override viewModel = new Backbone.Model<{ faults: string[] }>({ faults: [] });

  override className(): string {
    return "page-wrapper";
  }

  override async onShow(): Promise<void> {
    // The address comes from the session, so an empty field means that there is nobody to change a
    // password for. It is read from the page: the form must have been drawn by now, or everybody
    // would be sent to the login.
    if (!this.#entry("email")) return toLogin();
    this.listenTo(appState, "app:backButton", () => history.back());
    await withSpinner(loadPasswordPolicy);
  }

  override template(): Markup {
    const faults = this.#faults;
    // An empty old_username counts as missing too, and username takes its place. The field is
    // disabled, yet its value is what #change sends.
    const { old_username, username } = dataModel.session.attributes;
    return page({
      title: getText("loginChangePassword"),
      onBack: toLogin,
      content: html`<form class="stack" novalidate @submit=${this.#submit} @input=${this.#unmark}>
        ${field({
          name: "email",
          label: getText("loginEmailAddress"),
          type: "email",
          autocomplete: "username",
          value: old_username || username,
          disabled: true,
        })}
        ${passwordField({
          name: "oldPassword",
          label: getText("loginOldPassword"),
          autocomplete: "current-password",
          isMarked: faults.includes("oldPassword"),
        })}
        ${newPasswordField({
          name: "newPassword",
          label: getText("loginNewPassword"),
          isMarked: faults.includes("newPassword"),
          isAllowed: (text) => text !== this.#entry("oldPassword"),
        })}
        ${passwordField({
          name: "confirmPassword",
          label: getText("loginConfirmPassword"),
          autocomplete: "new-password",
          enterKey: "done",
          isMarked: faults.includes("confirmPassword"),
        })}
        <div class="btn-container-bottom">
          ${button(getText("loginChangePasswordOk"), { submit: true })}
        </div>
      </form>`,
    });
  }

  get #faults(): string[] {
    return this.viewModel.get("faults") ?? [];
  }

  /**
   * A field that isn't on the page reads the same as an empty one.
   */
  #entry(name: string): string {
    return this.find<HTMLInputElement>(`[name=${name}]`)?.value ?? "";
  }

  /**
   * The form listens for input events that bubble up, so typing in one field takes the marks off
   * all of them. An arrow function keeps hold of the view when the template passes it on as a bare
   * listener.
   */
  #unmark = (): void => {
    if (this.#faults.length) this.viewModel.set({ faults: [] });
  };

  #submit = (event: Event): void => {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault();
    const oldPassword = this.#entry("oldPassword");
    const newPassword = this.#entry("newPassword");
    // Trimming serves this test only. Three spaces count as empty, but a password with a space at
    // either end is sent exactly as typed.
    if (!oldPassword.trim()) {
      showMessage({
        title: texts.titleFillOldPassword,
        message: texts.fillOldPassword,
        button: texts.popupClose,
      });
      this.viewModel.set({ faults: ["oldPassword"] });
      return;
    }
    // The new password is checked only once the old one is filled in, so its faults never appear
    // together with a missing old password.
    const faults = findPasswordFaults(newPassword, this.#entry("confirmPassword"));
    // Set even when the list is empty, which clears the marks of an earlier attempt.
    this.viewModel.set({ faults });
    if (!faults.length) void this.#change(oldPassword, newPassword);
  };

  async #change(oldPassword: string, newPassword: string): Promise<void> {
    const outcome = await withSpinner(() =>
      userManager.changePasswordForUser(this.#entry("email"), oldPassword, newPassword),
    );
    // Only a reply can be read by #tell; with another kind of outcome this view says nothing.
    if (outcome.kind === "reply") this.#tell(outcome.reply);
  }

  #tell(reply: Reply & { apiMethod: string }): void {
    const { Response } = reply;
    if (Response === errors.OK) showMessage(texts.users.popups.passwordChanged, toLogin);
    else if (Response === errors.AppIsOutdated) {
      PubSubService.publish("displayStoreApplicationUpdateMessage", false);
    } else if (reply.ResponseDescription !== "NewPasswordInvalidByHistory") {
      // Every refusal that gets this far is put down to the old password, whatever its code.
      this.viewModel.set({ faults: ["oldPassword"] });
      // A code in the table gets the text from there, so WrongPassword and PasswordExpired read
      // alike; any other code falls back on the general error text.
      const own = refusals[Response];
      showMessage({
        title: texts.popupErrorTitle,
        message: own ? getText(own) : errorText(reply),
      });
    }
  }
}
