import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { namesService } from "@/codes/names_service";
import type { MessageTexts } from "@/lib/messages";
import type { Reply } from "@/wire/reply";
import { explain, isExplained, takeBackExplanation } from "./explanations";
import type { Outcome } from "./sync";
import { tellUnexplained } from "./unexplained";

/** The server tells some refusals by their description alone. */
type RefusalName =
  | keyof typeof codes.errors
  | "InsufficientMemory"
  | "NewPasswordInvalidByHistory"
  | "NewPasswordInvalidByPolicy";

/** A line for a toast, or a message. */
type Words = string | MessageTexts;

type Answer = Words | ((reply: Reply) => Words | undefined);

/** What a screen says or does about each refusal. `other` has the word on those without a row. */
export type RefusalTable = { readonly [Name in RefusalName | "other"]?: Answer };

/**
 * Whether the server did as asked. If not, the user is told why: in the table's words, else in general
 * ones. Lost requests have been told by then.
 */
export function isDone(outcome: Outcome<Reply>, refusals: RefusalTable): boolean {
  if (outcome.kind !== "reply") return false;
  const { reply } = outcome;
  if (reply.Response === codes.errors.OK) return true;
  const own = findRow(reply, refusals);
  const answer = own ?? refusals.other;
  const words = typeof answer === "function" ? answer(reply) : answer;
  // What is said of the code itself tells more than the words for all the others.
  if (!own && isExplained(outcome)) return false;
  if (typeof words === "string") {
    takeBackExplanation(outcome);
    PubSubService.publish("openToast", words);
  } else if (words) explain(outcome, words);
  else if (!own) tellUnexplained(outcome);
  return false;
}

function findRow(
  { Response, ResponseDescription }: Reply,
  refusals: RefusalTable,
): Answer | undefined {
  const names = [ResponseDescription, namesService.getErrorStringByCode(Response)];
  const name = names.find((each) => each && each !== "other" && Object.hasOwn(refusals, each));
  return refusals[name as RefusalName];
}
