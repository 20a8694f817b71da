import { codes } from "@/codes";
import type { Device } from "@/services/devices/device";
import { dimmerCommand } from "@/services/rules/zwave_texts";
import type { TimedAction } from "@/wire/rules";
import {
  type ActionKind,
  always,
  commandsTo,
  type Holder,
  pair,
  readNumber,
  zwaveAction,
} from "./kind";

const usualDimming = "4";

interface DimmerChoice {
  /** 0 to 99. */
  level: number;
  /** How long the change takes, in seconds up to 255. */
  dimming: number;
}

export const dimmerAction = {
  code: "c6",
  name: "z-dimmer",
  icon: "icon-ic_dimmer",
  follows: always,
  ...commandsTo(codes.subdeviceTypes.ZWaveDimmer),
  make: (device, { level, dimming }) => zwaveAction(device, dimmerCommand(level, dimming)),
  read: (action) => ({ level: readNumber(action), dimming: readNumber(action, 1) }),
} satisfies ActionKind<DimmerChoice>;

/** Returns the commands for "on" at a level and then "off". */
export const dimmerOnAndOff = (device: Device, level: number, options?: { hasKey: boolean }) =>
  pair(
    device,
    [dimmerCommand(String(level), usualDimming)],
    [dimmerCommand("0", usualDimming)],
    options,
  );

/** The `switchOnAction` of dimmers: on at a chosen level for some minutes, then off. */
export const dimmerOnAction: Holder<{ level: number; minutes: number }> = {
  make: (device, { level, minutes }) => {
    const halves = dimmerOnAndOff(device, level);
    return halves && { TypeId: codes.actionTypes.ContinuesAction, ...halves, Duration: minutes };
  },
  read: (action) => ({ level: readNumber(action), minutes: (action as TimedAction).Duration }),
};
