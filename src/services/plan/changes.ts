import type { PlanRecord } from "@/wire/plan";

/** Whether the user should be told of a new plan record: restrictions alone don't count. */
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

/** Compares texts and numbers only, and those as text: the server writes ids in both ways. */
function isServicePackageDifferent(held: object, plan: object): boolean {
  const before = new Map(Object.entries(held));
  return Object.entries(plan).some(
    ([field, value]) =>
      ["string", "number"].includes(typeof value) && String(value) !== String(before.get(field)),
  );
}
