import { codes } from "@/codes";

const { userRole } = codes;

/** A user's role, as its code or as its key in `userRole`. */
export type Role = number | keyof typeof userRole;

export function roleIdOf(role: Role): number;
export function roleIdOf(role: Role | undefined): number | undefined;
export function roleIdOf(role: Role | undefined): number | undefined {
  return typeof role === "string" ? userRole[role] : role;
}
