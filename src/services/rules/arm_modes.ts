import { codes } from "@/codes";
import type { RulePart } from "./rule_parts";

const { Alarm, dayMode, fullMode, nightMode, standby } = codes.ruleSystemStates;

/** The modes that a rule can wait for; all but the last it can also switch on. Named in `rules.armModes`. */
export const armModes = [
  { systemState: "standby", code: standby, icon: "icon-ic_disarm" },
  { systemState: "fullMode", code: fullMode, icon: "icon-ic_armaway" },
  { systemState: "dayMode", code: dayMode, icon: "icon-ic_dayarm" },
  { systemState: "nightMode", code: nightMode, icon: "icon-ic_nightarm" },
  { systemState: "Alarm", code: Alarm, icon: "icon-intrusion_alert" },
] as const;

export type ArmModeRow = (typeof armModes)[number];

/** What a trigger waits for or an action switches on; nothing for other parts. */
export function getArmMode(part: RulePart | undefined): ArmModeRow | undefined {
  const state = part && "SystemState" in part ? part.SystemState : undefined;
  return armModes.find(({ code }) => code === state);
}
