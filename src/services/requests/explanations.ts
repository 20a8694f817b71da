import { type MessageTexts, showMessage } from "@/lib/messages";
import { type PopupHandle, popupsOpenedBy } from "@/lib/popups";

/** What became of a request, or of a command that the hub had taken. */
export interface Ending {
  kind?: string;
  reply?: object;
  failure?: object;
}

/** By the reply or the failure that they are about. */
const explanations = new WeakMap<object, readonly PopupHandle[]>();

/** Runs what may say why a request came to nothing, before its sender has a word. */
export function noteExplanation(cause: object, tell: () => void): void {
  explanations.set(cause, popupsOpenedBy(tell));
}

const causeOf = ({ reply, failure }: Ending) => reply ?? failure ?? {};
const find = (ending: Ending) => explanations.get(causeOf(ending)) ?? [];

/** Whether the user has been told already why it came to nothing. */
export const isExplained = (ending: Ending): boolean => find(ending).length > 0;

/** Takes back what has been said: its sender knows more of it. */
export function takeBackExplanation(ending: Ending): void {
  for (const popup of find(ending)) popup.close();
}

/** Says why something came to nothing, in place of what has been said by those who know only its code. */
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
