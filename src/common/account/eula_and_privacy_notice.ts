/*
 * Draws the terms and the privacy notice as two cards, with buttons to accept or decline where an
 * answer is wanted. The fields settle the situation once, when the view is made: the loaded
 * content, the page before, and whether this is a login or a registration. From these the first
 * fitting entry of `termsForms` is picked, and its `choice` receives the page before when a button
 * is tapped. The mail button takes a different path during a registration than for a user with a
 * session.
 */
import { html, nothing } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { explainRefusal } from "@/common/refusals";
import { button, card, classIcon, icon, iconButton, page } from "@/common/templates";
import { findText, getText, texts } from "@/i18n/manager";
import { createDateObject } from "@/lib/util";
import { openWebPage } from "@/platform/web_page";
import { navigationState } from "@/services/navigation/navigation_state";
import { ftrManager } from "@/services/registration/ftr_manager";
import { explain } from "@/services/requests/explanations";
import { withSpinner } from "@/services/requests/waits";
import { dataModel } from "@/services/session/data_model";
import { sessionState } from "@/services/session/session_state";
import type { FurtherSection, TermsBlock } from "@/services/settings/eula_content";
import { getEulaSection, sendEulaEmail } from "@/services/settings/terms";
import { termsForms } from "./terms_forms";

/** The terms of use and the privacy notice. `getEula` has to load them before this screen opens. */
export default class EulaAndPrivacyNotice extends View {
  readonly #content = getEulaSection();
  /**
   * The fields below build on each other in this order: `#isRegistration` reads `#hasLoggedIn`,
   * and `#form` reads `#from` and `#isRegistration`. Moving one above what it reads would break
   * the view's creation.
   */
  readonly #from = navigationState.getLastPage() ?? "";
  readonly #hasLoggedIn = Boolean(dataModel.general.get("lastPageLogin"));
  readonly #isRegistration = !this.#hasLoggedIn && !sessionState.alreadyLoggedIn();
  /**
   * From "about" the terms can only be read, even if nobody is logged in, as that form comes
   * first. From "ftrStepTwo" without a login it is the registration form, and otherwise the one
   * that accepts the terms on the server.
   */
  readonly #form = termsForms.find(
    ({ from, isRegistration }) =>
      (!from || from.includes(this.#from)) && (!isRegistration || this.#isRegistration),
  );

  override className(): string {
    return "page-wrapper";
  }

  override onShow(): void {
    // A reload has lost the terms, and with them an unfinished login or registration.
    if (!this.#content) location.replace(ftrManager.getRestart());
  }

  override template(): Markup {
    // Keeps the screen empty until `onShow` has led away. Taking the content apart would throw
    // without it.
    if (!this.#content) return nothing;
    const [terms, privacy, sections] = this.#content;
    const choice = this.#form?.choice;
    return page({
      title: getText(["eulaAndPrivacy", "mainTitle"]),
      onBack:
        this.#hasLoggedIn || this.#form?.isRegistration
          ? undefined
          : () => PubSubService.publish("routeBack"),
      action: iconButton("mail", getText(["users", "email"]), { onTap: this.#sendByMail }),
      content: html`<div class="stack">
          ${card(
            html`<h2>${terms.eulaTitle}</h2>
              <p>${webLink(terms.updatedHistoryLink, lastUpdate(terms))}</p>
              <p>${terms.eulaSummary}</p>
              ${readMore(terms.eulaUrl)}`,
            "reading",
          )}
          ${card(
            html`<h2>${privacy.privacyTitle}</h2>
              <p>${privacy.privacySummary}</p>
              ${readMore(privacy.privacyUrl)}
              ${sections.map(furtherSection)}`,
            "reading",
          )}
        </div>
        ${
          choice
            ? html`<div class="btn-container-bottom">
                ${button(getText(["eulaAndPrivacy", "cancelButton"]), {
                  kind: "secondary",
                  onTap: () => choice.decline(this.#from),
                })}
                ${button(getText(["eulaAndPrivacy", "acceptButton"]), { onTap: () => choice.accept(this.#from) })}
              </div>`
            : nothing
        }`,
    });
  }

  /**
   * An arrow function in a field keeps `this` when it is handed over as `onTap`.
   */
  #sendByMail = async (): Promise<void> => {
    // Nobody is logged in yet during a registration, so the wish is only noted and the toast says
    // that the mail will follow.
    if (this.#form?.isRegistration) {
      ftrManager.setSendEulaEmailFlag();
      PubSubService.publish("openToast", getText(["eulaAndPrivacy", "emailWillBeSent"]));
      return;
    }
    const outcome = await withSpinner(sendEulaEmail);
    if (outcome.kind !== "reply") return;
    const { Response } = outcome.reply;
    if (Response === codes.errors.OK) {
      const userName = dataModel.session.get("username") ?? "";
      PubSubService.publish("openToast", getText(["eulaAndPrivacy", "emailSent"], { userName }));
    } else if (Response === codes.errors.EmailNotConfirmed) {
      // A missing confirmation gets its own text, which tells the user what to do, in place of the
      // general refusal.
      explain(outcome, texts.emailConfirmation.popups.confirmNeed);
    } else explainRefusal(outcome);
  };
}

/**
 * Returns "Last update: March 2026" for the title "Last update" and the date
 * "2026-03-01T00:00:00Z". The title stands alone if the date is missing, can't be read or has no
 * month text.
 */
function lastUpdate({ updatedHistoryLinkTitle, updatedHistoryLinkSummary }: TermsBlock): string {
  const date = createDateObject(updatedHistoryLinkSummary);
  // The month texts have lower-case English names as keys, such as "march", so the name is made in
  // English whatever language the app uses.
  const key = date.toLocaleString("en", { month: "long" }).toLowerCase();
  const month = findText(["eulaAndPrivacy", "months", key]);
  // The raw date is tested as well as the month, so a missing date shows no month whatever
  // `createDateObject` makes of it.
  const isTold = updatedHistoryLinkSummary && month;
  return isTold
    ? `${updatedHistoryLinkTitle}: ${month} ${date.getFullYear()}`
    : updatedHistoryLinkTitle;
}

/** Returns a link to a web page, or plain text if the server has sent no address. */
function webLink(url: string, text: string, id?: string) {
  const open = (event: Event) => {
    // Stops the browser from following `href` itself, which would replace the app or open the page
    // a second time.
    event.preventDefault();
    openWebPage(url);
  };
  return url ? html`<a id=${id ?? nothing} href=${url} @click=${open}>${text}</a>` : text;
}

/**
 * Without an address the whole paragraph is left out, since "read more" as plain text would lead
 * nowhere.
 */
function readMore(url: string, id?: string) {
  return url ? html`<p>${webLink(url, getText(["eulaAndPrivacy", "readMore"]), id)}</p>` : nothing;
}

/**
 * The browser opens and closes the fold, so the view keeps no state for it. `getId` gives each
 * section's link its own id.
 */
function furtherSection({ getId, sectionIcon, title, summary, url }: FurtherSection) {
  return html`<details class="fold">
    <summary>${classIcon(sectionIcon)}<span>${title}</span>${icon("chevron-down")}</summary>
    <p>${summary}</p>
    ${readMore(url, `eulaAndPrivacyLinkToReadMore_name_${getId}`)}
  </details>`;
}
