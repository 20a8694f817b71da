import type { PlanRecord } from "@/wire/plan";

/** Whether the data of a plan has changed. Changed restrictions alone don't count. */
export function isServicePackageDataChanged(
  held: Partial<PlanRecord>,
  plan: Partial<PlanRecord>,
): boolean {
  const [heldNext, next] = [held.nextServicePackage, plan.nextServicePackage];
  if (Boolean(heldNext) !== Boolean(next)) return true;
  return (
    isServicePackageDifferent(held, plan) ||
    (heldNext && next ? isServicePackageDifferent(heldNext, next) : false)
  );
}

/**
 * Compares only texts and numbers, and both as texts, since the server sends ids in either form.
 */
function isServicePackageDifferent(held: object, plan: object): boolean {
  const before = new Map(Object.entries(held));
  return Object.entries(plan).some(
    ([field, value]) =>
      ["string", "number"].includes(typeof value) && String(value) !== String(before.get(field)),
  );
}
