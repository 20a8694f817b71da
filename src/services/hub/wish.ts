import type Backbone from "backbone";
import { isEqual } from "underscore";
import { Vent } from "@/base/vent";
import { updateAgent } from "@/services/polling/update_agent";
import { type CommandFailure, errorManager } from "@/services/requests/error_manager";
import { isAccepted, type Outcome } from "@/services/requests/sync";
import { tellUnexplained } from "@/services/requests/unexplained";
import { whenHubEnds } from "@/services/session/lifetime";

export interface WishOptions<Value> {
  /** What the hub reports now. */
  report(): Value | undefined;
  /** Is another with every new report; the report itself where this isn't given. */
  news?(): unknown;
  /** Changes with the reports, such as the devices manager. */
  source: Backbone.EventsMixin;
  /** `instead` was under way till now, and the hub may still carry it out. */
  send(value: Value, instead?: Value): Promise<Outcome<{ Response?: number; Value?: unknown }>>;
  /** Milliseconds that the hub has to report anything new. */
  patience: number;
  /** Says that it didn't. */
  tellOfSilence(): void;
}

interface Asked<Value> {
  value: Value;
  /** The news when it was asked. */
  before: unknown;
  /** By which the hub says that it failed. There from the reply on. */
  command?: { id: unknown };
}

/** Raises "change" whenever any wish does. */
export const allWishes = new Vent();

/**
 * What the user wants of a device, apart from what the hub reports. It counts as under way until the
 * hub reports anything new, which may be the way to it; after a refusal, a lost request or silence
 * the reported value stands again. Raises "change".
 */
export class Wish<Value> extends Vent {
  #options: WishOptions<Value>;
  #asked: Asked<Value> | undefined;
  #limit: ReturnType<typeof setTimeout> | undefined;

  constructor(options: WishOptions<Value>) {
    super();
    this.#options = options;
  }

  /** A thing that turns out to be of another kind is told in other terms from the next wish on. */
  follow(options: WishOptions<Value>): void {
    if (!this.#asked) this.#options = options;
  }

  /** What was asked for, while it is under way. */
  get pending(): Value | undefined {
    return this.#asked?.value;
  }

  /** What a control shows: the wish, else the report. */
  get shown(): Value | undefined {
    return this.pending ?? this.#options.report();
  }

  /** A later wish takes the place of an earlier one; the same again is the one that is under way. */
  async ask(value: Value): Promise<void> {
    if (this.#asked && isEqual(this.#asked.value, value)) return;
    const { send, patience, tellOfSilence } = this.#options;
    const instead = this.pending;
    const asked: Asked<Value> = { value, before: this.#news() };
    this.#forget();
    this.#asked = asked;
    this.#limit = setTimeout(() => {
      this.#forget();
      this.#tell();
      tellOfSilence();
    }, patience);
    this.listenTo(this.#options.source, "change add reset", this.#hear);
    this.listenTo(updateAgent, "polling:received", this.#settle);
    this.listenTo(errorManager, "command:failed", this.#fail);
    this.#tell();
    const outcome = await send(value, instead);
    if (isAccepted(outcome)) {
      asked.command = { id: outcome.reply.Value };
    } else if (this.#asked === asked) {
      this.#forget();
      this.#tell();
      tellUnexplained(outcome);
    }
  }

  /** It is of no interest any more. */
  end(): void {
    if (!this.#asked) return;
    this.#forget();
    this.#tell();
  }

  #news(): unknown {
    const { news, report } = this.#options;
    return news ? news() : report();
  }

  #hear(): void {
    if (!isEqual(this.#news(), this.#asked?.before)) this.end();
  }

  /** A device that is there already has nothing new to report. */
  #settle(): void {
    if (this.#asked?.command && isEqual(this.#options.report(), this.#asked.value)) this.end();
  }

  /** The hub took the command, but the device didn't follow. The error manager tells. */
  #fail({ commandId }: CommandFailure): void {
    if (commandId !== undefined && commandId === this.#asked?.command?.id) this.end();
  }

  #forget(): void {
    clearTimeout(this.#limit);
    this.stopListening();
    this.#asked = undefined;
  }

  #tell(): void {
    this.trigger("change");
    allWishes.trigger("change");
  }
}

const wishes = new Map<string, Wish<never>>();

/**
 * The wish about one thing, such as a device's level: it belongs to the thing, so that every screen
 * shows it and one that is left meanwhile still gets its answer told.
 */
export function wishFor<Value>(thing: string, options: WishOptions<Value>): Wish<Value> {
  const known = wishes.get(thing) as Wish<Value> | undefined;
  const wish = known ?? new Wish(options);
  wish.follow(options);
  wishes.set(thing, wish as unknown as Wish<never>);
  return wish;
}

/** Whether something was asked of a thing and is under way. */
export const isUnderWay = (thing: string) => wishes.get(thing)?.pending !== undefined;

whenHubEnds(() => {
  for (const wish of wishes.values()) wish.end();
  wishes.clear();
});
