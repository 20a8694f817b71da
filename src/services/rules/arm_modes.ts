import { codes } from "@/codes";
import type { RulePart } from "./rule_parts";

const { Alarm, dayMode, fullMode, nightMode, standby } = codes.ruleSystemStates;

/**
 * The modes that can start a rule. A rule can also set them, except for the last. Their names are
 * the texts in `rules.armModes`.
 */
export const armModes = [
  { systemState: "standby", code: standby, icon: "icon-ic_disarm" },
  { systemState: "fullMode", code: fullMode, icon: "icon-ic_armaway" },
  { systemState: "dayMode", code: dayMode, icon: "icon-ic_dayarm" },
  { systemState: "nightMode", code: nightMode, icon: "icon-ic_nightarm" },
  { systemState: "Alarm", code: Alarm, icon: "icon-intrusion_alert" },
] as const;

export type ArmModeRow = (typeof armModes)[number];

/** Returns the arm mode that a trigger waits for or that an action sets. Other parts have none. */
export function getArmMode(part: RulePart | undefined): ArmModeRow | undefined {
  const state = part && "SystemState" in part ? part.SystemState : undefined;
  return armModes.find(({ code }) => code === state);
}
