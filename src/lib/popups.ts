import { PubSubService } from "@/base/bus";

// biome-ignore lint/suspicious/noExplicitAny: a popup's options belong to the popup that is opened
export type PopupOptions = Record<string, any>;

/** Every popup by its name. The list of popups fills it in. */
// biome-ignore lint/suspicious/noEmptyInterface: filled from above
export interface PopupNames {}

export type PopupName = keyof PopupNames & string;

export interface OpenPopupMessage {
  popupName: PopupName;
  acceptCb?: (...args: never[]) => void;
  cancelCb?: (...args: never[]) => void;
  options?: PopupOptions;
  /** Gets the popup that was opened. */
  opened?: (popup: PopupHandle) => void;
}

/** One popup on the screen. */
export interface PopupHandle {
  /** Takes away just this one. */
  close(): void;
  /** Runs when it has gone, after its answer, whoever closed it. */
  whenGone(run: () => void): void;
}

declare module "@/base/bus" {
  interface Topics {
    openPopup: OpenPopupMessage;
    closePopup: { popupName: PopupName; forceClose?: boolean };
    closeCurrentPopup: { options?: PopupOptions; forceClose?: boolean };
  }
}

/** A popup that wasn't opened, since its like is there already, has gone from the start. */
const noPopup: PopupHandle = { close() {}, whenGone: queueMicrotask };

/** Gathers what is opened while somebody wants to know. */
let witness: PopupHandle[] | undefined;

/** Runs something, and gives the popups that it has opened. */
export function popupsOpenedBy(run: () => void): readonly PopupHandle[] {
  const before = witness;
  const opened: PopupHandle[] = [];
  witness = opened;
  try {
    run();
  } finally {
    witness = before;
  }
  return opened;
}

export function openPopup(
  popupName: PopupName,
  acceptCb?: OpenPopupMessage["acceptCb"],
  cancelCb?: OpenPopupMessage["cancelCb"],
  options?: PopupOptions,
): PopupHandle {
  let handle = noPopup;
  const opened = (popup: PopupHandle) => {
    handle = popup;
  };
  PubSubService.publish("openPopup", { popupName, acceptCb, cancelCb, options, opened });
  // Only its own button may take away what the user has to answer.
  witness?.push(options?.preventClose ? noPopup : handle);
  return handle;
}

export function closePopup(popupName: PopupName): void {
  PubSubService.publish("closePopup", { popupName });
}

export function closeCurrentPopup(options?: PopupOptions): void {
  PubSubService.publish("closeCurrentPopup", { options });
}
