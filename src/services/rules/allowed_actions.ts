import type { Rule } from "./rule";
import type { ActionCode, ScheduleCode, TriggerCode } from "./rule_codes";

const list = (text: string) => text.split(" ") as ActionCode[];

const always = list("c1 c2 c3 c4 c5 c6 c8 c9 c11 c12 c14 c15 c21");
const armModes = list("c3 c4 c5 c6 c8 c9 c11 c12 c15 c17 c21");
const sensors = list("c3 c4 c5 c6 c8 c9 c11 c12 c15 c21");
const doors = list("c4 c5 c6 c8 c9 c11 c12 c15 c19 c21");
const dangers = list("c4 c5 c6 c8 c15 c21");

/** What a rule may do, by what starts it. */
const byTrigger: Partial<Record<TriggerCode, ActionCode[]>> = {
  b1: armModes,
  b2: armModes,
  b3: list("c3 c4 c5 c6 c8 c9 c11 c12 c15 c19 c21"),
  b4: list("c1 c2 c3 c4 c5 c6 c8 c9 c11 c12 c15 c21"),
  b5: sensors,
  b6: doors,
  b7: sensors,
  b8: doors,
  b9: dangers,
  b10: dangers,
  b11: dangers,
  b12: ["c12"],
  b13: list("c4 c5 c6 c8 c11 c15 c21"),
  b14: sensors,
  b15: dangers,
  b16: list("c1 c2 c3 c4 c5 c6 c8 c9 c11 c12 c15"),
  b17: doors,
};

const bySchedule: Partial<Record<ScheduleCode, ActionCode[]>> = {
  a1: always,
  a2: ["c10"],
  a3: always,
  a4: ["c10"],
};

/** Besides those of the trigger, while the rule holds within a range only. */
const inRange: Partial<Record<TriggerCode, ActionCode[]>> = { b3: ["c13"], b6: ["c13"] };

/** The kinds of action that the rule's triggers allow. A trigger unknown here allows none. */
export function availableActions(rule: Rule): ActionCode[] {
  const { schedule, trigger } = rule.getTriggerFamily();
  if (!rule.get("triggerArmMode") && !rule.get("triggerDevice")) {
    return bySchedule[schedule as ScheduleCode] ?? always;
  }
  const own = byTrigger[trigger as TriggerCode] ?? [];
  const isRange = schedule === "a2" || schedule === "a4";
  return isRange ? [...own, ...(inRange[trigger as TriggerCode] ?? [])] : own;
}
