import { getActionCode } from "@/services/rules/rule_codes";
import { type BulbColor, bulbCommands } from "@/services/rules/zwave_texts";
import type { TimedAction } from "@/wire/rules";
import { type ActionKind, pair, readNumber, readParameters, zwaveAction } from "./kind";

export interface BulbChoice {
  color: BulbColor;
  /** 0 to 99. */
  level: number;
  /** Then it goes off again; without them it stays. */
  minutes?: number;
}

const dark: BulbColor = [0, 0, 0, 0, 0];

export const bulbAction: ActionKind<BulbChoice> = {
  make: (device, { color, level, minutes }) => {
    const commands = bulbCommands(color, level);
    if (minutes === undefined) return zwaveAction(device, ...commands);
    const halves = pair(device, commands, bulbCommands(dark, 0));
    return halves && { TypeId: 3, ...halves, Duration: minutes };
  },
  read: (part) => {
    const code = getActionCode(part);
    if (code !== "c15" && code !== "c16") return undefined;
    const components: { colorComponentId: number; value: number }[] =
      readParameters(part).vg1 ?? [];
    return {
      color: dark.map(
        (none, id) => components.find((each) => each.colorComponentId === id)?.value ?? none,
      ) as unknown as BulbColor,
      level: readNumber(part, 0, 1) || 0,
      ...(code === "c16" && { minutes: (part as TimedAction).Duration }),
    };
  },
};
