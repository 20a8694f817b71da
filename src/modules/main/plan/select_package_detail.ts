/*
 * Shows the plans in a carousel and starts the purchase of the one that is chosen. The list lives
 * in the offers service: onShow fetches it only if it isn't stored yet, and template draws
 * whatever is stored at that time. A tap on a plan first gets a token for the card fields, since
 * the payment steps find no plan without it, and then opens the first step.
 */
import { html, nothing } from "lit-html";
import { type Markup, View } from "@/base/view";
import { Carousel } from "@/common/carousel";
import { button, type Content, card, emptyList, waiting } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { markup } from "@/i18n/markup";
import { fromHere } from "@/lib/screen_router";
import type { AvailablePackage } from "@/services/plan/offers";
import {
  getAvailableServicePackages,
  getStoredAvailableServicePackages,
} from "@/services/plan/offers";
import { servicePackagePayment } from "@/services/plan/service_package_payment";
import { explain } from "@/services/requests/explanations";
import { withSpinner } from "@/services/requests/waits";
import { describeChargePeriod, describeTerm, writePrice } from "./plan_texts";

/** The plans on sale. */
export default class SelectPackageDetail extends View {
  readonly #carousel = new Carousel(this);

  /**
   * If the plans are already stored, template has them and nothing is left to do. After a fetch
   * the user may be elsewhere, and then neither a drawing nor a redirect may follow. A failed
   * fetch replaces the address, so that the browser's "back" doesn't return to a page that waits
   * forever.
   */
  override async onShow(): Promise<void> {
    if (getStoredAvailableServicePackages()) return;
    const { isHere } = fromHere();
    const isLoaded = await getAvailableServicePackages();
    if (!isHere()) return;
    if (isLoaded) this.render();
    else location.replace("#servicePackage");
  }

  override template(): Markup {
    const plans = getStoredAvailableServicePackages();
    // No list means that it hasn't been loaded; an empty list means that there is nothing on sale.
    if (!plans) return waiting();
    if (plans.length) {
      return html`${this.#carousel.draw(plans.map(drawPlan), texts.servicePackage.title)}`;
    }
    return html`${emptyList({
      icon: "plan",
      title: markup(["servicePackage", "currentlyNoPackages"]) as Content,
      text: texts.servicePackage.contactYourProvider,
    })}`;
  }

  override onRender(): void {
    this.#carousel.follow();
  }
}

/**
 * The price is written twice. Screen readers skip the visible one, whose cents are only set apart
 * by small digits, and read the hidden text from writePrice, such as "€12.05".
 */
function drawPlan(plan: AvailablePackage): Content {
  const titleId = `plan-${plan.packageId}`;
  return card(
    html`${plan.showRibbon ? html`<div class="plan-ribbon">${plan.ribbonText}</div>` : nothing}
      <h2 id=${titleId}>${plan.titleText}</h2>
      <span class="muted">${describeTerm(plan)}</span>
      <p class="plan-price">
        <span aria-hidden="true">${plan.currencySymbol}${plan.priceValue}${
          plan.priceDecimalValue ? html`<sup>${plan.priceDecimalValue}</sup>` : nothing
        }</span><span class="visually-hidden">${writePrice(plan)}</span><small>${describeChargePeriod(plan)}</small>
      </p>
      <p>${plan.packageInfoText}</p>
      <p class="muted">${plan.secondaryInfoText}</p>
      ${button(texts.servicePackage.buttonSelect, {
        wide: true,
        disabled: plan.isDisableSelect,
        describedBy: titleId,
        onTap: () => buy(plan),
      })}`,
    "plan",
  );
}

async function buy({ packageId }: AvailablePackage): Promise<void> {
  const { goTo } = fromHere();
  const outcome = await withSpinner(() =>
    servicePackagePayment.getBlueSnapPaymentFieldsTokenRequest(),
  );
  // Only a reply is dealt with here, and one without a token is explained to the user. The next
  // page opens only with a token.
  if (outcome.kind !== "reply") return;
  if (outcome.reply.Token) goTo(`#servicePackagePaymentStepOne/${packageId}`);
  else explain(outcome, texts.servicePackage.popups.errorMessages.tryAgainOrContactSupport);
}
