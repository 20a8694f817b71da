import type Backbone from "backbone";
import { isEqual } from "underscore";
import { Vent } from "@/base/vent";
import { onPause } from "@/platform/app_life";
import { pollingRecord } from "@/services/polling/polling_record";
import { type CommandFailure, errorManager } from "@/services/requests/error_manager";
import { takeBackExplanation } from "@/services/requests/explanations";
import { isAccepted, type Outcome } from "@/services/requests/sync";
import { tellUnexplained } from "@/services/requests/unexplained";
import { whenHubEnds } from "@/services/session/lifetime";
import { TimeLimit } from "./time_limit";

export interface WishOptions<Value> {
  /** Returns the value that the hub reports now. */
  report(): Value | undefined;
  /**
   * Returns something that changes with every new report about the requested value. If it is left
   * out, the reported value is compared.
   */
  news?(asked: Value): unknown;
  /** Whether the hub reports this value now, if that isn't always the value of `report`. */
  isReached?(value: Value): boolean;
  /** When the last report came, whatever it was about. */
  reportedAt?(): unknown;
  /**
   * An object that triggers an event when the reported value may have changed, such as the devices
   * manager. It stays the same for one thing.
   */
  source: Backbone.EventsMixin;
  /**
   * Sends the request. `instead` is the value requested before, if the hub may still be carrying
   * that out.
   */
  send(value: Value, instead?: Value): Promise<Outcome<{ Response?: number; Value?: unknown }>>;
  /** The time for the hub to report anything new, in milliseconds. */
  patience: number;
  /**
   * Tells the user that the hub has reported nothing new in that time. `hasReported` is true if a
   * report about something else has come. `wasAway` is true if no poll returned before the time was
   * up, as when the phone sleeps.
   */
  tellOfSilence(value: Value, hasReported: boolean, wasAway: boolean): void;
}

interface Asked<Value> {
  value: Value;
  askedAt: number;
  /** The values requested before, which the hub may still report. */
  replaced: readonly Value[];
  /** What `news` returned before the request was sent. */
  before: unknown;
  /** What `reportedAt` returned then, or with the last report about an earlier request. */
  reportedAt: unknown;
  /**
   * Whether the value was reported already. Then the next report is about an earlier request, such
   * as that for an outlet's whole power strip.
   */
  wasReported: boolean;
  /**
   * The command's id, by which the hub reports that it failed. It is known once the reply has come,
   * and stays unknown if the reply got lost in the background.
   */
  command?: { id: unknown };
}

/** Milliseconds that a user needs to react to what has changed. */
const reactionTime = 500;
/** Milliseconds after which a hub has usually reported what it was told. */
const reportTime = 10_000;

/** Triggers "change" whenever one of the wishes does. */
export const allWishes = new Vent();

/**
 * The state that the user has requested for a device, apart from the state that the hub reports. A
 * request is under way until the hub reports anything new, even if that is only a step towards the
 * requested state. A late report about the request before isn't new. If the request is refused or
 * fails, or the hub reports nothing in time, the reported state is shown again. Triggers "change".
 *
 * For example, somebody locks the door with the app: until the hub reports it, `pending` and
 * `shown` are "locked". Then `pending` is empty. A little later somebody else unlocks the door from
 * inside: `shown` is "unlocked" at once, but for half a second `seen` is still "locked". So a tap
 * in that moment, which was meant to unlock the door, doesn't lock it.
 */
export class Wish<Value> extends Vent {
  #options: WishOptions<Value>;
  #asked: Asked<Value> | undefined;
  #limit: TimeLimit | undefined;
  #reported: Value | undefined;
  /** What was shown before that last changed by itself. */
  #before: Value | undefined;
  /** Set until the user can have reacted to the change. */
  #reaction: ReturnType<typeof setTimeout> | undefined;

  constructor(options: WishOptions<Value>) {
    super();
    this.#options = options;
    this.look();
    this.listenTo(options.source, "change add reset", this.#takeReport);
    // At the end of a poll, the devices have taken over what it has reported.
    this.listenTo(pollingRecord.pollingModel, "sync", this.#checkIfReached);
    this.listenTo(errorManager, "command:failed", this.#fail);
  }

  /**
   * Sets new options, unless a request is under way. A device may turn out to be of another kind,
   * whose requests and reports are different.
   */
  follow(options: WishOptions<Value>): void {
    if (!this.#asked) this.#options = options;
  }

  /** The requested value while the request is under way, otherwise nothing. */
  get pending(): Value | undefined {
    return this.#asked?.value;
  }

  /** The value that a control shows: the requested one, or else the reported one. */
  get shown(): Value | undefined {
    return this.pending ?? this.#options.report();
  }

  /**
   * The value that the user has had time to see. For half a second after `shown` has changed by
   * itself, it is the value before. A button that switches to and fro takes no tap then.
   */
  get seen(): Value | undefined {
    return this.#reaction === undefined ? this.shown : this.#before;
  }

  /** Called when a page that shows the value opens. What was reported before is no news there. */
  look(): void {
    this.#reported = this.#options.report();
    clearTimeout(this.#reaction);
    this.#reaction = undefined;
  }

  /**
   * Requests a value in place of an earlier one. If the same value is already under way, nothing is
   * sent.
   */
  async ask(value: Value): Promise<void> {
    if (this.#asked && isEqual(this.#asked.value, value)) return;
    const { send, patience, report, reportedAt } = this.#options;
    const instead = this.pending;
    const wasReported = isEqual(report(), value);
    const asked: Asked<Value> = {
      value,
      askedAt: Date.now(),
      replaced: this.#asked ? [...this.#asked.replaced, this.#asked.value] : [],
      before: this.#news(value),
      reportedAt: reportedAt?.(),
      wasReported,
    };
    this.#forget();
    this.#asked = asked;
    this.#limit = new TimeLimit(patience, () => this.#giveUp(asked));
    this.#triggerChange();
    let wasPutAway = false;
    const pause = onPause(() => {
      wasPutAway = true;
    });
    const outcome = await send(value, instead);
    pause.remove();
    const isLost = outcome.kind === "failure" && !outcome.failure.status;
    if (isAccepted(outcome)) {
      asked.command = { id: outcome.reply.Value };
    } else if (isLost && (this.#asked !== asked || wasPutAway)) {
      // The device has reacted already. Or the phone was put away before the answer came: the server
      // may have received the request all the same, and the next polls show what has become of it.
      takeBackExplanation(outcome);
      asked.command = { id: undefined };
    } else if (this.#asked === asked) {
      this.#forget();
      this.#triggerChange();
      tellUnexplained(outcome);
    }
  }

  /** Ends the request, so that the reported value is shown again. */
  end(): void {
    if (!this.#asked) return;
    this.#forget();
    this.#triggerChange();
  }

  /** Ends a request about which the hub has reported nothing in time. */
  #giveUp(asked: Asked<Value>): void {
    const { value } = asked;
    // The last polls got lost, or they would have ended the request. The device may have carried out
    // an earlier one instead, which only the next poll shows.
    if (asked.replaced.length && this.#isReached(value)) {
      this.#limit = new TimeLimit(reportTime, () => this.#giveUp(asked));
      return;
    }
    const wasAway = !this.#limit?.hasPolled;
    this.end();
    this.#surprise(value);
    if (this.#isReached(value)) return;
    this.#options.tellOfSilence(value, this.#hasReported(asked), wasAway);
  }

  /** Whether any report has come since the request, apart from those about an earlier one. */
  #hasReported({ reportedAt }: Asked<Value>): boolean {
    return this.#options.reportedAt?.() !== reportedAt;
  }

  #news(asked: Value): unknown {
    const { news, report } = this.#options;
    return news ? news(asked) : report();
  }

  #takeReport(): void {
    const before = this.pending ?? this.#reported;
    this.#reported = this.#options.report();
    const asked = this.#asked;
    const news = asked && this.#news(asked.value);
    if (asked && !isEqual(news, asked.before)) {
      const isEarlier = asked.wasReported || this.#isReplaced(asked);
      if (isEarlier) {
        const reportedAt = this.#options.reportedAt?.();
        Object.assign(asked, { before: news, reportedAt, wasReported: false });
      } else this.end();
    }
    if (!isEqual(this.pending ?? this.#reported, before)) this.#surprise(before);
  }

  #isReached(value: Value): boolean {
    const { report, isReached } = this.#options;
    return isReached ? isReached(value) : isEqual(report(), value);
  }

  /** Whether the hub reports, late, a value that the request has replaced. */
  #isReplaced({ value, replaced }: Asked<Value>): boolean {
    return !this.#isReached(value) && replaced.some((earlier) => this.#isReached(earlier));
  }

  /** Notes what was shown before the value changed by itself. */
  #surprise(before: Value | undefined): void {
    this.#before = before;
    clearTimeout(this.#reaction);
    this.#reaction = setTimeout(() => {
      this.#reaction = undefined;
    }, reactionTime);
  }

  /**
   * Ends the request if the device was in the requested state already: the hub reports nothing new
   * then. If the request takes back an earlier one, the hub may still be about to report that,
   * unless it has reported anything since.
   */
  #checkIfReached(): void {
    const asked = this.#asked;
    if (!asked?.command || !this.#isReached(asked.value)) return;
    const isLate = Date.now() - asked.askedAt > reportTime;
    if (!asked.replaced.length || this.#hasReported(asked) || isLate) this.end();
  }

  /**
   * The hub accepted the command, but the device didn't carry it out. The error manager tells the
   * user.
   */
  #fail({ commandId }: CommandFailure): void {
    if (commandId !== undefined && commandId === this.#asked?.command?.id) this.end();
  }

  #forget(): void {
    this.#limit?.stop();
    this.#asked = undefined;
  }

  #triggerChange(): void {
    this.trigger("change");
    allWishes.trigger("change");
  }
}

const wishes = new Map<string, Wish<never>>();

/**
 * Returns the wish about one thing, such as a device's level. All screens share it, so that each
 * shows the requested value. If the request fails after the user has left the screen, the user is
 * still told.
 */
export function wishFor<Value>(thing: string, options: WishOptions<Value>): Wish<Value> {
  const known = wishes.get(thing) as Wish<Value> | undefined;
  const wish = known ?? new Wish(options);
  wish.follow(options);
  wishes.set(thing, wish as unknown as Wish<never>);
  return wish;
}

/** Whether a request about this thing is under way. */
export const isUnderWay = (thing: string) => wishes.get(thing)?.pending !== undefined;

whenHubEnds(() => {
  for (const wish of wishes.values()) {
    wish.end();
    wish.stopListening();
  }
  wishes.clear();
});
