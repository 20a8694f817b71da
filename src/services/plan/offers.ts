import { attemptEach } from "@/base/attempt";
import { codes } from "@/codes";
import { sameId } from "@/lib/ids";
import { d2 } from "@/lib/util";
import { post } from "@/services/requests/sync";
import { numericHubAccountFields } from "@/services/session/data_model";
import { whenHubEnds } from "@/services/session/lifetime";
import type { PlanOffer, PlanRecord } from "@/wire/plan";
import type { Id } from "@/wire/reply";
import type { ReplyTo } from "@/wire/requests";
import { panelServicePackage } from "./panel_service_package";

/** A plan on offer, as the selection screen and the payment steps show it. */
export interface AvailablePackage {
  packageId: number;
  packageType: string;
  titleText: string;
  ribbonText: string;
  showRibbon: boolean;
  /** The term in months, or null for a plan that renews itself. */
  periodText: number | null;
  hasPeriod: boolean;
  currencySymbol: string;
  currencyCode: string;
  priceValue: number;
  /** Two digits; absent when the price has no cents. */
  priceDecimalValue: string | undefined;
  /** A code of `servicePackageChargePeriods`. */
  pricePeriod: string;
  packageInfoText: string;
  secondaryInfoText: string;
  autoRenewal: boolean;
  /** True for the plan in use if it renews itself: it can't be bought again. */
  isDisableSelect: boolean;
}

export interface Purchase {
  email: string;
  firstName: string;
  lastName: string;
  countryId: string;
  packageId: string;
}

type OffersReply = ReplyTo<"ServicePackages/GetAvailableServicePackages">;

let available: AvailablePackage[] | undefined;

whenHubEnds(() => {
  available = undefined;
});

/** Loads the plans on offer. Resolves to whether the server has answered. */
export async function getAvailableServicePackages(): Promise<boolean> {
  const outcome = await post(
    "ServicePackages/GetAvailableServicePackages",
    numericHubAccountFields(),
    { spinner: true },
  );
  if (outcome.kind === "reply") setAvailableServicePackages(outcome.reply);
  return outcome.kind === "reply";
}

export function setAvailableServicePackages({ ServicePackagesData }: Partial<OffersReply>): void {
  available = listOffers(ServicePackagesData ?? [], panelServicePackage.attributes);
}

export const getStoredAvailableServicePackages = () => available;

/** Buys a plan with the card that the payment provider has accepted for this token. */
export function setServicePackage({ packageId, ...billingInfo }: Purchase, token: string) {
  return post("ServicePackages/SetServicePackage", {
    ...numericHubAccountFields(),
    packageId,
    token,
    additionalPassword: null,
    billingInfo,
  });
}

/** Removes the notice that offers a plan to the user. */
export async function deletePackageOffering(notificationId: Id): Promise<void> {
  await post("ServicePackages/DeletePackageOfferingNotification", {
    ...numericHubAccountFields(),
    notificationId: String(notificationId),
  });
}

const { Registration, EndOfService } = codes.servicePackageTypes;
const notForSale: readonly string[] = [Registration, EndOfService];

/** Whether a plan can be bought. Those without a price can't. */
const isForSale = (offer: PlanOffer | null): offer is PlanOffer =>
  Boolean(offer?.PriceAndMarketing) && !notForSale.includes(offer?.Type ?? "");

function listOffers(
  offers: PlanOffer[],
  current: Partial<Pick<PlanRecord, "id" | "duration">>,
): AvailablePackage[] {
  return attemptEach(offers.filter(isForSale), ({ Id, Name, Type, PriceAndMarketing: details }) => {
    // Rounded before it is split, or 9.996 would be 9 and 100 cents.
    const cents = Math.round(details.Price * 100);
    return {
      packageId: Id,
      packageType: Type,
      titleText: Name,
      ribbonText: details.PromoRibbon,
      showRibbon: Boolean(details.PromoRibbon),
      periodText: details.Duration,
      hasPeriod: Boolean(details.DurationText),
      currencySymbol: details.Currency.Symbol,
      currencyCode: details.Currency.Code,
      priceValue: Math.floor(cents / 100),
      priceDecimalValue: cents % 100 ? d2(cents % 100) : undefined,
      pricePeriod: details.ChargePeriod,
      packageInfoText: details.InformativeMainText,
      secondaryInfoText: details.InformativeSecondaryText,
      autoRenewal: !details.Duration,
      isDisableSelect: !current.duration && !details.Duration && sameId(Id, current.id),
    };
  });
}
