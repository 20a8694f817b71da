import type { Id } from "@/wire/reply";

/**
 * Compares two ids. The server sends the same id as a number in one place and as text in another.
 */
export function sameId(a: Id | null | undefined, b: Id | null | undefined): boolean {
  return a !== undefined && a !== null && String(a) === String(b);
}

/** Whether an id names a hub. In some replies the server sends 0 instead, as a number or as text. */
export function isHubId(id: Id | null | undefined): id is Id {
  return Boolean(id) && !sameId(id, 0);
}

type Text = string | null | undefined;

/**
 * Compares addresses or names without regard to upper and lower case. A missing text is never
 * equal, not even to another missing one.
 */
export function sameText(a: Text, b: Text): boolean {
  return Boolean(a) && a?.toLowerCase() === b?.toLowerCase();
}
