import { getActionCode } from "@/services/rules/rule_codes";
import { getCommands } from "@/services/rules/rule_parts";
import type { ZwaveAction } from "@/wire/zwave";
import { type ActionKind, zwaveAction } from "./kind";

/** The commands that the thermostat's own screen would send. */
export const thermostatAction: ActionKind<ZwaveAction[]> = {
  make: (device, commands) => zwaveAction(device, ...commands),
  read: (part) => (getActionCode(part) === "c3" ? getCommands(part) : undefined),
};
