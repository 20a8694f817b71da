import { codes } from "@/codes";
import type { SystemState } from "@/wire/hubs";
import type { Id } from "@/wire/reply";

const { armPartitions, armTypes } = codes;

/**
 * How far a command has come: the request is under way, the hub took it and has yet to report, it
 * counts down the exit delay, or it never reported.
 */
export type Phase = "idle" | "sent" | "waiting" | "counting" | "givenUp";

export type Step =
  | "asked"
  | "accepted"
  /** What the hub reports. */
  | "disarmed"
  | "delayed"
  | "armed"
  | "alarmed"
  | "silent"
  /** The user has left the app. */
  | "left"
  | "timeUp"
  /** Refused, lost, acknowledged, or of a session that is over. */
  | "ended";

/** A step that isn't listed changes nothing. */
type Course = Record<Phase, Partial<Record<Step, Phase>>>;

// On a bad line the report may overtake the reply.
const armedAtLast = { delayed: "counting", armed: "idle", alarmed: "idle", ended: "idle" } as const;
const disarmedAtLast = { disarmed: "idle", ended: "idle" } as const;

export const arming: Course = {
  idle: { asked: "sent" },
  sent: { ...armedAtLast, accepted: "waiting", timeUp: "givenUp" },
  waiting: { ...armedAtLast, left: "idle", timeUp: "givenUp" },
  counting: { disarmed: "idle", armed: "idle", alarmed: "idle", left: "idle", ended: "idle" },
  givenUp: { ended: "idle" },
};

export const disarming: Course = {
  idle: { asked: "sent" },
  sent: { ...disarmedAtLast, accepted: "waiting", timeUp: "givenUp" },
  waiting: { ...disarmedAtLast, left: "idle", timeUp: "givenUp" },
  counting: {},
  givenUp: { ended: "idle" },
};

/** That an alarm goes on is plain to see, so nothing else tells of a failure. */
export const dismissing: Course = {
  idle: { asked: "sent" },
  sent: { silent: "idle", ended: "idle", accepted: "waiting" },
  waiting: { silent: "idle", ended: "idle", left: "idle", timeUp: "idle" },
  counting: {},
  givenUp: {},
};

/** Who taps again so soon hammers; later the first tap may have been in vain. */
const hammering = 3000;

/** How long an accepted command may go without a report. */
const patience = 50_000;

/** One command, from the tap until the hub's report shows what became of it. */
export class HubCommand {
  phase: Phase = "idle";
  askedAt = 0;
  /** By which the hub's messages name it. */
  id: Id | undefined;
  readonly #course: Course;
  readonly #whenChanged: (phase: Phase) => void;
  #limit: ReturnType<typeof setTimeout> | undefined;

  constructor(course: Course, whenChanged: (phase: Phase) => void) {
    this.#course = course;
    this.#whenChanged = whenChanged;
  }

  get isUnderWay(): boolean {
    return this.phase === "sent" || this.phase === "waiting";
  }

  /** Another of its kind would only say the same. */
  get isFresh(): boolean {
    return this.isUnderWay && Date.now() - this.askedAt < hammering;
  }

  take(step: Step): void {
    const phase = this.#course[this.phase][step];
    if (!phase) return;
    this.phase = phase;
    clearTimeout(this.#limit);
    if (phase === "sent") this.askedAt = Date.now();
    if (phase === "waiting") this.#limit = setTimeout(() => this.take("timeUp"), patience);
    this.#whenChanged(phase);
  }
}

/** Undefined while the hub hasn't told, which says nothing about the house. */
export function isArmed({ ArmType }: Partial<SystemState>): boolean | undefined {
  const isTold = typeof ArmType === "number" && ArmType !== armTypes.none;
  return isTold ? ArmType !== armTypes.Disarmed : undefined;
}

/** What a poll says of the arm state. */
export function readReport(system: Partial<SystemState>): Step {
  const armed = isArmed(system);
  // Nothing is known: the session is over.
  if (armed === undefined) return "ended";
  if (!armed) return "disarmed";
  return isInExitDelay(system) ? "delayed" : "armed";
}

/** Whether the house has yet to be guarded. Only an away arm waits for the user to leave. */
export function isInExitDelay(system: Partial<SystemState>): boolean {
  const { ArmType, ArmDelayedState, Partition } = system;
  if (ArmType === armTypes.Disarmed) return false;
  return (
    Partition === armPartitions.InArming ||
    (Partition === armPartitions.Full && ArmDelayedState === 1)
  );
}
