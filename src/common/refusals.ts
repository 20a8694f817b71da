import { namesService } from "@/codes/names_service";
import { findText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { isExplained } from "@/services/requests/explanations";

/** Returns the error text that a reply names, or the general one. */
export function errorText(reply: { ResponseDescription?: string; apiMethod: string }): string {
  const { ResponseDescription = "", apiMethod } = reply;
  const errorId = namesService.getUnknownErrorCode(apiMethod) ?? "";
  return findText(["errors", ResponseDescription], { errorId }) ?? texts.errors.Unknown;
}

/** Shows a message after a refusal, unless the user has already been told the reason. */
export function explainRefusal(refusal: { reply?: object }): void {
  if (isExplained(refusal)) return;
  showMessage({
    title: texts.popupArmFailedTitle,
    message: texts.errors.Unknown,
    button: texts.popupClose,
  });
}
