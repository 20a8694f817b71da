import { sameText } from "@/lib/ids";
import { wait } from "@/lib/wait";
import { type Outcome, type PostOptions, post } from "@/services/requests/sync";
import type { Account, Id } from "@/wire/reply";
import type { Body, Path, ReplyTo } from "@/wire/requests";

/**
 * Errors aren't shown, since the user didn't start these requests. The answers count even after the
 * session has ended, since a registered hub still needs its name.
 */
const quietly: PostOptions = { doNotThrowError: true, outlivesSession: true, timeout: 15_000 };

/** How long to repeat a request while the network fails, in milliseconds. One may take 15 seconds. */
const longestOutage = 20_000;

/** The id of the hub with this serial number, if it is one of this account's. */
export async function findOwnHub(account: Account, serial: string): Promise<Id | undefined> {
  const list = await ask("panels/GetUserPanels", account);
  const hubs = (list.kind === "reply" && list.reply.Panels) || [];
  const states = await Promise.all(
    hubs.map(({ PanelId }) => ask("systemstatus/getState", { ...account, panelId: PanelId })),
  );
  const infos = states.map((state) => (state.kind === "reply" ? state.reply.panelInfo : undefined));
  return hubs.find((_hub, index) => sameText(infos[index]?.SerialNumber, serial))?.PanelId;
}

async function ask<P extends Path>(
  path: P,
  body: Body<P>,
  end = Date.now() + longestOutage,
): Promise<Outcome<ReplyTo<P>>> {
  const outcome = await post(path, body, quietly);
  const isCutOff = outcome.kind === "failure" && !outcome.failure.status;
  if (!isCutOff || Date.now() > end) return outcome;
  await wait(1000);
  return ask(path, body, end);
}
