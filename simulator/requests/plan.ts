/*
 * Offers service packages for sale and switches the hub to the one bought. The client lists the
 * offers, fetches a payment token, may ask for the tax, and then buys with the package's id and
 * that token. No payment is made, and buying simply replaces hub.plan.
 */
import type { PlanOffer } from "../../src/wire/plan";
import { just, nullable, record, text } from "../checks";
import { refuse } from "../codes";
import { numericHubAccount, request } from "../endpoint";
import { plans } from "../plans";

const vat = 0.2;

/**
 * A Duration of null stands for a package that renews monthly, and a number for one paid once that
 * ends after so many months. The texts and the charge period all follow from this, and 12 months
 * also gets the ribbon.
 */
function offer(Id: number, Name: string, Price: number, Duration: number | null): PlanOffer {
  return {
    Id,
    Name,
    Type: "Regular",
    PriceAndMarketing: {
      Price,
      PromoRibbon: Duration === 12 ? "Best price" : "",
      Duration,
      DurationText: Duration === null ? "Monthly" : `${Duration} months`,
      Currency: { Symbol: "£", Code: "GBP" },
      ChargePeriod: Duration === null ? "MONTHLY" : "ONCE",
      InformativeMainText: Name,
      InformativeSecondaryText: Duration === null ? "Renews itself" : "Ends by itself",
    },
  };
}

const offers = [
  offer(11, "Complete monthly", 9.9, null),
  offer(12, "Complete half-year", 49.9, 6),
  offer(13, "Complete year", 89.9, 12),
];

export const plan = [
  request("ServicePackages/GetAvailableServicePackages", "hub", numericHubAccount, () => ({
    ServicePackagesData: offers,
  })),
  request("ServicePackages/GetBlueSnapPaymentFieldsToken", "hub", numericHubAccount, () => ({
    Token: "simulated-token",
  })),
  request(
    "ServicePackages/DeleteBlueSnapPaymentFieldsToken",
    "hub",
    { ...numericHubAccount, token: nullable(text) },
    () => undefined,
  ),
  request(
    "ServicePackages/GetVatValueAndPercentage",
    "hub",
    { ...numericHubAccount, countryId: text, servicePackageId: text },
    ({ servicePackageId }) => {
      const chosen = offers.find((each) => String(each.Id) === servicePackageId);
      // Rounds to whole pence: 49.9 * 0.2 gives 9.98. An unknown package counts as price 0 and so
      // gives 0, not a refusal.
      return { vatValue: Math.round((chosen?.PriceAndMarketing.Price ?? 0) * vat * 100) / 100 };
    },
  ),
  request(
    "ServicePackages/SetServicePackage",
    "hub",
    {
      ...numericHubAccount,
      packageId: text,
      token: text,
      additionalPassword: just(null),
      billingInfo: record({ email: text, firstName: text, lastName: text, countryId: text }),
    },
    ({ packageId, token }, { hub }) => {
      const chosen = offers.find((each) => String(each.Id) === packageId);
      if (!chosen) return refuse.NoRecordFound;
      // Only the token that the token request above hands out is accepted.
      if (token !== "simulated-token") return refuse.BlueSnapServicePackageTokenError;
      const duration = chosen.PriceAndMarketing.Duration;
      // The hub gets a fresh full plan, with the id, name and duration of the offer written over
      // it. Nothing of the old plan is carried over.
      hub.plan = { ...plans.full(hub.clock), id: chosen.Id, name: chosen.Name, duration };
    },
  ),
  request(
    "ServicePackages/DeletePackageOfferingNotification",
    "hub",
    { ...numericHubAccount, notificationId: text },
    ({ notificationId }, { member }) => {
      // Offers are kept for each member, so other members of the hub still see theirs. An unknown
      // id removes nothing and still succeeds.
      member.offers = member.offers.filter((each) => String(each.Id) !== notificationId);
    },
  ),
];
