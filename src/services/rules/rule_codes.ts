import type { RuleAction, RuleTrigger } from "@/wire/rules";
import { actions, deviceTriggers } from "./kinds";
import type { AnyAction, AnyTrigger } from "./kinds/kind";
import { armActions, houseTriggers } from "./kinds/without_device";
import type { Rule } from "./rule";
import { getDevice, type RulePart } from "./rule_parts";
import { getScheduleCode } from "./schedules";

const triggerKinds = [...houseTriggers, ...deviceTriggers];
const actionKinds = [...armActions, ...actions];

/** None for schedules, for tamper and for what a newer app has made. */
export function getTriggerKind(trigger: RuleTrigger | undefined) {
  const device = getDevice(trigger);
  return trigger && triggerKinds.findLast(({ is }: Pick<AnyTrigger, "is">) => is(trigger, device));
}

/** None for IP cameras, for devices that are gone and for kinds of device that this app can't set. */
export function getActionKind(action: RuleAction | undefined) {
  const device = getDevice(action);
  return action && actionKinds.findLast(({ is }: Pick<AnyAction, "is">) => is(action, device));
}

export const getTriggerCode = (trigger: RuleTrigger | undefined) => getTriggerKind(trigger)?.code;
export const getActionCode = (action: RuleAction | undefined) => getActionKind(action)?.code;

/** The codes that decide what the rule may do. */
export function getTriggerFamily(rule: Rule) {
  const { schedule, triggerArmMode, triggerDevice } = rule.attributes;
  return {
    schedule: schedule && getScheduleCode(schedule),
    trigger: getTriggerCode(triggerArmMode ?? triggerDevice),
  };
}

export const getActionCodes = (rule: Rule) => rule.getActions().map(getActionCode);

const nameOf = (code: string | undefined) =>
  [...deviceTriggers, ...actions].find((kind) => kind.code === code)?.name;

/** Whether a part is what the screen for this code makes. Kinds of one name share a screen. */
export const isMadeBy = (code: string, part: RulePart): boolean =>
  nameOf(code) ===
  nameOf(
    code.startsWith("b") ? getTriggerCode(part as RuleTrigger) : getActionCode(part as RuleAction),
  );
