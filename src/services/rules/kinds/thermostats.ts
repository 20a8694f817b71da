/*
 * Wraps the chosen thermostat commands unchanged in a Z-Wave action and gets them back with
 * `getCommands`, so the choice is the command list itself; "door" is excluded from its causes.
 */
import { codes } from "@/codes";
import { getCommands } from "@/services/rules/rule_parts";
import type { ZwaveAction } from "@/wire/zwave";
import { type ActionKind, commandsTo, everyday, zwaveAction } from "./kind";

/** Sends the same commands as the thermostat's own screen. */
export const thermostatAction = {
  code: "c3",
  name: "z-thermostat",
  icon: "icon-ic_thermostat",
  follows: everyday.filter((cause) => cause !== "door"),
  ...commandsTo(codes.subdeviceTypes.ZWaveThermostat),
  make: (device, commands) => zwaveAction(device, ...commands),
  read: getCommands,
} satisfies ActionKind<ZwaveAction[]>;
