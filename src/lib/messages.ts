import { getText } from "@/i18n/first_texts";
import {
  type CommonPopupOptions,
  type OptionsArgument,
  openPopup,
  type PopupHandle,
  type PopupName,
} from "./popups";
import { untilNextRoute } from "./screen_router";

export interface MessageTexts {
  title: string;
  /** A text, markup from `markup`, or a list of such parts. */
  message: unknown;
  button?: string;
}

/** Shows a message with one button. */
export function showMessage(
  message: MessageTexts,
  whenClosed?: () => void,
  options?: CommonPopupOptions,
): PopupHandle {
  return openPopup("message", undefined, whenClosed, {
    ...options,
    modelParams: { button: getText("popupOk"), ...message },
  });
}

interface Question {
  title: string;
  message: unknown;
  ok?: string;
  cancel?: string;
}

/**
 * Asks a question with two buttons. The result is also false when the question closes without an
 * answer, which it does at the latest when the user goes to another address.
 */
export function ask({ ok, cancel, ...question }: Question): Promise<boolean> {
  return askIn("dialog", {
    modelParams: {
      buttonOk: ok ?? getText("popupOk"),
      buttonCancel: cancel ?? getText("popupCancel"),
      ...question,
    },
  });
}

/** Asks with one of the ready-made dialogs, such as "deleteRule". */
export function askIn<Name extends PopupName>(
  dialog: Name,
  ...options: OptionsArgument<Name>
): Promise<boolean> {
  return new Promise((resolve) => {
    const popup = openHere(dialog, () => resolve(true), undefined, ...options);
    popup.whenGone(() => resolve(false));
  });
}

/** Opens a popup that closes when the user leaves the present screen. */
export function openHere<Name extends PopupName>(
  ...popup: Parameters<typeof openPopup<Name>>
): PopupHandle {
  const opened = openPopup(...popup);
  untilNextRoute().addEventListener("abort", opened.close, { once: true });
  return opened;
}
