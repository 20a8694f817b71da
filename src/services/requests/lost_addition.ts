import { isEqual } from "underscore";
import { codes } from "@/codes";
import type { Id, Reply } from "@/wire/reply";
import { takeBackExplanation } from "./explanations";
import { isAccepted, type Outcome } from "./sync";

interface Addition<Found, R> {
  /** Looks for it among what has come since this was made. */
  find(): Found | undefined;
  /** The refusal of what is there already. */
  duplicate: number;
  send(): Promise<Outcome<R>>;
}

/**
 * What was to be added when its answer got lost. It may be there all the same, and whoever tries again
 * would be told that it is there already.
 */
export class LostAddition<Found> {
  #lost: { sent: unknown; find: () => Found | undefined } | undefined;

  clear(): void {
    this.#lost = undefined;
  }

  /** Of several tries with the same the first counts. */
  note(sent: unknown, find: () => Found | undefined): void {
    if (!isEqual(sent, this.#lost?.sent)) this.#lost = { sent, find };
  }

  /** What has come since then, if the very same is to be added again. */
  find(sent: unknown): Found | undefined {
    return isEqual(sent, this.#lost?.sent) ? this.#lost?.find() : undefined;
  }

  /** Sends it. One that is refused as a duplicate of itself counts as accepted. */
  async add<R extends Reply>(
    sent: unknown,
    { find, duplicate, send }: Addition<Found, R>,
  ): Promise<Outcome<R>> {
    let outcome = await send();
    const isUntold = outcome.kind === "reply" && outcome.reply.Response === undefined;
    // An answer without a code says no more than one that got lost.
    if (outcome.kind === "failure" || isUntold) this.note(sent, find);
    if (outcome.kind === "reply" && outcome.reply.Response === duplicate && this.find(sent)) {
      takeBackExplanation(outcome);
      outcome = { ...outcome, reply: { ...outcome.reply, Response: codes.errors.OK } };
    }
    if (isAccepted(outcome)) this.clear();
    return outcome;
  }
}

/** Finds what comes into a list from now on. */
export function searchNew<Thing extends { id?: Id }>(
  list: () => readonly Thing[],
  isIt: (thing: Thing) => boolean,
): () => Thing | undefined {
  const known = new Set(list().map(({ id }) => String(id)));
  return () => list().findLast((thing) => !known.has(String(thing.id)) && isIt(thing));
}
