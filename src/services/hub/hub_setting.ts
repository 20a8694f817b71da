import { isEqual } from "underscore";
import { Versions } from "@/lib/versions";
import { updateAgent } from "@/services/polling/update_agent";
import { isDone, type RefusalTable } from "@/services/requests/refusal_table";
import { isAccepted, type Outcome } from "@/services/requests/sync";
import { forHub } from "@/services/session/lifetime";
import type { Reply } from "@/wire/reply";

interface Options<Value> {
  /** Returns the value that the app has now, from a poll or from a change by the user. */
  read(): Value;
  show(value: Value): void;
  /**
   * Messages of this setting for refusals. They are functions, since the setting is created before
   * the texts are loaded.
   */
  refusals?: RefusalTable;
}

/**
 * A setting of the hub that shows a change at once. If the change is refused or its answer gets
 * lost, the user is told, and the hub's value is shown again. If a poll has returned another value
 * meanwhile, that one stays.
 */
export class HubSetting<Value> {
  readonly #options: Options<Value>;
  readonly #versions = forHub(new Versions<Value>());
  /** The last value that `catchUp` was called with. */
  #awaited: Value | undefined;

  constructor(options: Options<Value>) {
    this.#options = options;
  }

  /**
   * For a change whose request contains other settings, too. After a pause, it waits for the first
   * poll, so that no older ones are sent, and shows the new value meanwhile. Resolves to false if
   * the user has logged out or gone to another hub, or has chosen again: two requests at the same
   * moment may overtake each other.
   */
  async catchUp(value: Value): Promise<boolean> {
    const { read, show } = this.#options;
    const before = read();
    show(value);
    this.#awaited = value;
    if (!(await updateAgent.catchUp()) || this.#awaited !== value) return false;
    // If no poll has come, or it has left this setting out, the old value is still the hub's.
    if (updateAgent.isBehind() || isEqual(read(), value)) show(before);
    return true;
  }

  async change<R extends Reply>(
    value: Value,
    send: () => Promise<Outcome<R>>,
  ): Promise<Outcome<R>> {
    const { read, show, refusals = {} } = this.#options;
    const settle = this.#versions.add(value, read());
    show(value);

    const outcome = await send();
    const dropped = settle(isAccepted(outcome));
    // A value that a poll has returned meanwhile stays, unless it is out of date.
    const isOutdated = dropped.some((version) => isEqual(version, read()));
    if (isOutdated) show(this.#versions.shown as Value);
    // The hub may have changed the setting all the same.
    if (outcome.kind === "failure") updateAgent.askForAll();
    isDone(outcome, refusals);
    return outcome;
  }
}
