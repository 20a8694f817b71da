/*
 * Shows the order, embeds the provider's card fields and buys the plan once the provider has taken
 * the card. Events of the fields go into the view model as marks and notes, from which the page is
 * drawn. "Buy Now" goes through a fixed order: the agreement, the plan on show, an earlier
 * purchase without an answer, the card, then the purchase. The user can leave, sign in anew or
 * choose another plan during the waits, so those conditions are checked again before anything is
 * bought.
 */
import Backbone from "backbone";
import { html, nothing } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { button, type Content, card, choice, classes, sectionHeader } from "@/common/templates";
import { findText, getText, texts } from "@/i18n/manager";
import { openAppPage } from "@/lib/app_pages";
import { type AppProperties, getSetting } from "@/lib/app_properties";
import { sameId } from "@/lib/ids";
import { showMessage } from "@/lib/messages";
import { onceAtATime } from "@/lib/once_at_a_time";
import { fromHere, type ScreenOptions, untilNextRoute } from "@/lib/screen_router";
import { waitUntil } from "@/lib/wait";
import { appState } from "@/services/navigation/app_state";
import { type CardField, loadCardFields, submitCard } from "@/services/plan/card_fields";
import { servicePackagePayment } from "@/services/plan/service_package_payment";
import { errorManager } from "@/services/requests/error_manager";
import { isDone } from "@/services/requests/refusal_table";
import { withSpinner } from "@/services/requests/waits";
import { sessionNumber } from "@/services/session/lifetime";
import { cardStyle } from "./card_style";
import { abandonPurchase, findPlan, paymentPage } from "./payment_page";
import { priceOf, writeAmount } from "./plan_texts";

type Mark = "focus" | "valid" | "invalid";

/**
 * A field without an entry in marks is neither focused nor judged. Notes are kept apart from
 * marks, since a note can outlast the mark that came with it.
 */
interface State {
  isAgreed: boolean;
  isAgreementMissing: boolean;
  marks: Partial<Record<CardField, Mark>>;
  notes: Partial<Record<CardField, string>>;
}

/**
 * How long the provider may take to check a card, in milliseconds. The user may have to confirm the
 * purchase in a window of the bank.
 */
const patience = 600_000;

/**
 * Leads from the provider's error codes to the keys of the app's own texts under validationErrors.
 */
const cardFaults: Readonly<Record<string, string>> = {
  "001": "invalidCardNumber",
  "002": "enterCardSecurityNumber",
  "003": "enterCardExpiration",
  "22013": "unsupportedCardType",
};
/** Errors of the provider itself, not of a field. */
const providerFaults = ["400", "403", "404", "500"];

/**
 * Goes back without ending the purchase, unlike "Back" on the first step, so the billing details
 * are still there to fill in the form.
 */
const goBack = () => PubSubService.publish("routeBack");

/** The second step of a payment: the order and the card, whose data only the provider gets. */
export default class ServicePackagePaymentFormStepTwo extends View<ScreenOptions> {
  readonly #plan = findPlan(this.options.params?.packageId);
  /**
   * The billing details at the time this page was created. #checkPurchase compares them with those
   * that the service holds later.
   */
  readonly #billing = servicePackagePayment.get("billing");
  override viewModel = new Backbone.Model<State>({
    isAgreed: false,
    isAgreementMissing: false,
    marks: {},
    notes: {},
  });
  /** Stops waiting for the provider when a field turns out to be wrong. */
  #tellFault: (() => void) | undefined;

  override className(): string {
    return "page-wrapper";
  }

  override async onShow(): Promise<void> {
    const token = servicePackagePayment.getPaymentToken();
    // The check comes first because it also leads away from a page that has nothing to sell.
    // Without a token the card fields can't be created.
    if (!this.#checkPurchase() || !token) return;
    this.listenTo(appState, "app:backButton", goBack);
    // The provider may report an error after the user has left.
    const { isHere } = fromHere();
    const fields = await loadCardFields();
    if (!isHere()) return;
    // Without the provider's code no card can be entered, so the user gets a message, and closing
    // it ends the purchase.
    if (!fields) return this.#tellOfProvider();
    fields.hostedPaymentFieldsCreation(token, {
      onFieldEventHandler: {
        onFocus: (field) => this.#mark(field, "focus"),
        // Takes away only the mark of the focus. If the field was judged valid or wrong before it
        // lost the focus, that mark stays.
        onBlur: (field) => {
          if (this.#state.marks[field] === "focus") this.#mark(field, undefined);
        },
        onError: (field, code) => isHere() && this.#takeFault(field, code),
        onType: () => {},
        // The empty text clears the note of an earlier error. Focus and blur pass none and so keep
        // it.
        onValid: (field) => this.#mark(field, "valid", ""),
      },
      style: cardStyle(),
      ccnPlaceHolder: "",
      cvvPlaceHolder: "",
      expPlaceHolder: "MM/YY",
      expDropDownSelector: false,
    });
  }

  /**
   * Whether "Buy Now" would buy what this page shows. If not, the plan's screen opens. This happens
   * if the browser's "back" shows this page again after the user has chosen another plan.
   */
  #checkPurchase(): boolean {
    // The first condition fails if plan 13 was chosen before this page for plan 12 was created.
    // The second one fails if any choice was made afterwards, even of the same plan, since the
    // service then holds another object.
    const isShown =
      sameId(this.#billing?.packageId, this.#plan?.packageId) &&
      servicePackagePayment.get("billing") === this.#billing;
    if (!isShown) location.replace("#servicePackage");
    return isShown;
  }

  /**
   * The cast relies on the view model's starting values, which set every field. Nothing here may
   * unset one.
   */
  get #state(): State {
    return this.viewModel.attributes as State;
  }

  override template(): Markup {
    const { acceptanceOfTermsText, buyNowButton, paymentInfo } = texts.servicePackagePaymentForm;
    return paymentPage(
      2,
      goBack,
      html`${this.#summary()} ${sectionHeader(paymentInfo.paymentInfoTitle)}
        <p class="muted">${paymentInfo.creditCardLabel} Visa, Mastercard, Discover, Diners Club</p>
        ${this.#field("ccn", paymentInfo.creditCardNumberLabel)}
        <div class="card-pair">
          ${this.#field("exp", paymentInfo.expirationDateLabel)}
          ${this.#field("cvv", paymentInfo.securityCodeLabel)}
        </div>
        <p class="muted">${acceptanceOfTermsText}</p>
        ${this.#terms()}
        ${button(buyNowButton, { wide: true, onTap: this.#buyNow })}
        ${this.#legalLinks()}`,
    );
  }

  #summary(): Content {
    const plan = this.#plan;
    if (!plan) return nothing;
    const { orderSummaryTitle, taxes, totalPrice } = texts.servicePackagePaymentForm.orderSummary;
    const packageName = plan.titleText;
    const path = ["servicePackagePaymentForm", "orderSummary"] as const;
    const price = priceOf(plan);
    // The tax comes from the answer that the first step waited for. With a price of 12.05 and a
    // tax of 2.30, the rows read "12,05", "2,30" and "14,35" after the currency code.
    const vat = servicePackagePayment.get("vatValue") ?? 0;
    const row = (label: Content, amount: number) =>
      html`<div class="order-row">
        <span>${label}</span><span>${writeAmount(plan.currencyCode, amount)}</span>
      </div>`;
    return html`${sectionHeader(orderSummaryTitle)}
    ${card(
      html`<b>${getText([...path, "selectedPackageTitle"], { packageName })}</b>
        <p class="muted">${plan.packageInfoText}</p>
        ${row(getText([...path, "selectedPackageQuantity"], { packageName }), price)}
        ${row(taxes, vat)} <b>${row(totalPrice, price + vat)}</b>`,
      "stack",
    )}`;
  }

  /**
   * The inner element stays empty in the template, because the provider puts its frame there.
   * lit-html changes only the class around it when a mark changes, so the frame and what was typed
   * survive a new drawing.
   */
  #field(name: CardField, label: string): Content {
    const { marks, notes } = this.#state;
    const mark = marks[name];
    return html`<div class=${classes("field", { "is-invalid": mark === "invalid" })}>
      <span class="field-label" id="${name}-label">${label}</span>
      <div class="field-box">
        <div
          class=${classes("card-field", { [`hosted-field-${mark}`]: mark })}
          data-bluesnap=${name}
          role="group"
          aria-labelledby="${name}-label"
        ></div>
      </div>
      <span class="field-note" id="${name}-help" role="status">${notes[name]}</span>
    </div>`;
  }

  /**
   * The visible sentence contains buttons that open the legal pages, so it stands beside the
   * checkbox. The checkbox gets the same words as a plain label.
   */
  #terms(): Content {
    const form = texts.servicePackagePaymentForm;
    const { isAgreed, isAgreementMissing } = this.#state;
    const text = this.#plan?.autoRenewal ? form.checkBoxAutoRenewalText : form.checkBoxText;
    return html`<div class=${classes("terms", { "is-invalid": isAgreementMissing })}>
      ${choice("checkbox", {
        checked: isAgreed,
        isMarked: isAgreementMissing,
        label: `${text}${form.termsOfSaleLink}${form.and}${form.privacyPolicyLink}`,
        onChange: (isTicked) =>
          this.viewModel.set({ isAgreed: isTicked, isAgreementMissing: false }),
      })}
      <span>
        ${text}${link("termsOfSaleLink")}${form.and}${link("privacyPolicyLink")}
      </span>
    </div>`;
  }

  #legalLinks(): Content {
    return html`<div class="legal-links">
      ${link("cookiesLink")} ${link("cancellationRightsLink")} ${link("legalNoticeLink")}
    </div>`;
  }

  /**
   * A call without a note keeps the present one; "" clears it. The objects are copied because
   * Backbone compares old and new values: if the present object were changed in place, it would
   * find no difference and report no change.
   */
  #mark(field: CardField, mark: Mark | undefined, note = this.#state.notes[field]): void {
    const { marks, notes } = this.#state;
    this.viewModel.set({
      marks: { ...marks, [field]: mark },
      notes: { ...notes, [field]: note },
    });
  }

  #takeFault(field: CardField, code: string): void {
    // Ends the wait of a card that is being submitted, so that #buy stops without a message of its
    // own. The mark and note on the field tell the user enough. When no card is being submitted,
    // this does nothing.
    this.#tellFault?.();
    const path = ["servicePackagePaymentForm", "validationErrors", cardFaults[code] ?? ""];
    this.#mark(field, "invalid", findText(path) ?? "");
    if (providerFaults.includes(code)) this.#tellOfProvider();
  }

  #tellOfProvider(): void {
    const { tryAgainOrContactSupport } = texts.servicePackage.popups.errorMessages;
    // Taken when the message appears. If the user has gone to another screen before closing it,
    // the purchase isn't ended from there.
    const { isHere } = fromHere();
    showMessage(tryAgainOrContactSupport, () => isHere() && void abandonPurchase());
  }

  /** Until a purchase has ended, another tap does nothing. */
  readonly #buyNow = onceAtATime(() => this.#buy());

  async #buy(): Promise<void> {
    if (!this.#state.isAgreed) {
      this.viewModel.set({ isAgreementMissing: true });
      // Draws the page before the checkbox is searched for and focused.
      this.render();
      this.find(".terms input")?.focus();
      return;
    }
    if (!this.#checkPurchase()) return;
    const { goTo, isHere } = fromHere();
    // The waits below can outlast the session. A changed number means that the answer belongs to
    // an earlier session, and then nothing more is shown or bought.
    const session = sessionNumber();
    const { errorMessages, successMessages } = texts.servicePackage.popups;
    const tellOfSuccess = () =>
      showMessage(successMessages.servicePackageChangeSuccess, () => goTo("#servicePackage"));
    // An earlier purchase may have succeeded although its answer got lost. Buying again before
    // this is known could charge the user twice, so only "notBought" goes on to the card.
    if (servicePackagePayment.isUnanswered()) {
      const earlier = await withSpinner(() => servicePackagePayment.findUnanswered(), {
        mustStay: true,
      });
      if (session !== sessionNumber()) return;
      if (earlier === "bought") tellOfSuccess();
      else if (earlier === "unknown") errorManager.triggerGeneralError({});
      // Comes after the messages, so that someone who has left the page still learns how the
      // earlier purchase ended.
      if (earlier !== "notBought" || !isHere()) return;
    }
    // Whoever leaves meanwhile buys nothing.
    const card = await withSpinner(() => this.#submitCard());
    if (card === "wrongField" || !isHere() || session !== sessionNumber()) return;
    // Another plan may have been chosen while the card was checked. buy takes no argument, so it
    // can't be told here which plan the page shows.
    if (!this.#checkPurchase()) return;
    const other = errorMessages.tryAgainOrDifferentPaymentMethod;
    // A refused card skips the purchase, and its result falls through to the message below.
    const outcome =
      card === "taken"
        ? await withSpinner(() => servicePackagePayment.buy(), { mustStay: true })
        : card;
    if (outcome === "refused" || !outcome) {
      showMessage(other);
      return;
    }
    const BlueSnapServicePackageTokenError = errorMessages.tryAgainOrContactSupport;
    // A refusal because of the token advises to try again or contact support; the other text
    // suggests a different payment method.
    if (!isDone(outcome, { BlueSnapServicePackageTokenError, other })) return;
    tellOfSuccess();
  }

  /**
   * Sends the card to the provider. If the answer comes after the wait has ended, it is ignored, so
   * that nothing is bought.
   */
  async #submitCard(): Promise<"taken" | "refused" | "wrongField"> {
    // Gives #takeFault a way to end this wait. While #tellFault is set, a card is being submitted.
    const fault = new Promise<"wrongField">((resolve) => {
      this.#tellFault = () => resolve("wrongField");
    });
    const isTaken = submitCard().then((isCard) => (isCard ? "taken" : "refused"));
    // Compares times of the clock, since timers stop while a phone sleeps.
    const end = Date.now() + patience;
    // The wait also ends once #tellFault is cleared, so that it doesn't go on for ten minutes
    // after the race is decided. If the user leaves, the result is "refused" too, but #buy then
    // stops because the page is no longer on show.
    const timeUp = waitUntil(() => !this.#tellFault || Date.now() >= end, untilNextRoute()).then(
      () => "refused" as const,
    );
    // The first answer decides. A card that the provider takes after "wrongField" or after the
    // time is up can't change the result.
    const answer = await Promise.race([fault, isTaken, timeUp]);
    this.#tellFault = undefined;
    return answer;
  }
}

/**
 * A name has to be both a setting, which holds the address, and a text, which labels the button.
 */
type LegalLink = keyof AppProperties & keyof typeof texts.servicePackagePaymentForm;

function link(name: LegalLink): Content {
  const onTap = () => {
    // Read at the tap, not when the page is drawn. Without an address in the settings, the tap
    // does nothing.
    const address = getSetting(name);
    if (address) openAppPage(String(address));
  };
  return html`<button type="button" class="text-link" @click=${onTap}>
    ${texts.servicePackagePaymentForm[name]}
  </button>`;
}
