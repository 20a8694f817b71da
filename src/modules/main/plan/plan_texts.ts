import { findText, getText, texts } from "@/i18n/manager";
import { d2 } from "@/lib/util";
import type { AvailablePackage } from "@/services/plan/offers";

/** Returns a text such as "12 months", or "" for a plan that renews itself. */
export function describeTerm({ periodText: months }: AvailablePackage): string {
  if (!months) return "";
  return months === 1
    ? texts.servicePackage.singleDurationText
    : getText(["servicePackage", "durationText"], { durationValue: months });
}

/** Returns a text such as "/month", which follows the price. */
export const describeChargePeriod = ({ pricePeriod }: AvailablePackage): string =>
  findText(["servicePackage", "ServicePackagePeriods", pricePeriod]) ?? "";

export const priceOf = ({ priceValue, priceDecimalValue = "0" }: AvailablePackage): number =>
  priceValue + Number(priceDecimalValue) / 100;

/**
 * Returns a price such as "€12.05" for screen readers. On the screen, small digits mark the cents.
 */
export function writePrice(plan: AvailablePackage): string {
  const cents = plan.priceDecimalValue ? `.${plan.priceDecimalValue}` : "";
  return `${plan.currencySymbol}${plan.priceValue}${cents}`;
}

/** Returns a text such as "EUR 12,05", with a comma in every language. */
export function writeAmount(currencyCode: string, amount: number): string {
  const cents = Math.round(amount * 100);
  return `${currencyCode} ${Math.floor(cents / 100)},${d2(cents % 100)}`;
}
