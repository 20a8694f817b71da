import { SharedStay } from "@/services/navigation/shared_stay";
import type { Rule } from "@/services/rules/rule";
import type { Schedule } from "@/services/rules/schedules";
import type { BulbColor } from "@/services/rules/zwave_texts";
import type { Id } from "@/wire/reply";
import type { DurationTexts } from "./duration";
import type { ScheduleEnd } from "./schedule_view";

export interface BulbDraft extends DurationTexts {
  isOn: boolean;
  /** Undefined if no colour was chosen. In that case, the bulb is white. */
  color: BulbColor | undefined;
  /** 0 to 99. */
  level: number;
  /** Whether the bulb goes off again after the duration. */
  isTimed: boolean;
}

export interface BulbNote {
  /** The id of the bulb, since a full poll replaces the models. */
  deviceId: Id;
  draft: BulbDraft;
  /** The draft when the user opened the bulb's screen. */
  before: BulbDraft;
}

interface StepNotes {
  bulb?: BulbNote;
  schedule?: Schedule;
  scheduleEnd?: ScheduleEnd;
}

/** The unsaved input of a screen, while the user chooses a part of it on another screen. */
export const stepNotes = new Map<Rule, StepNotes>();

/** Clears the notes when the user has left all screens that use them. */
export const notedStay = new SharedStay(() => stepNotes.clear());
