import { PubSubService } from "@/base/bus";

/** Options that every popup takes, beside its own. */
export interface CommonPopupOptions {
  /** Opens nothing if a popup of this name is open or queued already. */
  singleton?: boolean;
  /** Only the popup's own buttons, its opener or a forced close can close it. */
  preventClose?: boolean;
  /** The element that contains the popup. Without one, the popup covers the whole app. */
  container?: Element;
  /** Runs when the popup is left without an answer, such as with the back key. */
  leave?: () => void;
  /** The popup may stay for minutes, so messages and questions don't wait for its end. */
  showsProgress?: boolean;
  /**
   * The popup is shown even while an alarm holds other messages back. If it is a question, it
   * doesn't wait for the answers to others either.
   */
  isUrgent?: boolean;
  /**
   * The popup isn't about what the user does, so it waits for the end of an alarm on the home
   * screen. Other popups only wait for the user's next tap.
   */
  waitsForAlarm?: boolean;
  /** The popup isn't about the current hub, so it stays open when the user goes to another one. */
  outlivesHub?: boolean;
}

/** The options of each popup, by its name. `src/popups.ts` fills it in. */
// biome-ignore lint/suspicious/noEmptyInterface: filled in by other files
export interface PopupNames {}

/**
 * What the callbacks of a popup get, by its name, such as `{ accept: string }`. The popup's own file
 * adds this. Callbacks of the other popups get nothing.
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled in by other files
export interface PopupAnswers {}

export type PopupName = keyof PopupNames & string;

type Answer<Name extends PopupName, Button extends "accept" | "cancel"> =
  PopupAnswers extends Record<Name, Record<Button, infer Data>> ? Data : undefined;

/** The last argument of `openPopup`. It may be left out where the popup requires no options. */
export type OptionsArgument<Name extends PopupName> = object extends PopupNames[Name]
  ? [options?: PopupNames[Name]]
  : [options: PopupNames[Name]];

/** A popup that is opened later, with its options. */
export type PopupWithOptions = {
  [Name in PopupName]: { name: Name; options?: PopupNames[Name] };
}[PopupName];

// biome-ignore lint/suspicious/noExplicitAny: on the bus, the options may be those of any popup
export type PopupOptions = Record<string, any>;

export interface OpenPopupMessage {
  popupName: PopupName;
  acceptCb?: (...args: never[]) => void;
  cancelCb?: (...args: never[]) => void;
  options?: PopupOptions;
  /** Called with the popup that was opened. */
  opened?: (popup: PopupHandle) => void;
}

/** One popup on the screen. */
export interface PopupHandle {
  /**
   * Closes this popup. If another caller has opened the same one, it stays open for that caller.
   */
  close(): void;
  /** False while the popup waits for others, or for the end of an alarm. */
  readonly isOnShow?: boolean;
  /** Calls back after the popup has closed for any reason, and after the callback of its answer. */
  whenGone(run: () => void): void;
}

declare module "@/base/bus" {
  interface Topics {
    openPopup: OpenPopupMessage;
    closePopup: { popupName: PopupName; forceClose?: boolean };
    closeCurrentPopup: { options?: PopupOptions; forceClose?: boolean };
    /** Published just before a message or question disappears by itself, not by an answer. */
    popupWithdrawn: undefined;
  }
}

/**
 * The handle for a popup that wasn't opened, since a `singleton` of its name is open already. It
 * counts as closed at once.
 */
export const noPopup: PopupHandle = { close() {}, whenGone: (run) => queueMicrotask(run) };

/** The popups that were opened so far by the function that `popupsOpenedBy` is running. */
let recorded: PopupHandle[] | undefined;

/** Runs a function, and returns the popups that it opened. */
export function popupsOpenedBy(run: () => void): readonly PopupHandle[] {
  const before = recorded;
  const opened: PopupHandle[] = [];
  recorded = opened;
  try {
    run();
  } finally {
    recorded = before;
  }
  return opened;
}

/** The popup's name decides what its callbacks get and which options it takes. */
export function openPopup<Name extends PopupName>(
  popupName: Name,
  acceptCb?: (answer: Answer<Name, "accept">) => void,
  cancelCb?: (answer: Answer<Name, "cancel">) => void,
  ...[options]: OptionsArgument<Name>
): PopupHandle {
  let handle = noPopup;
  const opened = (popup: PopupHandle) => {
    handle = popup;
  };
  PubSubService.publish("openPopup", { popupName, acceptCb, cancelCb, options, opened });
  // The caller of `popupsOpenedBy` may close the popups that it gets. It gets an empty handle for
  // one that only its own buttons may close.
  recorded?.push(options?.preventClose ? noPopup : handle);
  return handle;
}

export function closePopup(popupName: PopupName): void {
  PubSubService.publish("closePopup", { popupName });
}

export function closeCurrentPopup(options?: PopupOptions): void {
  PubSubService.publish("closeCurrentPopup", { options });
}
