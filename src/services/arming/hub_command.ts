import { codes } from "@/codes";
import { untilLeft } from "@/platform/app_life";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import type { SystemState } from "@/wire/hubs";
import type { Id } from "@/wire/reply";

const { armPartitions, armTypes } = codes;

/**
 * How far a command has come. "sent": the request is under way. "waiting": the hub has accepted the
 * command, or may have, and hasn't reported the result yet. "counting": the hub counts down the exit
 * delay. "givenUp": no result came in time.
 */
export type Phase = "idle" | "sent" | "waiting" | "counting" | "givenUp";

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
  sent: { ...armedAtLast, accepted: "waiting", lost: "waiting", timeUp: "givenUp" },
  waiting: { ...armedAtLast, left: "idle", timeUp: "givenUp" },
  counting: { disarmed: "idle", armed: "idle", alarmed: "idle", left: "idle", ended: "idle" },
  givenUp: {},
};

export const disarming: Course = {
  idle: { asked: "sent" },
  sent: { ...disarmedAtLast, accepted: "waiting", lost: "waiting", timeUp: "givenUp" },
  waiting: { ...disarmedAtLast, left: "idle", timeUp: "givenUp" },
  counting: {},
  givenUp: {},
};

/**
 * The phase "givenUp" isn't used here: if the command fails, the user sees that the alarm goes on.
 */
export const dismissing: Course = {
  idle: { asked: "sent" },
  sent: { silent: "idle", ended: "idle", accepted: "waiting" },
  waiting: { silent: "idle", ended: "idle", left: "idle", timeUp: "idle" },
  counting: {},
  givenUp: {},
};

/**
 * How long a repeated tap is ignored, in milliseconds. After that, the first command may have got
 * lost, so a tap sends another one.
 */
const repeatIgnoredFor = 3000;

/**
 * How long to wait for a report after a command was accepted, in milliseconds. If its answer got
 * lost, the time counts from the tap.
 */
const reportTimeout = 50_000;

/** One command, from the tap until a poll shows its result. */
export class HubCommand {
  phase: Phase = "idle";
  askedAt = 0;
  /** The id that the hub's messages about this command contain. */
  id: Id | undefined;
  readonly #course: Course;
  readonly #whenChanged: (phase: Phase) => void;
  readonly #untilLeft = untilLeft();
  /** Set if the answer got lost. The polls decide then, however often the user leaves the app. */
  #isLost = false;
  #limit: ReturnType<typeof setTimeout> | undefined;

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

  /** Whether the user has left the app since the tap. */
  get wasLeft(): boolean {
    return this.#untilLeft.aborted;
  }

  take(step: Step): void {
    if (step === "left" && this.phase === "waiting" && this.#isLost) return;
    const phase = this.#course[this.phase][step];
    if (!phase) return;
    this.phase = phase;
    clearTimeout(this.#limit);
    if (phase === "sent") this.askedAt = Date.now();
    if (phase === "waiting") {
      this.#isLost = step === "lost";
      const passed = this.#isLost ? Date.now() - this.askedAt : 0;
      this.#limit = setTimeout(() => this.#giveUp(), reportTimeout - passed);
    }
    this.#whenChanged(phase);
  }

  /** After a pause, only the first poll shows whether the hub has carried out the command. */
  #giveUp(): void {
    if (updateAgent.isBehind()) pollingRecord.pollingModel.once("sync", () => this.#giveUp());
    else this.take("timeUp");
  }
}

/** Whether the house is armed. Undefined while the hub hasn't reported it. */
export function isArmed({ ArmType }: Partial<SystemState>): boolean | undefined {
  const isTold = typeof ArmType === "number" && ArmType !== armTypes.none;
  return isTold ? ArmType !== armTypes.Disarmed : undefined;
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
