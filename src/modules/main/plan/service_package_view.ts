/*
 * Draws one card for each plan in a carousel and redraws when the service package data reports a
 * change. Some facts are read from the first plan and apply to the whole row of cards, while the
 * date and the look of an ended service depend on each plan. A tap on the button goes either to
 * the third-party billing process or, once the available packages have been loaded, to the screen
 * for choosing one.
 */
import { html, nothing } from "lit-html";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { Carousel } from "@/common/carousel";
import { badge, button, type Content, card, classes, fitted, icon } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { fromHere } from "@/lib/screen_router";
import { get3rdPartyBillingToken, use3rdPartyBillingProcess } from "@/services/plan/billing_page";
import { getAvailableServicePackages } from "@/services/plan/offers";
import { getServicePackagesData, type PackageCard } from "@/services/plan/plan_cards";

const { EndOfService } = codes.servicePackageTypes;

/** Shows the hub's plan and the next one, with a button to choose another. */
export default class ServicePackageView extends View {
  readonly #carousel = new Carousel(this);

  override onShow(): void {
    this.subscribe("PanelServicePackage:ServicePackageDataChanged", (isChanged) => {
      if (isChanged) this.renderSoon();
    });
  }

  override template(): Markup {
    const plans = getServicePackagesData();
    const slides = plans.map((plan, index) => this.#plan(plan, index, plans));
    return html`${this.#carousel.draw(slides, texts.servicePackage.title)}`;
  }

  override onRender(): void {
    this.#carousel.follow();
  }

  #plan(plan: PackageCard, index: number, plans: PackageCard[]): Content {
    const { active, expirationDate, nextSelected, renewalDate } = texts.servicePackage;
    // An ended service has no date to show and gets the "is-over" look.
    const isOver = plan.packageType === EndOfService;
    const isAlone = plans.length === 1;
    // The CMS flag of the first plan hides the date on all cards, not just on its own.
    const hasDate = !isOver && !plans[0]?.isCMSPackage;
    // Only the last card carries the button, so the user sees it once. With two plans it is on
    // index 1, and a restricted first plan removes it altogether.
    const hasButton = !plans[0]?.upgradeRestricted && index === plans.length - 1;
    return card(
      html`${isAlone ? nothing : badge(index === 0 ? active : nextSelected, index === 0 ? "ok" : "neutral")}
        ${plan.hdCamServiceName ? html`<span class="muted">${plan.hdCamServiceName}</span>` : nothing}
        <div class=${classes("plan-ring", { "is-over": isOver })}>
          ${icon("plan")}${fitted(plan.packageName)}
        </div>
        ${
          hasDate
            ? html`<p>
                <span class="muted">${plan.isRenewed ? renewalDate : expirationDate}</span>
                <b>${plan.expirationDate}</b>
              </p>`
            : nothing
        }
        ${hasButton ? button(this.#action(isAlone, isOver), { wide: true, onTap: choosePlan }) : nothing}`,
      "plan",
    );
  }

  #action(isAlone: boolean, isOver: boolean): string {
    const { buttonChange, buttonReactivate, buttonUpgrade } = texts.servicePackage;
    // With a next plan already listed, the button changes that choice. A lone plan is reactivated
    // if it has ended and upgraded otherwise.
    if (!isAlone) return buttonChange;
    return isOver ? buttonReactivate : buttonUpgrade;
  }
}

async function choosePlan(): Promise<void> {
  // Taken before the first await, while the tapped screen is still shown. An answer that comes
  // after the user has left then can't pull them away from the new screen.
  const { goTo } = fromHere();
  // The two ways exclude each other: with third-party billing, the available packages aren't
  // requested. Without it, the user stays here if that request gives a falsy result.
  if (use3rdPartyBillingProcess()) await get3rdPartyBillingToken();
  else if (await getAvailableServicePackages()) {
    goTo("#servicePackage/packageSelection");
  }
}
