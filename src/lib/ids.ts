import type { Id } from "@/wire/reply";

/** The server writes an id as a number here and as text there. */
export function sameId(a: Id | null | undefined, b: Id | null | undefined): boolean {
  return a !== undefined && a !== null && String(a) === String(b);
}
