import { type MessageTexts, showMessage } from "@/lib/messages";
import { type PopupHandle, popupsOpenedBy } from "@/lib/popups";

/** The outcome of a request, or of a command that the hub had accepted. */
export interface Ending {
  kind?: string;
  reply?: object;
  failure?: object;
}

/** The messages that are shown about a failure, by the reply or the failure that they explain. */
const explanations = new WeakMap<object, readonly PopupHandle[]>();

/**
 * Runs a function that may tell the user why a request failed, and remembers the messages it opens.
 * The caller of the request gets the outcome afterwards, and can replace them.
 */
export function noteExplanation(cause: object, tell: () => void): void {
  explanations.set(cause, popupsOpenedBy(tell));
}

const causeOf = ({ reply, failure }: Ending) => reply ?? failure ?? {};

/** Returns the messages about a failure. */
export const findExplanations = (ending: Ending): readonly PopupHandle[] =>
  explanations.get(causeOf(ending)) ?? [];

/** Whether the user has been told already why the request failed. */
export const isExplained = (ending: Ending): boolean => findExplanations(ending).length > 0;

/** Closes the messages about a failure, for a caller that knows more about it. */
export function takeBackExplanation(ending: Ending): void {
  for (const popup of findExplanations(ending)) popup.close();
}

/**
 * Shows the caller's own message about a failure, in place of the general one for its error code.
 */
export function explain(
  ending: Ending,
  message: MessageTexts,
  whenClosed?: () => void,
): PopupHandle {
  takeBackExplanation(ending);
  const popup = showMessage(message, whenClosed);
  explanations.set(causeOf(ending), [popup]);
  return popup;
}
