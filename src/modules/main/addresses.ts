import type { Params } from "@/lib/screen_router";
import { armingAddresses } from "./arming/addresses";
import { camerasAddresses } from "./cameras/addresses";
import { contactsAddresses } from "./contacts/addresses";
import { debugAddresses } from "./debug/addresses";
import { devicesAddresses } from "./devices/addresses";
import { favoritesAddresses } from "./favorites/addresses";
import { historyAddresses } from "./history/addresses";
import { infoCenterAddresses } from "./info_center/addresses";
import { installationAddresses } from "./installation/addresses";
import { nestAddresses } from "./nest/addresses";
import { planAddresses } from "./plan/addresses";
import { rulesAddresses } from "./rules/addresses";
import type { Addresses } from "./screen";
import { serviceModeAddresses } from "./service_mode/addresses";
import { settingsAddresses } from "./settings/addresses";
import { smartHomeAddresses } from "./smart_home/addresses";
import { usersAddresses } from "./users/addresses";
import { videoAddresses } from "./video/addresses";

/**
 * The tables of all addresses behind the login. No address matches rows of two tables, so their
 * order doesn't matter.
 */
export const subjects: readonly Addresses[] = [
  armingAddresses,
  camerasAddresses,
  contactsAddresses,
  debugAddresses,
  devicesAddresses,
  favoritesAddresses,
  historyAddresses,
  infoCenterAddresses,
  installationAddresses,
  nestAddresses,
  planAddresses,
  rulesAddresses,
  serviceModeAddresses,
  settingsAddresses,
  smartHomeAddresses,
  usersAddresses,
  videoAddresses,
];

export interface Place {
  row: Addresses[string];
  pattern: string;
  params: Params;
}

const rows = subjects.flatMap(Object.entries<Addresses[string]>);

export function findPlace(address: string): Place | undefined {
  for (const [pattern, row] of rows) {
    const params = readParams(pattern, address);
    if (params) return { row, pattern, params };
  }
  return undefined;
}

/**
 * Returns the parameters of an address, or `undefined` if the address doesn't match the pattern.
 * The part after a question mark is left to the screen.
 */
export function readParams(pattern: string, address: string): Params | undefined {
  const source = pattern.replace(/\((.*?)\)/g, "(?:$1)?").replace(/:(\w+)/g, "(?<$1>[^/?]+)");
  const found = new RegExp(`^${source}(?:\\?.*)?$`, "s").exec(address);
  if (!found) return undefined;
  const params = Object.entries(found.groups ?? {});
  return Object.fromEntries(params.map(([name, value]) => [name, value && decode(value)]));
}

/**
 * Returns the decoded value. One that can't be decoded is returned as it is: no record has such an
 * id, so the screen finds nothing.
 */
function decode(value: string): string {
  try {
    return decodeURIComponent(value);
  } catch {
    return value;
  }
}
