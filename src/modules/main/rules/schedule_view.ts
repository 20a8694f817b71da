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

export type ScheduleEnd = Partial<Pick<Schedule, "UntilDate" | "UntilTime">>;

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
  /**
   * The end that was saved, proposed or entered. While the start is past it, the schedule ends
   * later: pickers pass other values on the way to the chosen one. Without a time, the schedule
   * lasts an hour.
   */
  protected end: ScheduleEnd;

  constructor(options: Options) {
    super(options);
    this.rule = options.rule;
    const trigger = this.rule.get("schedule");
    this.schedule = trigger ? readSchedule(trigger) : fromNow();
    this.#crossesMidnight = getLength(this.schedule) < 0;
    const { UntilDate, UntilTime } = this.schedule;
    this.end = trigger?.Duration ? { UntilDate, UntilTime } : { UntilDate };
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
    this.set(changes);
    this.#marked = undefined;
    this.render();
  }

  /** Changes the schedule, but doesn't show it yet. */
  protected set(changes: Partial<Schedule>): void {
    const schedule = { ...this.schedule, ...changes };
    const { FromDate, FromTime } = changes;
    const { UntilDate = this.end.UntilDate, UntilTime = this.end.UntilTime } = changes;
    this.end = { UntilDate, UntilTime };
    if (FromDate) schedule.UntilDate = UntilDate && UntilDate > FromDate ? UntilDate : FromDate;
    if (FromTime && !this.#crossesMidnight) {
      schedule.UntilTime = UntilTime && UntilTime > FromTime ? UntilTime : hourAfter(FromTime);
    }
    this.schedule = schedule;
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
 * Returns the values that a new schedule starts with. If it becomes weekly, it runs every day for
 * nine years, and if it becomes a range, for an hour.
 */
function fromNow(): Schedule {
  const now = hubNow();
  const FromTime = now.toTimeString().slice(0, 5);
  return {
    code: "a1",
    FromDate: getDateInput(now),
    FromTime,
    UntilDate: getDateInput(new Date(now.getFullYear() + 9, now.getMonth(), now.getDate())),
    UntilTime: hourAfter(FromTime),
    weekdays,
  };
}
