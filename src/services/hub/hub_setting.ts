import { isEqual } from "underscore";
import { isDone, type RefusalTable } from "@/services/requests/refusal_table";
import { isAccepted, type Outcome } from "@/services/requests/sync";
import { sessionNumber } from "@/services/session/lifetime";
import type { Reply } from "@/wire/reply";

interface Options<Value> {
  /** As the app has it now, from a poll or from a change. */
  read(): Value;
  show(value: Value): void;
  /** Words of its own. They are functions: the setting is there before the texts are. */
  refusals?: RefusalTable;
}

interface Course<Value> {
  session: number;
  /** What the hub has, as far as it has answered. */
  kept: Value;
  /** What it has yet to answer, the latest last. */
  wanted: { value: Value }[];
}

/**
 * A setting that shows a change at once. When the hub doesn't take it, the user is told and finds again
 * what the hub has. What a poll has brought meanwhile stays.
 */
export class HubSetting<Value> {
  readonly #options: Options<Value>;
  #course: Course<Value> | undefined;

  constructor(options: Options<Value>) {
    this.#options = options;
  }

  async change<R extends Reply>(
    value: Value,
    send: () => Promise<Outcome<R>>,
  ): Promise<Outcome<R>> {
    const { read, show, refusals = {} } = this.#options;
    const course = this.#join();
    const change = { value };
    course.wanted.push(change);
    show(value);

    const outcome = await send();
    if (course.session !== sessionNumber()) return outcome;
    const isTaken = isAccepted(outcome);
    const outdated = isTaken ? course.kept : value;
    if (isTaken) course.kept = value;
    course.wanted = course.wanted.filter((other) => other !== change);
    const next = course.wanted.at(-1);
    if (isEqual(read(), outdated)) show(next ? next.value : course.kept);
    if (!next) this.#course = undefined;
    isDone(outcome, refusals);
    return outcome;
  }

  #join(): Course<Value> {
    const session = sessionNumber();
    if (this.#course?.session !== session) {
      this.#course = { session, kept: this.#options.read(), wanted: [] };
    }
    return this.#course as Course<Value>;
  }
}
