import { html } from "lit-html";
import type { Markup } from "@/base/view";
import { type Content, page, stepMarks } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { showMessage } from "@/lib/messages";
import { onceAtATime } from "@/lib/once_at_a_time";
import { fromHere } from "@/lib/screen_router";
import type { AvailablePackage } from "@/services/plan/offers";
import { getStoredAvailableServicePackages } from "@/services/plan/offers";
import { servicePackagePayment } from "@/services/plan/service_package_payment";
import { withSpinner } from "@/services/requests/waits";

const steps = 2;

export function paymentPage(step: number, onBack: () => void, content: Content): Markup {
  return page({
    title: texts.servicePackage.title,
    onBack,
    content: html`<div class="stack">
      ${stepMarks(step, steps)} ${content}
    </div>`,
  });
}

/**
 * Returns the plan to buy. There is none without a token for the card fields, such as after a
 * reload.
 */
export function findPlan(packageId: string | undefined): AvailablePackage | undefined {
  const plans = servicePackagePayment.getPaymentToken()
    ? getStoredAvailableServicePackages()
    : undefined;
  return plans?.find((plan) => sameId(plan.packageId, packageId));
}

const plans = "#servicePackage/packageSelection";

export const toPlans = () => {
  location.hash = plans;
};

/**
 * Ends the purchase on the server and goes back to the plans. If that fails, shows a message and
 * resolves to false. A second tap doesn't end it again.
 */
export const abandonPurchase = onceAtATime(async () => {
  const { goTo } = fromHere();
  const isDeleted = await withSpinner(() => servicePackagePayment.deleteBlueSnapToken());
  if (isDeleted) goTo(plans);
  else showMessage(texts.servicePackage.popups.errorMessages.tryAgainOrContactSupport);
  return isDeleted;
});
