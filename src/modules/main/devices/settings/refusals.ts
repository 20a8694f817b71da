/*
 * Shows a message for a hub outcome that is a refusal with a code, and passes over all others. The
 * caller's table is spread last, so its entry for `PanelArmed` would replace the default one.
 */
import { askToDisarm } from "@/services/devices/commands/removal_refusal";
import type { HubOutcome } from "@/services/hub/hub_process";
import { isDone, type RefusalTable } from "@/services/requests/refusal_table";
import type { Outcome } from "@/services/requests/sync";
import type { Reply } from "@/wire/reply";

type Refusal = Extract<Outcome<Reply>, { kind: "reply" }>["reply"];

/** Tells the user why the server has refused a request to the hub. */
export function tellRefusal(outcome: HubOutcome<unknown>, refusals: RefusalTable = {}): void {
  if (outcome.kind !== "refused" || outcome.code === undefined) return;
  const reply = outcome.reply as Refusal;
  isDone({ kind: "reply", reply }, { PanelArmed: askToDisarm(), ...refusals });
}
