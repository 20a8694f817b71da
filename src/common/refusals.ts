import { namesService } from "@/codes/names_service";
import { findText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { isExplained } from "@/services/requests/explanations";

/** The error text that a reply names, or the one for all others. */
export function errorText(reply: { ResponseDescription?: string; apiMethod: string }): string {
  const { ResponseDescription = "", apiMethod } = reply;
  const errorId = namesService.getUnknownErrorCode(apiMethod) ?? "";
  return findText(["errors", ResponseDescription], { errorId }) ?? texts.errors.Unknown;
}

/** Speaks up after a refusal that nobody has explained. */
export function explainRefusal(refusal: { reply?: object }): void {
  if (isExplained(refusal)) return;
  showMessage({
    title: texts.popupArmFailedTitle,
    message: texts.errors.Unknown,
    button: texts.popupClose,
  });
}
