import { PubSubService } from "@/base/bus";
import { texts } from "@/i18n/manager";
import { errorManager } from "./error_manager";
import type { Outcome } from "./sync";

/**
 * Says that something went wrong after a refusal that nobody else has words for. Replies without a
 * code, and lost ones, have been told by the request layer.
 */
export function tellUnexplained(outcome: Outcome<{ Response?: number }>): void {
  const code = outcome.kind === "reply" && outcome.reply.Response;
  if (!code || errorManager.isHandled(code)) return;
  PubSubService.publish("openToast", texts.devicesSection.toastMessages.thereWasAnError);
}
