import { codes } from "@/codes";
import type { RuleAction, RuleTrigger } from "@/wire/rules";
import { getDevice, type RulePart } from "./rule_parts";

/** `a` schedules, `b` triggers, `c` actions. */
export type ScheduleCode = "a1" | "a2" | "a3" | "a4";
export type TriggerCode =
  `b${1 | 2 | 3 | 4 | 5 | 6 | 7 | 8 | 9 | 10 | 11 | 12 | 13 | 14 | 15 | 16 | 17}`;
export type ActionCode =
  `c${1 | 2 | 3 | 4 | 5 | 6 | 8 | 9 | 10 | 11 | 12 | 13 | 14 | 15 | 16 | 17 | 19 | 21}`;

const { subdeviceTypes, ruleSystemStates, SmartHomeTriggerType, triggerEvents } = codes;

const triggersByEvent: Record<number, TriggerCode> = {
  [triggerEvents.Open]: "b6",
  [triggerEvents.Close]: "b6",
  [triggerEvents.Detection]: "b3",
  [triggerEvents.Temperature]: "b7",
  [triggerEvents.Alert]: "b9",
};

const triggersBySubType: Record<number, TriggerCode> = {
  [subdeviceTypes.ZWaveDoorLock]: "b8",
  [subdeviceTypes.ZWaveGlassBreakDetector]: "b15",
  [subdeviceTypes.ZWaveGarageDoorController]: "b16",
  [subdeviceTypes.ZWaveLockSensor]: "b17",
};

const triggersByExtendedType: Record<number, TriggerCode> = {
  [SmartHomeTriggerType.Dimmer]: "b14",
  [SmartHomeTriggerType.MIMO]: "b12",
};

const actionsBySubType: Record<number, ActionCode> = {
  [subdeviceTypes.ZWaveThermostat]: "c3",
  [subdeviceTypes.ZWaveSwitch]: "c4",
  [subdeviceTypes.ZWavePowerStrip]: "c4",
  [subdeviceTypes.ZWaveDoorLock]: "c5",
  [subdeviceTypes.ZWaveDimmer]: "c6",
  [subdeviceTypes.ZWaveLEDBulb]: "c15",
  [subdeviceTypes.ZWaveMIMOOutput]: "c17",
  [subdeviceTypes.ZWaveGarageDoorController]: "c21",
};

/** None for tamper and for what a newer app has made. */
export function getTriggerCode(
  trigger: RuleTrigger | undefined,
): ScheduleCode | TriggerCode | undefined {
  switch (trigger?.TypeId) {
    case 0:
      return triggersByEvent[trigger.Event];
    case 1:
      return triggersBySubType[getDevice(trigger)?.get("subType") ?? -1] ?? "b5";
    case 2:
      return trigger.Duration === 0 ? "a1" : "a2";
    case 3:
      return trigger.Duration === 0 ? "a3" : "a4";
    case 4:
      if (trigger.SystemState === ruleSystemStates.Alarm) return "b13";
      return trigger.SystemState === ruleSystemStates.standby ? "b2" : "b1";
    case 5:
      return "b4";
    case 6:
      return triggersByExtendedType[trigger.SmartHomeTriggerType] ?? "b5";
  }
}

/** None for cameras, for devices that are gone and for kinds of device that this app can't set. */
export function getActionCode(action: RuleAction | undefined): ActionCode | undefined {
  switch (action?.TypeId) {
    case 0:
      return action.SystemState === ruleSystemStates.standby ? "c2" : "c1";
    case 1:
      return ({ 0: "c8", 1: "c9" } as const)[action.Action] ?? "c19";
    case 2:
      return actionsBySubType[getDevice(action)?.get("subType") ?? -1];
    case 3:
      return String(action.FirstActionData).includes("SWITCH_COLOR_SET") ? "c16" : "c11";
    case 4:
      return "c10";
    case 5:
      return action.Operation === 0 ? "c14" : "c12";
  }
}

const lastKnownType = 6;

export const isUnrecognized = ({ TypeId }: RulePart): boolean =>
  !(TypeId >= 0 && TypeId <= lastKnownType);
