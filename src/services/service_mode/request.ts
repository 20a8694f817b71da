import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { runOnHub } from "@/services/hub/hub_process";
import { isDone, type RefusalTable } from "@/services/requests/refusal_table";
import type { ServiceRequest } from "./follow";
import { serviceMode } from "./service_mode";

/** How long polls have to show the change. */
const patience = 30_000;

export function startRefusals(): RefusalTable {
  const { toasts } = texts.serviceMode;
  return {
    PanelArmed: toasts.startServiceModeArmed,
    PanelNotConnected: toasts.startServiceModeOffline,
    InRSU: toasts.startServiceModeSoftwareUpdate,
    InPanelInstallationMode: toasts.startServiceModeInstallationTool,
  };
}

/** Asks the hub and waits until a poll shows the change. Says so when none does, or when it is refused. */
export async function requestServiceMode(
  request: ServiceRequest,
  refusals: RefusalTable,
  ended: AbortSignal,
): Promise<boolean> {
  const before = serviceMode.get("held");
  const outcome = await runOnHub({
    send: async () => {
      let answer = await serviceMode.setServiceMode(request);
      // Who has left hears no more of it, and starts nothing.
      if (ended.aborted) return answer;
      const isOver =
        answer.kind === "reply" && answer.reply.Response === codes.errors.PanelNotInServiceMode;
      // Its time was up meanwhile.
      if (isOver && request === "Extend") answer = await serviceMode.setServiceMode("Start");
      if (!ended.aborted) isDone(answer, refusals);
      return answer;
    },
    find: () => {
      const now = serviceMode.get("held");
      if (request !== "Extend") return serviceMode.isOn() === (request === "Start") || undefined;
      return now?.serviceModeEndTime !== before?.serviceModeEndTime || undefined;
    },
    source: serviceMode,
    patience,
    ended,
  });
  if (outcome.kind === "timeUp") {
    showMessage({ title: texts.popupErrorTitle, message: texts.errors.Timeout });
  }
  return outcome.kind === "done";
}
