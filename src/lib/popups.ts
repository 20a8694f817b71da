import { PubSubService } from "@/base/bus";

/** Options that every popup takes, beside its own. */
export interface CommonPopupOptions {
  /** Opens nothing while a popup of this name is there. */
  singleton?: boolean;
  /** Only its own buttons and forced closes take the popup away. */
  preventClose?: boolean;
  /** The element that the popup lies in. Without one it covers the whole app. */
  container?: Element;
  /** Runs when the popup is left without an answer, such as with the back key. */
  leave?: () => void;
  /** The popup may stay for minutes, so messages and questions don't wait for its end. */
  showsProgress?: boolean;
  /** The popup is shown even while an alarm holds other messages back. */
  holdsUp?: boolean;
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
