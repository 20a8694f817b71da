import type { codes } from "@/codes";
import type { Restrictions } from "@/wire/plan";

export type PermissionName = keyof typeof codes.userRestrictedActions;

/** Whether the plan closes something. A limit closes it too, even one of zero. */
export type Restriction = boolean | { limit: number };

/** Plans that say nothing of a name allow it; the empty text forbids it; digits are a limit. */
export function readRestriction(map: Restrictions | undefined, name: string): Restriction {
  const value = map?.[name] ?? undefined;
  if (value === undefined) return false;
  const limit = Number.parseInt(value, 10);
  return Number.isNaN(limit) || { limit };
}

/** A restriction where a number is asked for: 1 when it has no limit, 0 when there is none. */
export function countOf(restriction: Restriction): number {
  return typeof restriction === "object" ? restriction.limit : Number(restriction);
}
