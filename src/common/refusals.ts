import { namesService } from "@/codes/names_service";
import { findText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { isExplained } from "@/services/requests/explanations";

interface Refusal {
  ResponseDescription?: string;
  apiMethod: string;
}

/** Returns the error text that a reply names, if there is one. */
export function findErrorText({ ResponseDescription = "", apiMethod }: Refusal) {
  const errorId = namesService.getUnknownErrorCode(apiMethod) ?? "";
  return findText(["errors", ResponseDescription], { errorId });
}

/** Returns the error text that a reply names, or the general one. */
export const errorText = (reply: Refusal): string => findErrorText(reply) ?? texts.errors.Unknown;

/** Shows a message after a refusal, unless the user has already been told the reason. */
export function explainRefusal(refusal: { reply?: object }): void {
  if (isExplained(refusal)) return;
  showMessage({
    title: texts.popupArmFailedTitle,
    message: texts.errors.Unknown,
    button: texts.popupClose,
  });
}
