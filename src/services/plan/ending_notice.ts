/*
 * Decides whether the info center shows a row about the end of the plan, and words it. The plan
 * and the server's time come from the plan service. The days left are counted from them, and both
 * the decision and the texts depend on that number.
 */
import { codes } from "@/codes";
import { getText } from "@/i18n/manager";
import { DAY } from "@/lib/util";
import type { PlanRecord } from "@/wire/plan";
import type { Time } from "@/wire/reply";
import { panelServicePackage } from "./panel_service_package";
import { toMilliseconds } from "./plan_times";

/** The info center's row about a plan that ends soon or has ended. */
interface EndingNotice {
  periodDays: number;
  Name: string;
  /** How long the plan still runs, in words. */
  errorCode: string;
  servicePackageExpiration: true;
  emphasizeText: boolean;
}

const { EndOfService } = codes.servicePackageTypes;

export function packageAboutToEndNotification(): EndingNotice | false {
  // Uses the server's time, since the phone's clock may be wrong.
  const { attributes: plan, lastUpdateTime: now } = panelServicePackage;
  const { distributorId, inGracePeriod, nextServicePackage: next } = plan;
  if (!distributorId) return false;
  // A plan that follows suppresses the notice, unless it is of type `EndOfService`.
  if (!inGracePeriod && next && next.type !== EndOfService) return false;
  const days = daysLeft(plan, now);
  // Negated as a whole, so that NaN days give no notice. The grace period skips this limit.
  if (!inGracePeriod && !(days <= (plan.maxNotificationProfileAlert ?? 0))) return false;
  return {
    periodDays: days,
    Name: getText("infoCenterServicePackageName", {
      servicePackageName: days > 0 ? (plan.name ?? "") : "",
    }),
    errorCode: describeDays(days),
    servicePackageExpiration: true,
    emphasizeText: days <= (plan.emphasizedNotification ?? 0),
  };
}

function daysLeft(plan: Partial<PlanRecord>, now?: Time): number {
  // Has to come first: a plan in its grace period may also have the type `EndOfService`, which
  // would give 0.
  if (plan.inGracePeriod) return 1;
  if (plan.type === EndOfService) return 0;
  // Rounded up, so 36 hours are 2 days and the last hour still counts as 1.
  return Math.ceil((toMilliseconds(plan.packagePanelEndDate) - toMilliseconds(now)) / DAY);
}

function describeDays(periodDays: number): string {
  if (periodDays <= 0) return getText("infoCenterServicePackageExpired");
  if (periodDays === 1) return getText("infoCenterServicePackagePeriodOneDay");
  return getText("infoCenterServicePackagePeriod", { periodDays });
}
