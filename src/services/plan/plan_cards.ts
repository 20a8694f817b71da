import { codes } from "@/codes";
import { getText } from "@/i18n/manager";
import { panelSettings } from "@/services/hub/panel_settings";
import type { PlanRecord } from "@/wire/plan";
import { panelServicePackage } from "./panel_service_package";
import { getPackageExpirationDate, isRenewed } from "./plan_times";

/** A plan as the plan screen shows it: the one in use or the one that follows. */
export interface PackageCard {
  packageId: number | undefined;
  packageName: string;
  /** Whether the date is the day of a renewal, not of the plan's end. */
  isRenewed: boolean;
  expirationDate: string;
  packageType: string | undefined;
  /** A line about the cloud cameras' own plan, if there is one. */
  hdCamServiceName: string;
  upgradeRestricted?: boolean;
  isCMSPackage?: boolean;
}

const { EndOfService } = codes.servicePackageTypes;

export function getServicePackagesData(): PackageCard[] {
  const { attributes } = panelServicePackage;
  const { distributorId, nextServicePackage } = attributes;
  const isCMSPackage = !distributorId;
  const isLast = isCMSPackage || nextServicePackage?.type === EndOfService;
  const next = isLast ? undefined : nextServicePackage;
  const card = describe(attributes, Boolean(next));
  return [
    {
      ...card,
      isRenewed: card.isRenewed && !next,
      upgradeRestricted: isCMSPackage && !panelSettings.getBillingParameters(),
      isCMSPackage,
    },
    ...(next ? [describe(next, false)] : []),
  ];
}

function describe(plan: Partial<PlanRecord>, isPlanEnd: boolean): PackageCard {
  const name = panelServicePackage.cameraPlan?.Name;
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
