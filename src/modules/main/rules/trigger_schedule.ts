/*
 * Edits the draft of a schedule, whose fields are dates, times and weekdays. Two switches, weekly
 * and range, decide which of the fields count, and together they give the schedule's code, from
 * which the constructor reads them back for an existing schedule. Input goes into the draft
 * through change. On accepting, pending turns the draft and the switches into a complete schedule,
 * which is searched for a fault and then handed on together with the result.
 */
import { html, nothing } from "lit-html";
import type { Markup } from "@/base/view";
import { acceptButtons, classes, controlRow, field, list, sectionHeader } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { isFullDay, type Schedule, type Weekday, weekdays } from "@/services/rules/schedules";
import { isOnByDefault } from "./defaults";
import { goToEditor } from "./leaving";
import type { StepOptions } from "./rule_step";
import { type ScheduleFault, ScheduleView, scheduleCode } from "./schedule_view";

/**
 * The satisfies clause makes the compiler demand an entry for every weekday, while "as const"
 * keeps the exact key names, with which the texts are looked up.
 */
const shortNames = {
  Monday: "mondayShort",
  Tuesday: "tuesdayShort",
  Wednesday: "wednesdayShort",
  Thursday: "thursdayShort",
  Friday: "fridayShort",
  Saturday: "saturdayShort",
  Sunday: "sundayShort",
} as const satisfies Record<Weekday, string>;

/**
 * The range that stands for a full day. A time field can't hold 24:00, so the day ends at 23:59.
 */
const wholeDay = { FromTime: "00:00", UntilTime: "23:59" };

/** Lets the user choose when the rule runs: once or every week, at a time or within a range. */
export default class ScheduleEditor extends ScheduleView {
  #isWeekly: boolean;
  #isRange: boolean;
  /**
   * Counts only while #isRange is on. It then hides the time fields and makes pending use
   * wholeDay.
   */
  #isFullDay: boolean;
  /**
   * Whether `#isWeekly` and `#isRange` can't be changed: there is already a schedule, or another
   * trigger, which needs a range.
   */
  readonly #isFixed: boolean;

  constructor(options: StepOptions) {
    super(options);
    const { code } = this.schedule;
    const isNew = !this.rule.get("schedule");
    const hasTrigger = Boolean(this.rule.get("triggerDevice") ?? this.rule.get("triggerArmMode"));
    this.#isFixed = !isNew || hasTrigger;
    // With another trigger, the schedule is weekly: without weekdays, the rule would never run.
    this.#isWeekly = isNew
      ? hasTrigger || isOnByDefault("SmartRulesEndDate")
      : code === "a3" || code === "a4";
    // For an existing schedule, the code decides both switches: "a3" is weekly at one time, "a2"
    // is a range without weekly repetition, and "a4" is both. Any other code leaves both off.
    this.#isRange = isNew
      ? hasTrigger || isOnByDefault("SmartRulesEndTime")
      : code === "a2" || code === "a4";
    this.#isFullDay = isNew ? isOnByDefault("SmartRulesFullDay") : isFullDay(this.schedule);
    // Whoever only wants to choose the days doesn't expect the rule to rest for the other hours.
    if (isNew && hasTrigger) this.set(wholeDay);
  }

  override template(): Markup {
    const { FromDate, UntilDate } = this.schedule;
    const { endDate, scheduleRecurrence, startDate, weekdays: days } = texts;
    return html`<div class="stack">
      ${field({
        name: "from-date",
        label: startDate,
        type: "date",
        value: FromDate,
        isMarked: this.isMarked("FromDate"),
        onInput: (day) => this.change({ FromDate: day }),
      })}
      ${list([
        controlRow({
          title: scheduleRecurrence,
          control: "switch",
          checked: this.#isWeekly,
          disabled: this.#isFixed,
          onChange: (isOn) => {
            this.#isWeekly = isOn;
            this.change({});
          },
        }),
      ])}
      ${field({
        name: "until-date",
        label: endDate,
        type: "date",
        value: UntilDate,
        isMarked: this.isMarked("UntilDate"),
        disabled: !this.#isWeekly,
        onInput: (day) => this.change({ UntilDate: day }),
      })}
      ${this.#isWeekly ? html`<section>${sectionHeader(days)} ${this.#days()}</section>` : nothing}
      ${this.#times()}
      ${acceptButtons(getText("ok"), {
        cancel: () => goToEditor(this.rule),
        accept: () => this.#accept(),
      })}
    </div>`;
  }

  /**
   * Draws a toggle button for each weekday. A tap passes on a new array instead of altering the
   * chosen one. An added day goes to the end, so Friday and then Monday gives that order, not the
   * order of the week.
   */
  #days() {
    const { weekdays: chosen } = this.schedule;
    const className = classes("weekdays", { "is-invalid": this.isMarked("weekdays") });
    return html`<div class=${className}>
      ${weekdays.map((day) => {
        const isChosen = chosen.includes(day);
        return html`<button
          type="button"
          class=${classes("weekday", { "is-chosen": isChosen })}
          aria-pressed=${isChosen}
          @click=${() =>
            this.change({
              weekdays: isChosen ? chosen.filter((each) => each !== day) : [...chosen, day],
            })}
        >${texts[shortNames[day]]}</button>`;
      })}
    </div>`;
  }

  #times() {
    const { FromTime, UntilTime } = this.schedule;
    const { fullDay, scheduleEndTime, scheduleRange, scheduleStartTime } = texts;
    const isRange = this.#isRange;
    const row = (
      title: string,
      checked: boolean,
      disabled: boolean,
      set: (isOn: boolean) => void,
    ) =>
      controlRow({
        title,
        control: "switch",
        checked,
        disabled,
        onChange: (isOn) => {
          // The flag is set before change is called, because the flags aren't part of the draft:
          // change gets no new values here, and pending reads the flag.
          set(isOn);
          this.change({});
        },
      });
    // The full-day switch is there only for a range. Turning it on also writes 00:00 and 23:59 to
    // the draft, so these are the times to start from when it is turned off again. Without a
    // range, the start time stays editable and the end time is disabled.
    return html`${list([
      row(scheduleRange, isRange, this.#isFixed, (isOn) => {
        this.#isRange = isOn;
      }),
      ...(isRange
        ? [
            row(fullDay, this.#isFullDay, false, (isOn) => {
              this.#isFullDay = isOn;
              if (isOn) this.set(wholeDay);
            }),
          ]
        : []),
    ])}
    ${
      isRange && this.#isFullDay
        ? nothing
        : html`<div class="times">
            ${field({
              name: "from-time",
              label: scheduleStartTime,
              type: "time",
              value: FromTime,
              isMarked: this.isMarked("FromTime"),
              onInput: (time) => this.change({ FromTime: time }),
            })}
            ${field({
              name: "until-time",
              label: scheduleEndTime,
              type: "time",
              value: UntilTime,
              isMarked: this.isMarked("UntilTime"),
              disabled: !isRange,
              onInput: (time) => this.change({ UntilTime: time }),
            })}
          </div>`
    }`;
  }

  /**
   * Completes the draft according to the switches, without changing the draft itself. With both
   * switches off and a start at 08:00, the end time becomes 08:00, the end date becomes the start
   * date and the weekdays are emptied. A condition that is false spreads nothing. The overrides
   * must come after the draft's own values, or those would win.
   */
  protected override pending(): Schedule {
    const { FromDate, FromTime } = this.schedule;
    return {
      ...this.schedule,
      ...(this.#isRange && this.#isFullDay && wholeDay),
      // Entries that are switched off get valid values, so that they can't cause an error.
      ...(!this.#isRange && { UntilTime: FromTime }),
      ...(!this.#isWeekly && { UntilDate: FromDate, weekdays: [] }),
      code: scheduleCode(this.#isWeekly, this.#isRange),
    };
  }

  #accept(): void {
    const schedule = this.pending();
    this.accept(schedule, this.#findFault(schedule));
  }

  /**
   * Returns the first fault found, or undefined. It expects the result of pending, not the raw
   * draft, in which a switched-off field may still be empty. Missing values are looked for first,
   * so the comparisons below have something to compare.
   */
  #findFault(schedule: Schedule): ScheduleFault | undefined {
    const { FromDate, FromTime, UntilDate, UntilTime, weekdays: days } = schedule;
    if (!FromDate || !FromTime || !UntilTime || !UntilDate) return "invalidDate";
    if (this.#isWeekly && !days.length) return "invalidWeekdays";
    // Equal dates are a fault too: a weekly schedule has to end on a later day than it starts.
    if (this.#isWeekly && FromDate >= UntilDate) return "invertedDate";
    return this.#isRange && this.endsTooEarly(schedule) ? "invertedTime" : undefined;
  }
}
