import { sameText } from "@/lib/ids";
import { wait } from "@/lib/wait";
import { type PostOptions, post } from "@/services/requests/sync";
import type { Account, Id } from "@/wire/reply";

/**
 * Errors aren't shown, since the user didn't start these requests. The answers count even after the
 * session has ended, since a registered hub still needs its name.
 */
const quietly: PostOptions = { doNotThrowError: true, outlivesSession: true, timeout: 15_000 };

/** How long to repeat a request while the network fails, in milliseconds. */
const longestOutage = 10_000;

/** The id of the hub with this serial number, if it is one of this account's. */
export async function findOwnHub(account: Account, serial: string): Promise<Id | undefined> {
  const hubs = await listHubs(account, Date.now() + longestOutage);
  const states = await Promise.all(
    hubs.map(({ PanelId }) =>
      post("systemstatus/getState", { ...account, panelId: PanelId }, quietly),
    ),
  );
  const infos = states.map((state) => (state.kind === "reply" ? state.reply.panelInfo : undefined));
  return hubs.find((_hub, index) => sameText(infos[index]?.SerialNumber, serial))?.PanelId;
}

async function listHubs(account: Account, end: number) {
  const outcome = await post("panels/GetUserPanels", account, quietly);
  if (outcome.kind === "reply") return outcome.reply.Panels ?? [];
  const isCutOff = outcome.kind === "failure" && !outcome.failure.status;
  if (!isCutOff || Date.now() > end) return [];
  await wait(1000);
  return listHubs(account, end);
}
