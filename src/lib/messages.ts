import { openPopup, type PopupOptions } from "@/base/vent";
import { texts } from "@/i18n/manager";

interface MessageTexts {
  title: string;
  /** A text, or what `markup` made of one. */
  message: unknown;
  button?: string;
}

/** Shows a message with one button. */
export function showMessage(
  message: MessageTexts,
  whenClosed?: () => void,
  options?: PopupOptions,
): void {
  openPopup("message", undefined, whenClosed, {
    ...options,
    modelParams: { button: texts.popupOk, ...message },
  });
}
