import { getActionCode } from "@/services/rules/rule_codes";
import { dimmerCommand } from "@/services/rules/zwave_texts";
import type { TimedAction } from "@/wire/rules";
import { type ActionKind, pair, readNumber, zwaveAction } from "./kind";

const usualDimming = "4";

export interface DimmerChoice {
  /** 0 to 99. */
  level: number;
  /** How long the change takes, up to 255. */
  dimming: number;
}

export const dimmerAction: ActionKind<DimmerChoice> = {
  make: (device, { level, dimming }) => zwaveAction(device, dimmerCommand(level, dimming)),
  read: (part) =>
    getActionCode(part) === "c6"
      ? { level: readNumber(part), dimming: readNumber(part, 1) }
      : undefined,
};

/** At this level for so many minutes, then off. */
export const dimmerOnAction: ActionKind<{ level: number; minutes: number }> = {
  make: (device, { level, minutes }) => {
    const on = [dimmerCommand(String(level), usualDimming)];
    const halves = pair(device, on, [dimmerCommand("0", usualDimming)]);
    return halves && { TypeId: 3, ...halves, Duration: minutes };
  },
  read: (part) =>
    getActionCode(part) === "c11"
      ? { level: readNumber(part), minutes: (part as TimedAction).Duration }
      : undefined,
};
