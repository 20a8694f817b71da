import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";

const { pollingModel } = pollingRecord;

/** How late a timer may be, in milliseconds. If it is later, the phone or the computer has slept. */
const mostDelay = 2000;

/**
 * How long the hub may take to report something. The time counts by the clock, which goes on while
 * a phone sleeps. Timers don't, so each poll compares the times, too. If the time is up during a
 * pause or a sleep, the next poll ends it, since the hub may have reported meanwhile.
 */
export class TimeLimit {
  /** Whether a poll has returned before the time was up. */
  hasPolled = false;
  readonly #milliseconds: number;
  #endsAt: number;
  readonly #whenUp: () => void;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isOver = false;
  /** Whether the timer came on time. Then nothing has slept, however late the next poll is. */
  #wasOnTime = false;

  constructor(milliseconds: number, whenUp: () => void) {
    this.#milliseconds = milliseconds;
    this.#endsAt = Date.now() + milliseconds;
    this.#whenUp = whenUp;
    this.#setTimer(milliseconds);
    pollingModel.on("sync", this.#compare);
  }

  get isUp(): boolean {
    return Date.now() >= this.#endsAt;
  }

  /** Whether the time was up while the phone or the computer slept. */
  get isMissed(): boolean {
    return !this.#wasOnTime && Date.now() - this.#endsAt > mostDelay;
  }

  stop(): void {
    this.#isOver = true;
    clearTimeout(this.#timer);
    pollingModel.off("sync", this.#compare);
  }

  /** May still be called once after `stop`, if another listener to the same poll has stopped it. */
  #compare = (): void => {
    if (this.#isOver) return;
    // More time is left than there was only if the clock has been set back.
    const left = Math.min(this.#endsAt - Date.now(), this.#milliseconds);
    this.#endsAt = Date.now() + left;
    if (left > 0) {
      this.hasPolled = true;
      this.#setTimer(left);
    } else {
      // The polls before a pause or a sleep don't show what happened until the time was up.
      this.hasPolled = false;
      this.#end();
    }
  };

  #setTimer(left: number): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => {
      this.#wasOnTime = !this.isMissed;
      if (!updateAgent.isBehind() && this.#wasOnTime) this.#end();
    }, left);
  }

  #end(): void {
    this.stop();
    this.#whenUp();
  }
}
