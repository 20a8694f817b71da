import type { Id } from "@/wire/reply";

/** The server writes an id as a number here and as text there. */
export function sameId(a: Id | null | undefined, b: Id | null | undefined): boolean {
  return a !== undefined && a !== null && String(a) === String(b);
}

type Text = string | null | undefined;

/** Addresses and names are the same in any letter case; one that is missing is like no other. */
export function sameText(a: Text, b: Text): boolean {
  return Boolean(a) && a?.toLowerCase() === b?.toLowerCase();
}
