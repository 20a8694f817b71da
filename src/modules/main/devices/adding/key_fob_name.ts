import { getText } from "@/i18n/manager";

const path = ["devicesSection", "popups", "remoteControlUserNameId"] as const;
const longestName = 40;

/**
 * Returns the first free name of the form "Dana's remote control 3". The owner's name is shortened
 * if it is too long.
 */
export function nameKeyFob(
  owner: string,
  number: number,
  isTaken: (name: string) => boolean,
): string {
  const letters = Array.from(owner);
  const write = () => getText(path, { username: letters.join("").trimEnd(), deviceId: number });
  while (write().length > longestName && letters.length) letters.pop();
  const name = write();
  return isTaken(name) ? nameKeyFob(owner, number + 1, isTaken) : name;
}
