import { sameText } from "@/lib/ids";
import { wait } from "@/lib/wait";
import { type PostOptions, post } from "@/services/requests/sync";
import type { Account, Id } from "@/wire/reply";

/** Nobody has asked for it, and a hub that was taken gets its name whoever has logged in since. */
const quietly: PostOptions = { doNotThrowError: true, outlivesSession: true, timeout: 15_000 };

/** How long the network that has lost an answer may take to come back. */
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
  return infos.find((info) => sameText(info?.SerialNumber, serial))?.PanelId;
}

async function listHubs(account: Account, end: number) {
  const outcome = await post("panels/GetUserPanels", account, quietly);
  if (outcome.kind === "reply") return outcome.reply.Panels ?? [];
  const isCutOff = outcome.kind === "failure" && !outcome.failure.status;
  if (!isCutOff || Date.now() > end) return [];
  await wait(1000);
  return listHubs(account, end);
}
