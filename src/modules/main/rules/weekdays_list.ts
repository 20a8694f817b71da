/*
 * Edits the weekdays apart from the rest of the schedule. The ticks live in a set of this screen
 * until the user accepts. Then the days are written to the rule's step note, not to the rule, and
 * the address changes back to the schedule's editor. Cancelling goes back without writing.
 */
import { html } from "lit-html";
import type { Markup } from "@/base/view";
import { acceptButtons, controlRow, list } from "@/common/templates";
import { findText, getText } from "@/i18n/manager";
import { readSchedule, type Weekday, weekdays } from "@/services/rules/schedules";
import { RuleStep, type StepOptions } from "./rule_step";
import { notedStay, stepNotes } from "./step_notes";

interface Options extends StepOptions {
  /** The last part of the address of the editor that this screen returns to. */
  section: string;
}

/** Lets the user choose the days of a weekly schedule. */
export default class WeekdaysList extends RuleStep<Options> {
  readonly #section: string;
  readonly #chosen: Set<string>;

  constructor(options: Options) {
    super(options);
    this.#section = options.section;
    this.#chosen = new Set(this.#getSchedule()?.weekdays);
  }

  /**
   * A noted schedule wins over the rule's own, since it may hold changes that aren't in the rule
   * yet. If there is neither, no day is ticked at first and accepting just goes back.
   */
  #getSchedule() {
    const trigger = this.rule.get("schedule");
    return stepNotes.get(this.rule)?.schedule ?? (trigger && readSchedule(trigger));
  }

  override onShow(): void {
    super.onShow();
    notedStay.heldBy(this);
  }

  override template(): Markup {
    return html`<div class="stack">
      ${list(
        weekdays.map((day) =>
          controlRow({
            title: findText(day.toLowerCase()),
            control: "checkbox",
            checked: this.#chosen.has(day),
            onChange: (isOn) => {
              if (isOn) this.#chosen.add(day);
              else this.#chosen.delete(day);
            },
          }),
        ),
      )}
      ${acceptButtons(getText("globalBtnAccept"), {
        cancel: () => this.#goBack(),
        accept: () => {
          const schedule = this.#getSchedule();
          if (schedule) {
            stepNotes.set(this.rule, {
              ...stepNotes.get(this.rule),
              schedule: { ...schedule, weekdays: this.pending() },
            });
          }
          this.#goBack();
        },
      })}
    </div>`;
  }

  /**
   * Filters the fixed list instead of spreading the set, so the days keep the list's order however
   * they were ticked.
   */
  protected override pending(): Weekday[] {
    return weekdays.filter((day) => this.#chosen.has(day));
  }

  #goBack(): void {
    location.hash = this.at(`triggers/schedule/${this.#section}`);
  }
}
