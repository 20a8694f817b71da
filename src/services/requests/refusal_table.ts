import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { namesService } from "@/codes/names_service";
import type { MessageTexts } from "@/lib/messages";
import type { Reply } from "@/wire/reply";
import { explain, isExplained, takeBackExplanation } from "./explanations";
import type { Outcome } from "./sync";
import { tellUnexplained } from "./unexplained";

/**
 * The names of refusals. For the last three there is no error code: only the reply's description
 * contains them.
 */
type RefusalName =
  | keyof typeof codes.errors
  | "InsufficientMemory"
  | "NewPasswordInvalidByHistory"
  | "NewPasswordInvalidByPolicy";

/** A text is shown as a toast, an object as a message. */
type Words = string | MessageTexts;

type Answer = Words | ((reply: Reply) => Words | undefined);

/** What a screen says or does about each refusal. `other` is for the refusals without a row. */
export type RefusalTable = { readonly [Name in RefusalName | "other"]?: Answer };

/**
 * Whether the server did as asked. If it refused, the user is told why, in the table's words or
 * else in general ones. If the request failed, the request layer has shown a message already.
 */
export function isDone(outcome: Outcome<Reply>, refusals: RefusalTable): boolean {
  if (outcome.kind !== "reply") return false;
  const { reply } = outcome;
  if (reply.Response === codes.errors.OK) return true;
  const own = findRow(reply, refusals);
  const answer = own ?? refusals.other;
  const words = typeof answer === "function" ? answer(reply) : answer;
  // The general message for this error code says more than the table's words for all other
  // refusals.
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
