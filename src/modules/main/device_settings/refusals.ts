import type { HubOutcome } from "@/services/hub/hub_process";
import { isDone, type RefusalTable } from "@/services/requests/refusal_table";

/** Says why the server didn't take what the hub was to do. */
export function tellRefusal(outcome: HubOutcome<unknown>, refusals: RefusalTable = {}): void {
  if (outcome.kind !== "refused" || outcome.code === undefined) return;
  isDone({ kind: "reply", reply: { Response: outcome.code, url: "", apiMethod: "" } }, refusals);
}
