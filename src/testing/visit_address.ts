import { findPlace } from "@/modules/main/addresses";

/**
 * Returns an address's row and the class of its screen, or nothing if the address leads elsewhere.
 */
export async function visitAddress(address: string, cameFrom?: string) {
  const { row, pattern = "", params = {} } = findPlace(address) ?? {};
  if (!row || "isFullPage" in row) throw new Error(`${address} has no screen in the frame`);
  const { signal: ended } = new AbortController();
  const found = typeof row === "function" ? await row({ pattern, params, ended, cameFrom }) : row;
  return found && { ...found, Screen: (await found.load()).default };
}
