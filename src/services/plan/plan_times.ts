import { codes } from "@/codes";
import { getFormattedDateTimeByPattern } from "@/lib/util";
import type { PlanRecord } from "@/wire/plan";
import type { Time } from "@/wire/reply";

export type PlanTerm = Partial<
  Pick<PlanRecord, "duration" | "packagePanelEndDate" | "panelEndDate">
>;

/** The server leaves the "Z" away in some of its times. */
export function toMilliseconds(time: Time | undefined): number {
  return Date.parse(`${time}`.replace(/Z?$/, "Z"));
}

/** The paid period ends before the plan does, and is then renewed. */
function isRenewedBeforeItsEnd({ packagePanelEndDate, panelEndDate }: PlanTerm): boolean {
  return toMilliseconds(packagePanelEndDate) > toMilliseconds(panelEndDate);
}

export function isRenewed(plan: PlanTerm): boolean {
  return !plan.duration || isRenewedBeforeItsEnd(plan);
}

/** The day on which the plan or, unless its own end is asked for, its paid period ends. */
export function getPackageExpirationDate(isPlanEnd: boolean, plan: PlanTerm): string {
  const isPeriodEnd = !isPlanEnd && plan.duration && isRenewedBeforeItsEnd(plan);
  const date = isPeriodEnd ? plan.panelEndDate : plan.packagePanelEndDate;
  return date ? getFormattedDateTimeByPattern(date, codes.dateTimePatternTypes.dateOnly) : "";
}
