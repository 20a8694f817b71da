import { isEqual } from "underscore";
import { codes } from "@/codes";
import type { Id, Reply } from "@/wire/reply";
import { takeBackExplanation } from "./explanations";
import { isAccepted, type Outcome } from "./sync";

interface Addition<Found, R> {
  /** Looks for the added thing among those that have appeared since this function was made. */
  find(): Found | undefined;
  /** The error code of the server for a thing that exists already. */
  duplicate: number;
  send(): Promise<Outcome<R>>;
}

/**
 * Remembers what was to be added when the server's answer got lost. It may have been added all the
 * same, and then the server would refuse the user's next try as a duplicate.
 */
export class LostAddition<Found> {
  #lost: { sent: unknown; find: () => Found | undefined } | undefined;

  clear(): void {
    this.#lost = undefined;
  }

  /**
   * Remembers an addition whose answer got lost. If the same is sent several times, the first
   * `find` is kept, since any of the tries may have succeeded.
   */
  note(sent: unknown, find: () => Found | undefined): void {
    if (!isEqual(sent, this.#lost?.sent)) this.#lost = { sent, find };
  }

  /**
   * Returns what has appeared since the answer got lost, if exactly the same is to be added again.
   */
  find(sent: unknown): Found | undefined {
    return isEqual(sent, this.#lost?.sent) ? this.#lost?.find() : undefined;
  }

  /**
   * Sends the request. If the server refuses it only because an earlier try had succeeded, the
   * outcome is changed to an accepted one.
   */
  async add<R extends Reply>(
    sent: unknown,
    { find, duplicate, send }: Addition<Found, R>,
  ): Promise<Outcome<R>> {
    let outcome = await send();
    const isUntold = outcome.kind === "reply" && outcome.reply.Response === undefined;
    // A reply without a code doesn't say either whether the addition succeeded.
    if (outcome.kind === "failure" || isUntold) this.note(sent, find);
    if (outcome.kind === "reply" && outcome.reply.Response === duplicate && this.find(sent)) {
      takeBackExplanation(outcome);
      outcome = { ...outcome, reply: { ...outcome.reply, Response: codes.errors.OK } };
    }
    if (isAccepted(outcome)) this.clear();
    return outcome;
  }
}

/** Returns a function that finds a thing that was added to the list after this call. */
export function searchNew<Thing extends { id?: Id }>(
  list: () => readonly Thing[],
  isIt: (thing: Thing) => boolean,
): () => Thing | undefined {
  const known = new Set(list().map(({ id }) => String(id)));
  return () => list().findLast((thing) => !known.has(String(thing.id)) && isIt(thing));
}
