import type { codes } from "@/codes";
import type { Restrictions } from "@/wire/plan";

export type PermissionName = keyof typeof codes.userRestrictedActions;

/**
 * False if something is allowed, true if it is forbidden, or its limit. A limit is an object, so
 * that one of 0 is truthy, too.
 */
export type Restriction = boolean | { limit: number };

/**
 * Reads a restriction of the plan. A missing name means "allowed", an empty text "forbidden", and
 * digits are a limit.
 */
export function readRestriction(map: Restrictions | undefined, name: string): Restriction {
  const value = map?.[name] ?? undefined;
  if (value === undefined) return false;
  const limit = Number.parseInt(value, 10);
  return Number.isNaN(limit) || { limit };
}

/**
 * Returns a restriction as a number: its limit, 1 if it has none, or 0 if nothing is restricted.
 */
export function countOf(restriction: Restriction): number {
  return typeof restriction === "object" ? restriction.limit : Number(restriction);
}
