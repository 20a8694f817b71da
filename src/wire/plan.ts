import type { NumericHubAccount, Reply, Time } from "./reply";

interface PlanFields {
  id: number;
  name: string;
  type: "Regular" | "Registration" | "EndOfService";
  /** In months; null if the plan renews itself. */
  duration: number | null;
  /** End of the plan. */
  packagePanelEndDate: Time;
  /** End of the paid period. */
  panelEndDate: Time;
}

/** Absent or null = allowed, "" = restricted, digits = a limit. */
export type Restrictions = Record<string, string | null>;

/** The hub's service plan. */
export interface PlanRecord extends PlanFields {
  /** Null if the plan can't be upgraded in the app. */
  distributorId: number | null;
  inGracePeriod: boolean;
  /**
   * How many days before the plan's end a notice appears. The next field says when it turns red.
   */
  maxNotificationProfileAlert: number;
  emphasizedNotification: number;
  nextServicePackage: PlanFields | null;
  /** Defaults of switches, "enabled" or "disabled", and of notification settings. */
  settings: Record<string, string>;
  userRestrictedActions: Restrictions;
  userOperationsRestrictions: { Master: Restrictions; Standard: Restrictions };
}

export interface PlanOffer {
  Id: number;
  Name: string;
  Type: string;
  PriceAndMarketing: {
    Price: number;
    PromoRibbon: string;
    /** In months; null if the plan renews itself. */
    Duration: number | null;
    DurationText: string;
    Currency: { Symbol: string; Code: string };
    ChargePeriod: string;
    InformativeMainText: string;
    InformativeSecondaryText: string;
  };
}

export interface PlanRequests {
  "ServicePackages/GetAvailableServicePackages": {
    body: NumericHubAccount;
    reply: Reply & { ServicePackagesData?: PlanOffer[] };
  };
  "ServicePackages/GetBlueSnapPaymentFieldsToken": {
    body: NumericHubAccount;
    reply: Reply & { Token?: string };
  };
  "ServicePackages/DeleteBlueSnapPaymentFieldsToken": {
    body: NumericHubAccount & { token: string | null };
    reply: Reply;
  };
  "ServicePackages/GetVatValueAndPercentage": {
    body: NumericHubAccount & { countryId: string; servicePackageId: string };
    reply: Reply & { vatValue?: number };
  };
  "ServicePackages/SetServicePackage": {
    body: NumericHubAccount & {
      packageId: string;
      token: string;
      additionalPassword: null;
      billingInfo: { email: string; firstName: string; lastName: string; countryId: string };
    };
    reply: Reply;
  };
  "ServicePackages/DeletePackageOfferingNotification": {
    body: NumericHubAccount & { notificationId: string };
    reply: Reply;
  };
}
