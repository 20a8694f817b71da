/*
 * Shows an address that awaits confirmation and lets the user request another mail, correct the
 * address or go on. The page before this one chooses a form, and the form supplies the person, the
 * texts and the actions behind the buttons. The view itself holds just the confirmation status, in
 * its model; a poll can renew it if the form follows polls. That status selects the text and one
 * of the form's two ways to go on.
 */
import Backbone from "backbone";
import { html } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { button, icon, page, parted } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { markup } from "@/i18n/markup";
import { navigationState } from "@/services/navigation/navigation_state";
import { runtimeService } from "@/services/phone/runtime_service";
import { ftrManager } from "@/services/registration/ftr_manager";
import { withSpinner } from "@/services/requests/waits";
import { sessionState } from "@/services/session/session_state";
import { editedUser } from "@/services/users/edited_user";
import { chooseForm, type Origin } from "./email_confirmation_forms";

const { NotConfirmed, ConfirmationNotRequired } = codes.emailConfirmationStatus;

/** Tells the user to confirm an email address with the link in a mail. */
export default class EmailConfirmation extends View {
  /**
   * These fields are initialised from top to bottom and each builds on those before it, so their
   * order matters: the origin chooses the form, the form names the person, and the person gives
   * the address and the status.
   */
  readonly #origin = readOrigin();
  readonly #form = chooseForm(this.#origin);
  readonly #person = this.#form.getPerson();
  /**
   * `||` also passes over an empty email, so that the user name can serve, as it does during a
   * registration. An empty result means that no address is known, which `onShow` checks.
   */
  readonly #address = this.#person?.email || this.#person?.userName || "";
  override viewModel = new Backbone.Model({ status: this.#readStatus() });

  override className(): string {
    return "page-wrapper";
  }

  override onShow(): void {
    // A reload has lost the unfinished login or registration, so the user starts again.
    if (!this.#address && !sessionState.alreadyLoggedIn()) {
      // `replace` leaves no entry for this screen in the history, so going back doesn't return to
      // it without an address.
      location.replace(ftrManager.getRestart());
    }
    // The polled status is that of the logged-in user, so a form about somebody else, such as a
    // user just added, must not take it over.
    if (!this.#form.followsPolls) return;
    // Keeps the unsaved changes of a user's record, since the way back may lead there.
    editedUser.draft?.heldBy(this, 2000);
    // A message without a status falls back to the person's record. `??` lets a status of 0
    // through, where `||` would discard it.
    this.subscribe("userManager:emailConfirmationStatusUpdate", (status) =>
      this.viewModel.set({ status: status ?? this.#readStatus() }),
    );
  }

  override template(): Markup {
    const status = this.#status;
    const isRequired = status === ConfirmationNotRequired;
    const link = (text: string, onTap: () => void) =>
      html`<button type="button" class="text-link" @click=${onTap}>${text}</button>`;
    return page({
      title: getText(["emailConfirmation", isRequired ? "titleRequired" : "title"]),
      onBack: this.#form.goBack,
      content: html`<div class="mail-notice">
          <p>${markup(["emailConfirmation", this.#form.info(this.#origin, status)])}</p>
          ${icon("mail")}
          <p>${getText(["emailConfirmation", "sentConfirmation"])}<b>${parted(this.#address)}</b></p>
          <p>
            ${getText(["emailConfirmation", "toBegin"], {
              productName: runtimeService.get("productName") ?? "",
            })}
          </p>
          <p>
            ${getText(["emailConfirmation", "ifYouDidNotGetEmail"])}${link(
              getText(["emailConfirmation", "requestNewEmail"]),
              this.#requestMail,
            )}
          </p>
          <p>
            ${getText(["emailConfirmation", "wrongEmail"])}${link(
              getText(["emailConfirmation", "change"]),
              () => this.#form.changeAddress(this.#origin, this.#address),
            )}
          </p>
        </div>
        <div class="btn-container-bottom">
          ${button(getText(["emailConfirmation", this.#form.isStep ? "buttonNext" : "buttonOK"]), { onTap: this.#goOn })}
        </div>`,
    });
  }

  get #status(): number {
    return this.viewModel.get("status") ?? NotConfirmed;
  }

  /**
   * The status can come under either spelling, so both are tried. A person with neither, or no
   * person at all, counts as not confirmed.
   */
  #readStatus(): number {
    const { emailConfirmationStatus, EmailConfirmationStatus } = this.#person ?? {};
    return emailConfirmationStatus ?? EmailConfirmationStatus ?? NotConfirmed;
  }

  /**
   * An arrow function, because the template passes it on as a tap handler and it still needs this
   * view as `this`.
   */
  #requestMail = async (): Promise<void> => {
    const outcome = await withSpinner(() => this.#form.sendMail(this.#address));
    // Only a reply leads to a toast; any other outcome ends here.
    if (outcome.kind !== "reply") return;
    const isSent = outcome.reply.Response === codes.errors.OK;
    PubSubService.publish(
      "openToast",
      isSent
        ? getText(["emailConfirmation", "toastEmailSent"], { userName: this.#address })
        : getText(["emailConfirmation", "toastEmailError"]),
    );
  };

  /**
   * Any status but `NotConfirmed` takes the confirmed way, so `ConfirmationNotRequired` does too.
   */
  #goOn = (): void => {
    if (this.#status === NotConfirmed) this.#form.goOnUnconfirmed(this.#origin);
    else this.#form.goOn();
  };
}

/** Returns the page before this one, and the user's id if that page's address has one. */
function readOrigin(): Origin {
  // "notificationOptions&7" gives the name "notificationOptions" and the id "7", as text.
  // "users/create/new" has no "&", so it is the name as a whole and the id is `undefined`. Without
  // a last page the name is empty.
  const [name = "", userId] = (navigationState.getLastPage() ?? "").split("&");
  return { name, userId };
}
