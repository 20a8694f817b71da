import { PubSubService } from "@/base/bus";
import { texts } from "@/i18n/manager";
import { errorManager } from "./error_manager";
import type { Outcome } from "./sync";

/**
 * Says that something went wrong, if no handler is registered for the code of a refusal. For
 * replies without a code and for failed requests, the request layer has shown a message already.
 */
export function tellUnexplained(outcome: Outcome<{ Response?: number }>): void {
  const code = outcome.kind === "reply" && outcome.reply.Response;
  if (!code || errorManager.isHandled(code)) return;
  PubSubService.publish("openToast", texts.devicesSection.toastMessages.thereWasAnError);
}
