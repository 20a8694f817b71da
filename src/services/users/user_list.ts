import { sameId, sameText } from "@/lib/ids";
import type { UserRecord } from "@/wire/users";

/**
 * Takes a polled record into the list. The id tells whose it is even when the address has changed;
 * someone who was removed and added again has another id and the same address.
 */
export function mergeUser(users: UserRecord[], record: UserRecord): void {
  const { id, email } = record;
  const byId = users.findIndex((user) => sameId(user.id, id));
  const at = byId < 0 ? users.findIndex((user) => sameText(user.email, email)) : byId;
  if (at < 0) users.push(record);
  else users[at] = record;
}
