import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { panelSettings } from "@/services/hub/panel_settings";
import { hubState } from "@/services/hub/panel_state";
import { post } from "@/services/requests/sync";
import { numericHubAccountFields } from "@/services/session/data_model";
import { forHub } from "@/services/session/lifetime";
import type { ExternalParties } from "@/wire/external_parties";
import type { PlanRecord } from "@/wire/plan";
import type { Id, Time } from "@/wire/reply";
import type { ReplyTo } from "@/wire/requests";
import { isServicePackageDataChanged } from "./changes";
import { describeEnding } from "./ending_notice";
import { type LimitationOptions, showCameraLimitation, showLimitation } from "./limitation_popups";
import { type AvailablePackage, listOffers } from "./offers";
import { Permissions } from "./permissions";
import { getPackageExpirationDate, isRenewed, type PlanTerm } from "./plan_times";

type OffersReply = ReplyTo<"ServicePackages/GetAvailableServicePackages">;
type CameraPlan = NonNullable<ExternalParties["Cameramanager"]>["ServicePackage"];

declare module "@/base/bus" {
  interface Topics {
    /** After every poll: whether the plan is another one than before. */
    "PanelServicePackage:ServicePackageDataChanged": boolean;
  }
}

const { EndOfService } = codes.servicePackageTypes;

/** Defaults that depend on whether the user has chosen what the info center lists. */
type FilterSetting =
  | "NotificationsFiltersMovedToCellularBackupChannel"
  | "NotificationsFiltersNoSimInsertedOrSimNotReady";

export type ToggleSetting =
  | FilterSetting
  | "SmartRulesEndDate"
  | "SmartRulesEndTime"
  | "SmartRulesFullDay"
  | "SmartRulesTriggerTemperatureDetectedBy"
  | "SmartRulesTriggerUts"
  | "SmartRulesTriggerSwitch"
  | "SmartRulesTriggerRecordVideo"
  | "SmartRulesTriggerSiren"
  | "SmartRulesTriggerLedBulb"
  | "SmartRulesActionSwitchDimmer"
  | "HistoryFilters"
  | "UserCanViewComfortVideo"
  | "UserCanAccessSmokeCannon"
  | "EmergencyContactsCallBeforeMaking911Call"
  | "HdCameraVideoTransmission";

/** A plan as the plan screen shows it: the one in use or the one that follows. */
export interface PackageCard {
  packageId: number | undefined;
  packageName: string;
  /** The date is one of renewal, not of the end. */
  isRenewed: boolean;
  expirationDate: string;
  packageType: string | undefined;
  /** A line about the cloud cameras' own plan, if there is one. */
  hdCamServiceName: string;
  upgradeRestricted?: boolean;
  isCMSPackage?: boolean;
}

export interface Purchase {
  email: string;
  firstName: string;
  lastName: string;
  countryId: string;
  packageId: string;
}

/** The hub's service plan: what it allows, when it ends, and which others can be bought. */
class PanelServicePackage extends Permissions {
  #lastUpdateTime: Time | undefined;
  #cameraPlan: CameraPlan | undefined;
  #offers: AvailablePackage[] | undefined;

  updateData(plan?: PlanRecord, lastUpdateTime?: Time, cameraPlan?: CameraPlan): void {
    this.#lastUpdateTime = lastUpdateTime;
    this.#cameraPlan = cameraPlan;
    const name = this.getServicePackageName();
    const isOtherPlan = Boolean(name && plan?.name && plan.name !== name);
    const isChanged =
      plan !== undefined && !isOtherPlan && isServicePackageDataChanged(this.attributes, plan);
    if (plan) this.set(plan);
    if (isOtherPlan) askForRestart();
    PubSubService.publish("PanelServicePackage:ServicePackageDataChanged", isChanged);
  }

  /** What belonged to one hub isn't shown for the next. */
  clearData(): void {
    this.#lastUpdateTime = undefined;
    this.#cameraPlan = undefined;
    this.#offers = undefined;
  }

  getServicePackageId = () => this.get("id");
  getServicePackageName = () => this.get("name") ?? "";
  getServicePackageSettingsItem = (name: string) => this.get("settings")?.[name];

  /** "enabled" or "disabled", where the plan has a default. */
  defaultToggleSetting(name: ToggleSetting): string | undefined {
    if (name.startsWith("NotificationsFilters") && this.isFilterSaved()) return undefined;
    return this.getServicePackageSettingsItem(name) || undefined;
  }

  getDefaultMasterNotificationSettings = () =>
    this.getServicePackageSettingsItem("DefaultMasterNotificationSettings");
  getDefaultStandardNotificationSettings = () =>
    this.getServicePackageSettingsItem("DefaultStandardNotificationSettings");

  isFilterSaved = () => hubState.isFilterSaved();

  displayFeaturesLimitationsMessage(options?: LimitationOptions): void {
    showLimitation(this, options);
  }

  displayFeaturesLimitationsMessageHDCamera(options?: LimitationOptions): void {
    showCameraLimitation(options);
  }

  packageAboutToEndNotification = () => describeEnding(this.attributes, this.#lastUpdateTime);

  getPackageExpirationDate(isPlanEnd = false, plan: PlanTerm = this.attributes): string {
    return getPackageExpirationDate(isPlanEnd, plan);
  }

  getServicePackagesData(): PackageCard[] {
    const { distributorId, nextServicePackage } = this.attributes;
    const isCMSPackage = !distributorId;
    const isLast = isCMSPackage || nextServicePackage?.type === EndOfService;
    const next = isLast ? undefined : nextServicePackage;
    const card = this.#describe(this.attributes, Boolean(next));
    return [
      {
        ...card,
        isRenewed: card.isRenewed && !next,
        upgradeRestricted: isCMSPackage && !panelSettings.getBillingParameters(),
        isCMSPackage,
      },
      ...(next ? [this.#describe(next, false)] : []),
    ];
  }

  #describe(plan: Partial<PlanRecord>, isPlanEnd: boolean): PackageCard {
    const name = this.#cameraPlan?.Name;
    return {
      packageId: plan.id,
      packageName: plan.name ?? "",
      isRenewed: isRenewed(plan),
      expirationDate: getPackageExpirationDate(isPlanEnd, plan),
      packageType: plan.type,
      hdCamServiceName: name
        ? getText(["ipCameraManagerSection", "IpCamerasManagerServicePackageScreenName"], { name })
        : "",
    };
  }

  /** Whether the server has answered. */
  async getAvailableServicePackages(): Promise<boolean> {
    const outcome = await post(
      "ServicePackages/GetAvailableServicePackages",
      numericHubAccountFields(),
      { spinner: true },
    );
    if (outcome.kind === "reply") this.setAvailableServicePackages(outcome.reply);
    return outcome.kind === "reply";
  }

  setAvailableServicePackages({ ServicePackagesData }: Partial<OffersReply>): void {
    this.#offers = listOffers(ServicePackagesData ?? [], this.attributes);
  }

  getStoredAvailableServicePackages = () => this.#offers;

  /** Buys a plan once the payment provider has given a token for the card. */
  setServicePackage({ packageId, ...billingInfo }: Purchase, token: string) {
    return post("ServicePackages/SetServicePackage", {
      ...numericHubAccountFields(),
      packageId,
      token,
      additionalPassword: null,
      billingInfo,
    });
  }

  /** Removes the notice that offers a plan to the user. */
  async deletePackageOffering(notificationId: Id): Promise<void> {
    await post("ServicePackages/DeletePackageOfferingNotification", {
      ...numericHubAccountFields(),
      notificationId: String(notificationId),
    });
  }
}

/** Everything on the screens depends on the plan, so a new one needs a new start. */
function askForRestart(): void {
  const restart = () => {
    location.hash = "#dashboard";
    location.reload();
  };
  showMessage(texts.popupChangeServicePackage, restart);
}

export const panelServicePackage = forHub(new PanelServicePackage());
