import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { type Ending, explain } from "@/services/requests/explanations";
import type { Outcome } from "@/services/requests/sync";
import { tellUnexplained } from "@/services/requests/unexplained";

type Words = keyof typeof texts.nestAccount.popups;

const { errors, nestErrors } = codes;

export function tellNest(message: string, outcome: Ending = {}): void {
  explain(outcome, { title: texts.nestAccount.title, message, button: texts.popupClose });
}

export const tellNestError = (name: Words, outcome?: Ending): void =>
  tellNest(texts.nestAccount.popups[name], outcome);

/** Shows an error for which there is only a number. */
export function tellNestErrorCode(name: keyof typeof nestErrors): void {
  const path = ["nestAccount", "popups", "errorConnectingToNestServer"] as const;
  tellNest(getText(path, { errorId: nestErrors[name] }));
}

/**
 * Shows why the server refused something, if it is one of the `known` errors, and a general message
 * for another one that isn't explained elsewhere.
 */
export function tellNestRefusal(
  outcome: Outcome<{ Response: number }>,
  known: readonly (Words & keyof typeof errors)[],
): void {
  const code = outcome.kind === "reply" ? outcome.reply.Response : undefined;
  const name = known.find((each) => errors[each] === code);
  if (name) tellNestError(name, outcome);
  else tellUnexplained(outcome);
}
