import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { runOnHub } from "@/services/hub/hub_process";
import { isDone, type RefusalTable } from "@/services/requests/refusal_table";
import type { ServiceRequest } from "./follow";
import { serviceMode } from "./service_mode";

/** How long to wait for a poll that shows the change, in milliseconds. */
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

/**
 * Sends a request and waits until a poll shows the change. Resolves to whether that happened. If
 * not, or if the hub refuses, the user gets a message.
 */
export async function requestServiceMode(
  request: ServiceRequest,
  refusals: RefusalTable,
  ended: AbortSignal,
): Promise<boolean> {
  const before = serviceMode.get("held");
  const outcome = await runOnHub({
    send: async () => {
      let answer = await serviceMode.setServiceMode(request);
      // If the user has left the screen, there is no message and no second request.
      if (ended.aborted) return answer;
      const isOver =
        answer.kind === "reply" && answer.reply.Response === codes.errors.PanelNotInServiceMode;
      // The mode has ended meanwhile, so it is started again.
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
