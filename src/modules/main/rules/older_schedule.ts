import { html, nothing } from "lit-html";
import type { Markup } from "@/base/view";
import { weekdaysText } from "@/common/forms/datetime_view";
import { acceptButtons, controlRow, field, list, listRow, sectionHeader } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import type { ScheduleCode } from "@/services/rules/rules_schedules";
import { rulesSchedules } from "@/services/rules/rules_schedules";
import { isFullDay, type Schedule } from "@/services/rules/schedules";
import { goToEditor } from "./leaving";
import { nameSchedule } from "./part_rows";
import type { StepOptions } from "./rule_step";
import { type ScheduleFault, ScheduleView } from "./schedule_view";
import { notedStay, stepNotes } from "./step_notes";

interface Options extends StepOptions {
  code: ScheduleCode;
}

/** Edits a single kind of schedule. Only older addresses lead here. */
export default class OlderSchedule extends ScheduleView<Options> {
  readonly #isWeekly: boolean;
  readonly #isRange: boolean;
  #isWholeDay: boolean;

  constructor(options: Options) {
    super(options);
    const { code } = options;
    const { schedule, scheduleEnd = this.end } = stepNotes.get(this.rule) ?? {};
    this.schedule = { ...this.schedule, ...schedule, code };
    this.end = scheduleEnd;
    this.#isWeekly = code === "a3" || code === "a4";
    this.#isRange = code === "a2" || code === "a4";
    this.#isWholeDay = code === "a2" && isFullDay(this.schedule);
  }

  override onShow(): void {
    super.onShow();
    notedStay.heldBy(this);
  }

  override template(): Markup {
    const { code, FromDate, FromTime, UntilDate, UntilTime } = this.schedule;
    const { schedules } = texts.rules;
    const entry = (key: "FromDate" | "FromTime" | "UntilDate" | "UntilTime", label: string) =>
      field({
        name: key,
        label,
        type: key.endsWith("Date") ? "date" : "time",
        value: { FromDate, FromTime, UntilDate, UntilTime }[key],
        isMarked: this.isMarked(key),
        disabled: this.#isWholeDay && key.endsWith("Time"),
        onInput: (value) => this.change({ [key]: value }),
      });
    return html`<div class="stack">
      ${sectionHeader(nameSchedule(code))}
      ${entry("FromDate", code === "a1" ? schedules.day : texts.startDate)}
      ${this.#isWeekly ? html`${entry("UntilDate", texts.endDate)} ${this.#days()}` : nothing}
      ${entry("FromTime", this.#isRange ? texts.startTime : schedules.time)}
      ${this.#isRange ? entry("UntilTime", texts.endTime) : nothing}
      ${code === "a2" ? this.#fullDay() : nothing}
      ${acceptButtons(getText(code === "a3" ? "globalBtnAccept" : "accept"), {
        cancel: () => goToEditor(this.rule),
        accept: () => this.accept(this.schedule, this.#findFault(this.schedule)),
      })}
    </div>`;
  }

  #days() {
    const { code, weekdays } = this.schedule;
    const chosen = Object.fromEntries(weekdays.map((day) => [day, "1"]));
    return list([
      listRow({
        title: texts.weekdays,
        value: weekdaysText(weekdays.length ? chosen : undefined),
        chevron: true,
        onTap: () => {
          stepNotes.set(this.rule, { schedule: this.schedule, scheduleEnd: this.end });
          const { fragment } = rulesSchedules[code];
          location.hash = `rules/${this.rule.cid}/triggers/schedule/${fragment}/weekdays`;
        },
      }),
    ]);
  }

  #fullDay() {
    return list([
      controlRow({
        title: texts.fullDay,
        control: "switch",
        checked: this.#isWholeDay,
        onChange: (isOn) => {
          this.#isWholeDay = isOn;
          this.change({ FromTime: "00:00", UntilTime: "23:59" });
        },
      }),
    ]);
  }

  #findFault(schedule: Schedule): ScheduleFault | undefined {
    const { FromDate, FromTime, UntilDate, UntilTime, weekdays } = schedule;
    const isRange = this.#isRange;
    if (!FromDate || !FromTime || !UntilDate || (isRange && !UntilTime)) return "invalidDate";
    if (this.#isWeekly && !weekdays.length) return "invalidWeekdays";
    if (!this.#isWeekly) {
      return isRange && this.endsTooEarly(schedule) ? "invertedDate" : undefined;
    }
    const areDatesInverted = FromDate >= UntilDate;
    return areDatesInverted && (!isRange || FromTime >= UntilTime) ? "invertedDate" : undefined;
  }
}
