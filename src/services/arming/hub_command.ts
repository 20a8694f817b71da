import { codes } from "@/codes";
import { untilLeft } from "@/platform/app_life";
import { TimeLimit } from "@/services/hub/time_limit";
import type { SystemState } from "@/wire/hubs";
import type { Id } from "@/wire/reply";

const { armPartitions, armTypes } = codes;

/**
 * How far a command has come. "sent": the request is under way. "waiting": the hub has accepted the
 * command and hasn't reported the result yet. "unsure": nobody knows whether the hub has received
 * the command, since the answer got lost while the user was away. "counting": the hub counts down the
 * exit delay. "givenUp": no result came in time.
 */
export type Phase = "idle" | "sent" | "waiting" | "unsure" | "counting" | "givenUp";

export type Step =
  | "asked"
  | "accepted"
  /** The answer got lost, and the user has been away. The next polls show what has become of it. */
  | "lost"
  /** The steps from here to "silent" are the hub's reports. */
  | "disarmed"
  | "delayed"
  | "armed"
  | "alarmed"
  | "silent"
  /** The user has left the app. */
  | "left"
  | "timeUp"
  /** The command failed or was replaced, or the session ended. */
  | "ended";

/** The phase that follows each step. A step that isn't listed changes nothing. */
type Course = Record<Phase, Partial<Record<Step, Phase>>>;

// These steps count in the phase "sent", too: on a bad line a poll may return before the reply.
const armedAtLast = { delayed: "counting", armed: "idle", alarmed: "idle", ended: "idle" } as const;
const disarmedAtLast = { disarmed: "idle", ended: "idle" } as const;

export const arming: Course = {
  idle: { asked: "sent" },
  sent: { ...armedAtLast, accepted: "waiting", lost: "unsure", timeUp: "givenUp" },
  waiting: { ...armedAtLast, left: "idle", timeUp: "givenUp" },
  unsure: { ...armedAtLast, timeUp: "givenUp" },
  counting: { disarmed: "idle", armed: "idle", alarmed: "idle", left: "idle", ended: "idle" },
  givenUp: {},
};

export const disarming: Course = {
  idle: { asked: "sent" },
  sent: { ...disarmedAtLast, accepted: "waiting", lost: "unsure", timeUp: "givenUp" },
  waiting: { ...disarmedAtLast, left: "idle", timeUp: "givenUp" },
  unsure: { ...disarmedAtLast, timeUp: "givenUp" },
  counting: {},
  givenUp: {},
};

/**
 * The phase "givenUp" isn't used here: if the command fails, the user sees that the alarm goes on.
 */
export const dismissing: Course = {
  idle: { asked: "sent" },
  sent: { silent: "idle", ended: "idle", accepted: "waiting", timeUp: "idle" },
  waiting: { silent: "idle", ended: "idle", left: "idle", timeUp: "idle" },
  unsure: {},
  counting: {},
  givenUp: {},
};

/**
 * How long a repeated tap is ignored, in milliseconds. After that, the first command may have got
 * lost, so a tap sends another one.
 */
const repeatIgnoredFor = 3000;

/** How long to wait for the answer, and then for a report, in milliseconds. */
const patience = 50_000;

/** One command, from the tap until a poll shows its result. */
export class HubCommand {
  phase: Phase = "idle";
  askedAt = 0;
  /** The id that the hub's messages about this command contain. */
  id: Id | undefined;
  /** The hub's arm type at the tap. */
  armType: number | undefined;
  /** The alarm at the tap. After a pause, it isn't known until the next report. */
  alarm: string | undefined;
  readonly #course: Course;
  readonly #whenChanged: (phase: Phase) => void;
  readonly #untilLeft = untilLeft();
  #limit: TimeLimit | undefined;

  constructor(course: Course, whenChanged: (phase: Phase) => void) {
    this.#course = course;
    this.#whenChanged = whenChanged;
  }

  get isUnderWay(): boolean {
    return this.phase === "sent" || this.phase === "waiting";
  }

  /** Whether the command was sent so recently that a repeated tap is ignored. */
  get isFresh(): boolean {
    return this.isUnderWay && Date.now() - this.askedAt < repeatIgnoredFor;
  }

  /**
   * Whether polls have shown the hub's reports until the time was up. If not, the connection has
   * failed, not the hub.
   */
  get wasFollowed(): boolean {
    return Boolean(this.#limit?.hasPolled);
  }

  /** Whether the hub has had its time. If not, the answer got lost before. */
  get hadTime(): boolean {
    return Boolean(this.#limit?.isUp);
  }

  /** Whether the user has left the app since the tap, or the phone or computer has slept. */
  get wasLeft(): boolean {
    return this.#untilLeft.aborted || Boolean(this.#limit?.isMissed);
  }

  /**
   * Whether this is another alarm than the one at the tap. A detector may raise its alarm anew right
   * after the hub has ended it.
   */
  isOtherAlarm(alarm: string): boolean {
    this.alarm ??= alarm;
    return this.alarm !== alarm;
  }

  take(step: Step): void {
    const phase = this.#course[this.phase][step];
    if (!phase) return;
    this.phase = phase;
    if (phase === "sent") this.askedAt = Date.now();
    // If the answer got lost, the time limit that began with the tap goes on.
    if (phase !== "unsure") this.#limit?.stop();
    if (this.isUnderWay) this.#limit = new TimeLimit(patience, () => this.take("timeUp"));
    this.#whenChanged(phase);
  }

  /**
   * Called when the hub has accepted the command. If the user has left meanwhile, nobody waits for
   * the result any more: the polls show it.
   */
  accept(): void {
    if (this.phase === "sent") this.take(this.wasLeft ? "ended" : "accepted");
  }

  /** Called when the request has failed without an answer. */
  lose(): void {
    this.take(this.wasLeft ? "lost" : "timeUp");
  }
}

/** Whether the house is armed. Undefined while the hub hasn't reported it. */
export function isArmed({ ArmType }: Partial<SystemState>): boolean | undefined {
  const isTold = typeof ArmType === "number" && ArmType !== armTypes.none;
  return isTold ? ArmType !== armTypes.Disarmed : undefined;
}

/** Whether a repeater is armed and has a connection. */
export function isOnGuard(repeater: Partial<SystemState>): boolean {
  return !repeater.IsPanelOffline && isArmed(repeater) === true;
}

/** Returns the step that a polled arm state stands for. */
export function readReport(system: Partial<SystemState>): Step {
  const armed = isArmed(system);
  // The command ends without a result, since the arm state isn't known.
  if (armed === undefined) return "ended";
  if (!armed) return "disarmed";
  return isInExitDelay(system) ? "delayed" : "armed";
}

/**
 * Whether the hub is still arming, so that the house isn't protected yet. Only arming away has an
 * exit delay.
 */
export function isInExitDelay(system: Partial<SystemState>): boolean {
  const { ArmType, ArmDelayedState, Partition } = system;
  if (ArmType === armTypes.Disarmed) return false;
  return (
    Partition === armPartitions.InArming ||
    (Partition === armPartitions.Full && ArmDelayedState === 1)
  );
}
