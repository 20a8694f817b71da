import type Backbone from "backbone";
import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { codes } from "@/services/codes";
import type { Outcome } from "@/services/requests/sync";
import { tellUnexplained } from "@/services/requests/unexplained";

export interface WishOptions<Value> {
  /** What the hub reports now. */
  report(): Value | undefined;
  /** Changes with the reports, such as the devices manager. */
  source: Backbone.EventsMixin;
  send(value: Value): Promise<Outcome<{ Response?: number }>>;
  /** Milliseconds that the hub has to report anything new. */
  patience: number;
  /** Says that it didn't. */
  tellOfSilence(): void;
}

/**
 * What the user wants of a device, apart from what the hub reports. It counts as under way until the
 * hub reports anything new, which may be the way to it; after a refusal, a lost request or silence
 * the reported value stands again. Raises "change".
 */
export class Wish<Value> extends Vent {
  readonly #options: WishOptions<Value>;
  #asked: { value: Value; before: Value | undefined } | undefined;
  #limit: ReturnType<typeof setTimeout> | undefined;

  constructor(options: WishOptions<Value>) {
    super();
    this.#options = options;
    this.listenTo(options.source, "change add reset", this.#hear);
  }

  /** What was asked for, while it is under way. */
  get pending(): Value | undefined {
    return this.#asked?.value;
  }

  /** What a control shows: the wish, else the report. */
  get shown(): Value | undefined {
    return this.pending ?? this.#options.report();
  }

  /** A later wish takes the place of an earlier one. */
  async ask(value: Value): Promise<void> {
    const { report, send, patience, tellOfSilence } = this.#options;
    const asked = { value, before: report() };
    this.#asked = asked;
    clearTimeout(this.#limit);
    this.#limit = setTimeout(() => {
      this.#forget();
      tellOfSilence();
    }, patience);
    this.trigger("change");
    const outcome = await send(value);
    const isAccepted = outcome.kind === "reply" && outcome.reply.Response === codes.errors.OK;
    if (isAccepted || this.#asked !== asked) return;
    this.#forget();
    tellUnexplained(outcome);
  }

  /** It is of no interest any more. */
  end(): void {
    this.stopListening();
    this.#forget();
  }

  #hear(): void {
    if (!this.#asked) return;
    const now = this.#options.report();
    if (now !== this.#asked.before || now === this.#asked.value) this.#forget();
  }

  #forget(): void {
    if (!this.#asked) return;
    clearTimeout(this.#limit);
    this.#asked = undefined;
    this.trigger("change");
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
  wishes.set(thing, wish as unknown as Wish<never>);
  return wish;
}

function endAll(): void {
  for (const wish of wishes.values()) wish.end();
  wishes.clear();
}

PubSubService.subscribe("session:logout", endAll);
PubSubService.subscribe("hubSwitched", endAll);
