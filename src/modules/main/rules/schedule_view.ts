import { DatetimeView } from "@/common/views/datetime_view";
import { texts } from "@/i18n/manager";
import { getDateInput, getTimeValue } from "@/lib/dates";
import { showMessage } from "@/lib/messages";
import type { Rule } from "@/services/rules/rule";
import type { ScheduleCode } from "@/services/rules/rule_codes";
import {
  getEnd,
  getStart,
  readSchedule,
  type Schedule,
  writeSchedule,
} from "@/services/rules/schedules";
import { goToEditor, guardRule } from "./leaving";
import type { StepOptions } from "./rule_step";

/** What can be wrong with a schedule, as the section of `rules.popups` that says so. */
export type ScheduleFault = "invalidDate" | "invalidWeekdays" | "invertedDate" | "invertedTime";

export const scheduleCode = (isWeekly: boolean, isRange: boolean): ScheduleCode => {
  if (isWeekly) return isRange ? "a4" : "a3";
  return isRange ? "a2" : "a1";
};

/** When a rule runs. Nothing reaches the rule before "OK". */
export abstract class ScheduleView<
  Options extends StepOptions = StepOptions,
> extends DatetimeView<Options> {
  readonly rule: Rule;
  schedule: Schedule;
  /** Rules from elsewhere may run over midnight. */
  readonly #crossesMidnight: boolean;

  constructor(options: Options) {
    super(options);
    this.rule = options.rule;
    const trigger = this.rule.get("schedule");
    this.schedule = trigger ? readSchedule(trigger) : fromNow();
    this.#crossesMidnight = getLength(this.schedule) < 0;
    guardRule(this, this.rule, { isInside: true });
  }

  /** A range has to end on its day, unless it didn't when it came. */
  protected endsTooEarly(schedule: Schedule): boolean {
    const length = getLength(schedule);
    return length === 0 || (length < 0 && !this.#crossesMidnight);
  }

  change(changes: Partial<Schedule>): void {
    const schedule = { ...this.schedule, ...changes };
    // The last day is never before the first.
    if (changes.FromDate && schedule.FromDate > schedule.UntilDate) {
      schedule.UntilDate = schedule.FromDate;
    }
    this.schedule = schedule;
    this.render();
  }

  /** Gives the schedule to the rule, or says what is wrong with it. */
  accept(schedule: Schedule, fault: ScheduleFault | undefined): void {
    if (this.notValidYear({ date: getStart(schedule), endDate: getEnd(schedule) })) return;
    if (fault) {
      showMessage(texts.rules.popups[fault]);
      return;
    }
    this.rule.setSchedule(writeSchedule(schedule));
    goToEditor(this.rule);
  }
}

const getLength = ({ FromTime, UntilTime }: Schedule): number =>
  getTimeValue(UntilTime) - getTimeValue(FromTime);

function fromNow(): Schedule {
  const now = new Date();
  const day = getDateInput(now);
  const time = now.toTimeString().slice(0, 5);
  return {
    code: "a1",
    FromDate: day,
    FromTime: time,
    UntilDate: day,
    UntilTime: time,
    weekdays: [],
  };
}
