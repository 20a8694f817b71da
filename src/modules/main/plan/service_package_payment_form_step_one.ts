/*
 * Collects the buyer's details, has the server work out the taxes and leads on to the second step.
 * The plan and any earlier billing details are read once, when the view is created. On "Next",
 * check marks wrong entries and stores notes that fields puts beside them, and save sends the
 * details. The billing object held by the payment service links the two ways out: "Back" forgets
 * it, and save goes forward only while the service still holds the very object that it sent.
 */
import { html } from "lit-html";
import type { Markup } from "@/base/view";
import { type Entries, type FormField, FormScreen } from "@/common/forms/form_screen";
import { card, icon, sectionHeader } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { checkEmail, getNameMaxLength } from "@/lib/input_validation";
import { showMessage } from "@/lib/messages";
import { fromHere } from "@/lib/screen_router";
import { appState } from "@/services/navigation/app_state";
import { servicePackagePayment } from "@/services/plan/service_package_payment";
import { countriesManager } from "@/services/registration/countries_manager";
import { isDone } from "@/services/requests/refusal_table";
import { withSpinner } from "@/services/requests/waits";
import { abandonPurchase, findPlan, paymentPage, toPlans } from "./payment_page";
import { describeTerm } from "./plan_texts";

type Name = "firstName" | "lastName" | "email" | "countryId";

const names = ["firstName", "lastName"] as const;

/**
 * The first step of a payment: the buyer's name, email address and country. The taxes depend on the
 * country.
 */
export default class ServicePackagePaymentFormStepOne extends FormScreen<Name> {
  /**
   * Undefined if there is no token or no plan with this packageId. The page may still be drawn
   * then, so the template has to cope until onShow leads away.
   */
  readonly #plan = findPlan(this.options.params?.packageId);
  /**
   * Fills in the form again when the user comes back from the second step.
   */
  readonly #billing = servicePackagePayment.get("billing");
  /**
   * Kept apart from the billing details because the page is drawn again when the list of countries
   * arrives or changes. Without it, such a drawing would put back the earlier choice.
   */
  #countryId = this.#billing?.countryId ?? "";
  #notes: Partial<Record<Name, string>> = {};
  #hasTriedToLeave = false;

  override className(): string {
    return "page-wrapper";
  }

  override onShow(): void {
    // Without a plan there is nothing to pay for. Replacing the address keeps "back" from
    // returning to this page.
    if (!this.#plan) {
      location.replace("#servicePackage");
      return;
    }
    // Backbone calls these methods with the view as their "this", so they need no binding.
    this.listenTo(appState, "app:backButton", this.#abandon);
    this.listenTo(countriesManager, "change", this.render);
    void countriesManager.recoverData();
  }

  override template(): Markup {
    return paymentPage(
      1,
      () => void this.#abandon(),
      html`${card(
        html`${icon("plan")}
          <span class="row-text">
            <b>${this.#plan?.titleText}</b>
            <span class="muted">${this.#plan && describeTerm(this.#plan)}</span>
          </span>`,
        "chosen-plan",
      )}
      ${this.form()}`,
    );
  }

  override submitLabel(): string {
    return texts.servicePackagePaymentForm.nextButton;
  }

  override fields(): FormField<Name>[] {
    const { billingDetailsTitle, countryLabel, emailLabel, firstName, lastName } =
      texts.servicePackagePaymentForm.billingDetails;
    const countries = countriesManager.get("Countries") ?? [];
    const maxLength = getNameMaxLength();
    const marked = this.viewModel.get("marked") ?? [];
    // A field shows its note only while it is marked. First and last names have no note, since a
    // message tells what is wrong with them.
    const note = (name: Name) => (marked.includes(name) ? this.#notes[name] : undefined);
    const begin = (name: Exclude<Name, "countryId">) => ({
      name,
      value: this.#billing?.[name],
      error: note(name),
    });
    return [
      {
        ...begin("firstName"),
        label: firstName,
        maxLength,
        autocomplete: "given-name",
        above: sectionHeader(billingDetailsTitle),
      },
      { ...begin("lastName"), label: lastName, maxLength, autocomplete: "family-name" },
      { ...begin("email"), label: emailLabel, type: "email", autocomplete: "email" },
      {
        name: "countryId",
        label: countryLabel,
        value: this.#countryId,
        error: note("countryId"),
        choices: countries.map(({ id, name }) => ({ value: String(id), label: name })),
        onInput: (id) => {
          this.#countryId = id;
        },
      },
    ];
  }

  /**
   * Returns the names of the fields to mark; an empty list means that the entries can be saved.
   * Names are checked first, and a wrong one ends the check, so the email address and the country
   * get their notes only once both names are right.
   */
  override check(entries: Entries<Name>): readonly Name[] {
    // The list of countries may have failed to load.
    if (!entries.countryId && !countriesManager.has("Countries")) {
      void withSpinner(countriesManager.recoverData);
    }
    const { invalidEmailFormat, mandatoryField } = texts.servicePackagePaymentForm.validationErrors;
    // Starts afresh, so that notes on entries that have since been put right don't count as faults
    // below.
    this.#notes = {};
    // Some first and last names have only one or two letters.
    const isName = (text: string) => text.trim() !== "" && text.length < getNameMaxLength();
    // The limit itself is already too long: a name must be shorter than getNameMaxLength(). A name
    // of spaces counts as missing, so "" and " " mark both fields but show one message.
    const wrong = names.filter((name) => !isName(entries[name]));
    if (wrong.length) {
      const message = getText(["UserNameRequerd", "message"], { max: getNameMaxLength() });
      showMessage({ ...texts.UserNameRequerd, message });
      return wrong;
    }
    if (!checkEmail(entries.email)) {
      this.#notes.email = entries.email ? invalidEmailFormat : mandatoryField;
    }
    if (!entries.countryId) this.#notes.countryId = mandatoryField;
    // The fields with a note are exactly the wrong ones at this point, so their keys are the
    // result.
    return Object.keys(this.#notes) as Name[];
  }

  override async save(entries: Entries<Name>): Promise<undefined> {
    const countries = countriesManager.get("Countries") ?? [];
    // The form holds ids as text, so the ids in the list are turned into text to compare them. An
    // id that isn't in the list gives an empty country name.
    const country = countries.find(({ id }) => String(id) === entries.countryId)?.name ?? "";
    const packageId = String(this.#plan?.packageId);
    // A new object for each try. The comparison after the wait is by identity, so equal details
    // from another try don't pass for these.
    const billing = { ...entries, country, packageId };
    const { goTo } = fromHere();
    const outcome = await withSpinner(() =>
      servicePackagePayment.getVatValueAndPercentage(billing),
    );
    const { tryAgainOrContactSupport: other } = texts.servicePackage.popups.errorMessages;
    // After "Back" the answer doesn't count any more.
    if (isDone(outcome, { other }) && servicePackagePayment.get("billing") === billing) {
      goTo(`#servicePackagePaymentStepTwo/${packageId}`);
    }
  }

  /**
   * Leaves the payment. If the server couldn't end it at the first try, the second one leaves it
   * anyway.
   */
  async #abandon(): Promise<void> {
    // Comes before the wait for the server, so that an answer about the taxes that arrives
    // meanwhile no longer leads to the second step.
    servicePackagePayment.forgetBilling();
    if (this.#hasTriedToLeave) return toPlans();
    // Set only after the answer. If the first try fails, this becomes true, and the next "Back"
    // goes to the plans without asking the server.
    this.#hasTriedToLeave = !(await abandonPurchase());
  }
}
