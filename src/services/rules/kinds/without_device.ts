import { codes } from "@/codes";
import type { Rule } from "@/services/rules/rule";
import { getActionCode } from "@/services/rules/rule_codes";
import type { HouseTrigger, HubAction, MessageAction, RuleAction } from "@/wire/rules";

const { deviceTypes, ruleSystemStates } = codes;
type ArmMode = keyof typeof ruleSystemStates;

export const tapTrigger: HouseTrigger = { TypeId: 5 };

export const armModeTrigger = (mode: ArmMode): HouseTrigger => ({
  TypeId: 4,
  PartitionId: 0,
  SystemState: ruleSystemStates[mode],
});

export const armModeAction = (mode: Exclude<ArmMode, "Alarm">): HubAction => ({
  TypeId: 0,
  PartitionId: 0,
  SystemState: ruleSystemStates[mode],
});

/** In one line, as the hub wants it. */
export const messageAction = (text: string): MessageAction => ({
  TypeId: 5,
  Operation: 1,
  CaptionMessage: text.replace(/\r\n|\n|\r/g, " "),
});

export const phoneAlarmAction: MessageAction = { TypeId: 5, Operation: 0, CaptionMessage: "" };

export const allSirensAction: RuleAction = {
  TypeId: 1,
  DeviceId: ruleSystemStates.Alarm,
  DeviceType: deviceTypes.Siren,
  Action: 2,
  ActionParameters: 0,
};

/** Adds an action of which a rule holds one at most. To arm and to disarm count as one. */
export function addOnlyAction(rule: Rule, action: RuleAction): void {
  const kindOf = (each: RuleAction) => (each.TypeId === 0 ? "arm mode" : getActionCode(each));
  const others = rule.getActions().filter((each) => kindOf(each) !== kindOf(action));
  rule.setActions([...others, action]);
}
