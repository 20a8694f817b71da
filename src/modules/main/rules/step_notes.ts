import { SharedStay } from "@/services/navigation/shared_stay";
import type { Rule } from "@/services/rules/rule";
import type { Schedule } from "@/services/rules/schedules";
import type { BulbColor } from "@/services/rules/zwave_texts";
import type { Id } from "@/wire/reply";
import type { DurationTexts } from "./duration";

export interface BulbDraft extends DurationTexts {
  isOn: boolean;
  /** White where none is chosen. */
  color: BulbColor | undefined;
  /** 0 to 99. */
  level: number;
  /** It goes off again after the duration. */
  isTimed: boolean;
}

export interface BulbNote {
  /** The bulb's key: a full poll brings new models. */
  deviceId: Id;
  draft: BulbDraft;
  /** What it was when the user came to the bulb. */
  before: BulbDraft;
}

interface StepNotes {
  bulb?: BulbNote;
  schedule?: Schedule;
}

/** What a screen has to keep while another one chooses a part of it. */
export const stepNotes = new Map<Rule, StepNotes>();

/** Held by the screens that share them. */
export const notedStay = new SharedStay(() => stepNotes.clear());
