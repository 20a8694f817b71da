import { codes } from "@/codes";
import { getFormattedDateTimeByPattern } from "@/lib/util";
import type { PlanRecord } from "@/wire/plan";
import type { Time } from "@/wire/reply";

export type PlanTerm = Partial<
  Pick<PlanRecord, "duration" | "packagePanelEndDate" | "panelEndDate">
>;

/** Parses a time of the server. All are in UTC, but some lack the "Z" at the end. */
export function toMilliseconds(time: Time | undefined): number {
  return Date.parse(`${time}`.replace(/Z?$/, "Z"));
}

/** Whether the paid period ends before the plan does, and is then renewed. */
function isRenewedBeforeItsEnd({ packagePanelEndDate, panelEndDate }: PlanTerm): boolean {
  return toMilliseconds(packagePanelEndDate) > toMilliseconds(panelEndDate);
}

export function isRenewed(plan: PlanTerm): boolean {
  return !plan.duration || isRenewedBeforeItsEnd(plan);
}

/** Returns the day on which the paid period ends or, with `isPlanEnd`, the whole plan. */
export function getPackageExpirationDate(isPlanEnd: boolean, plan: PlanTerm): string {
  const isPeriodEnd = !isPlanEnd && plan.duration && isRenewedBeforeItsEnd(plan);
  const date = isPeriodEnd ? plan.panelEndDate : plan.packagePanelEndDate;
  return date ? getFormattedDateTimeByPattern(date, codes.dateTimePatternTypes.dateOnly) : "";
}
