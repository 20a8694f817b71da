import type { RuleAction, RuleTrigger } from "@/wire/rules";
import { actions, deviceTriggers } from "./kinds";
import type { AnyAction, AnyTrigger } from "./kinds/kind";
import { armActions, houseTriggers } from "./kinds/without_device";
import type { Rule } from "./rule";
import { getDevice, type RulePart } from "./rule_parts";
import { getScheduleCode } from "./schedules";

const triggerKinds = [...houseTriggers, ...deviceTriggers];
const actionKinds = [...armActions, ...actions];

/** Returns `undefined` for schedules, for tamper, and for kinds that only a newer app knows. */
export function getTriggerKind(trigger: RuleTrigger | undefined) {
  const device = getDevice(trigger);
  return trigger && triggerKinds.findLast(({ is }: Pick<AnyTrigger, "is">) => is(trigger, device));
}

/**
 * Returns `undefined` for IP cameras, and for Z-Wave commands to a device that was removed or that
 * this app can't set in rules.
 */
export function getActionKind(action: RuleAction | undefined) {
  const device = getDevice(action);
  return action && actionKinds.findLast(({ is }: Pick<AnyAction, "is">) => is(action, device));
}

export const getTriggerCode = (trigger: RuleTrigger | undefined) => getTriggerKind(trigger)?.code;
export const getActionCode = (action: RuleAction | undefined) => getActionKind(action)?.code;

/** Returns the codes of the rule's schedule and of its other trigger. */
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

/**
 * Whether the screen for this code makes this kind of part. Kinds with the same name share a
 * screen.
 */
export const isMadeBy = (code: string, part: RulePart): boolean =>
  nameOf(code) ===
  nameOf(
    code.startsWith("b") ? getTriggerCode(part as RuleTrigger) : getActionCode(part as RuleAction),
  );
