import { sameText } from "@/lib/ids";
import { type PostOptions, post } from "@/services/requests/sync";
import type { Account, Id } from "@/wire/reply";

/** Nobody has asked for it, and a hub that was taken gets its name whoever has logged in since. */
const quietly: PostOptions = { doNotThrowError: true, outlivesSession: true, timeout: 15_000 };

/** The id of the hub with this serial number, if it is one of this account's. */
export async function findOwnHub(account: Account, serial: string): Promise<Id | undefined> {
  const outcome = await post("panels/GetUserPanels", account, quietly);
  const { Panels: hubs = [] } = outcome.kind === "reply" ? outcome.reply : {};
  const states = await Promise.all(
    hubs.map(({ PanelId }) =>
      post("systemstatus/getState", { ...account, panelId: PanelId }, quietly),
    ),
  );
  const infos = states.map((state) => (state.kind === "reply" ? state.reply.panelInfo : undefined));
  return infos.find((info) => sameText(info?.SerialNumber, serial))?.PanelId;
}
