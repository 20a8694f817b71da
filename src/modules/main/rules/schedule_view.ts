import { DatetimeView } from "@/common/forms/datetime_view";
import { texts } from "@/i18n/manager";
import { d2, getDateInput, getTimeValue } from "@/lib/dates";
import { showMessage } from "@/lib/messages";
import { hubNow } from "@/services/hub/hub_clock";
import type { Rule } from "@/services/rules/rule";
import type { ScheduleCode } from "@/services/rules/rules_schedules";
import {
  getEnd,
  getStart,
  readSchedule,
  type Schedule,
  weekdays,
  writeSchedule,
} from "@/services/rules/schedules";
import { goToEditor, guardRule } from "./leaving";
import type { StepOptions } from "./rule_step";

/** What can be wrong with a schedule, as the key of the message in `rules.popups`. */
export type ScheduleFault = "invalidDate" | "invalidWeekdays" | "invertedDate" | "invertedTime";

/** What the user enters, in the order of the screen. */
const entries = ["FromDate", "UntilDate", "weekdays", "FromTime", "UntilTime"] as const;
type ScheduleEntry = (typeof entries)[number];

export const scheduleCode = (isWeekly: boolean, isRange: boolean): ScheduleCode => {
  if (isWeekly) return isRange ? "a4" : "a3";
  return isRange ? "a2" : "a1";
};

/** Edits when a rule runs. The rule only gets the schedule when the user accepts it. */
export abstract class ScheduleView<
  Options extends StepOptions = StepOptions,
> extends DatetimeView<Options> {
  readonly rule: Rule;
  schedule: Schedule;
  /** The entry that the user has to correct. */
  #marked: ScheduleEntry | undefined;
  /**
   * Whether the schedule already ran over midnight when the screen opened. Rules from elsewhere may
   * do so.
   */
  readonly #crossesMidnight: boolean;
  /** Whether the end time was saved with the rule, or entered here. */
  #isEndChosen: boolean;

  constructor(options: Options) {
    super(options);
    this.rule = options.rule;
    const trigger = this.rule.get("schedule");
    this.schedule = trigger ? readSchedule(trigger) : fromNow();
    this.#crossesMidnight = getLength(this.schedule) < 0;
    this.#isEndChosen = Boolean(trigger?.Duration);
  }

  override onShow(): void {
    const pending = () => this.pending();
    guardRule(this, this.rule, { isInside: true, before: pending(), pending });
  }

  /** Returns the schedule that the rule gets when the user accepts it. */
  protected pending(): Schedule {
    return this.schedule;
  }

  /**
   * Whether the range ends too early. It has to end on the same day, unless it already ran over
   * midnight when the screen opened.
   */
  protected endsTooEarly(schedule: Schedule): boolean {
    const length = getLength(schedule);
    return length === 0 || (length < 0 && !this.#crossesMidnight);
  }

  isMarked = (entry: ScheduleEntry): boolean => entry === this.#marked;

  change(changes: Partial<Schedule>): void {
    const { FromTime, UntilTime } = this.schedule;
    const schedule = { ...this.schedule, ...changes };
    // The last day is never before the first.
    if (changes.FromDate && schedule.FromDate > schedule.UntilDate) {
      schedule.UntilDate = schedule.FromDate;
    }
    if (changes.UntilTime) this.#isEndChosen = true;
    // An end that is an hour after the start, as it is at first, moves with the start. Any other
    // end, and one that the user has chosen, only moves if the start reaches it.
    const isFollowing =
      (UntilTime === hourAfter(FromTime) && !this.#isEndChosen) || UntilTime <= schedule.FromTime;
    if (changes.FromTime && !changes.UntilTime && isFollowing && !this.#crossesMidnight) {
      schedule.UntilTime = hourAfter(schedule.FromTime);
      this.#isEndChosen = false;
    }
    this.schedule = schedule;
    this.#marked = undefined;
    this.render();
  }

  /** Puts the schedule into the rule, or shows what is wrong with it. */
  accept(schedule: Schedule, fault: ScheduleFault | undefined): void {
    const isTooFar = this.notValidYear({ date: getStart(schedule), endDate: getEnd(schedule) });
    if (isTooFar || fault) {
      if (!isTooFar && fault) showMessage(texts.rules.popups[fault]);
      this.#marked = findWrong(schedule, isTooFar ? undefined : fault);
      this.render();
      this.find(".is-invalid")?.scrollIntoView({ block: "center" });
      return;
    }
    this.rule.setSchedule(writeSchedule(schedule));
    goToEditor(this.rule);
  }
}

/** Returns the entry to correct. Without a `fault`, a date is missing or is too far ahead. */
function findWrong(schedule: Schedule, fault: ScheduleFault | undefined): ScheduleEntry {
  const { code, FromDate, UntilDate } = schedule;
  const missing = entries.find((entry) => !schedule[entry]);
  if (missing) return missing;
  if (fault === "invalidWeekdays") return "weekdays";
  if (fault === "invertedTime") return "UntilTime";
  if (fault === "invertedDate") return code === "a2" ? "UntilTime" : "UntilDate";
  return UntilDate > FromDate ? "UntilDate" : "FromDate";
}

const getLength = ({ FromTime, UntilTime }: Schedule): number =>
  getTimeValue(UntilTime) - getTimeValue(FromTime);

/** Returns the time an hour later, but at most 23:59. */
function hourAfter(time: string): string {
  const [hours, minutes] = time.split(":");
  return hours === "23" ? "23:59" : `${d2(Number(hours) + 1)}:${minutes}`;
}

/**
 * Returns the values that a new schedule starts with. If it becomes weekly, it runs every day for a
 * year, and if it becomes a range, for an hour.
 */
function fromNow(): Schedule {
  const now = hubNow();
  const FromTime = now.toTimeString().slice(0, 5);
  return {
    code: "a1",
    FromDate: getDateInput(now),
    FromTime,
    UntilDate: getDateInput(new Date(now.getFullYear() + 1, now.getMonth(), now.getDate())),
    UntilTime: hourAfter(FromTime),
    weekdays,
  };
}
