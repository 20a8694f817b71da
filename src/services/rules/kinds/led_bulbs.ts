/*
 * Turns a choice of color, level and optional minutes into commands for a Z-Wave LED bulb, and
 * reads such an action back into a choice. Without minutes the result is a plain action. With
 * minutes it is a timed pair: the chosen light first, then darkness.
 */
import { codes } from "@/codes";
import { type BulbColor, bulbCommands } from "@/services/rules/zwave_texts";
import {
  type ActionKind,
  always,
  commandsTo,
  pair,
  readNumber,
  readParameters,
  zwaveAction,
} from "./kind";

const { ContinuesAction } = codes.actionTypes;

interface BulbChoice {
  color: BulbColor;
  /** 0 to 99. */
  level: number;
  /** After these minutes the bulb goes off again. If left out, it stays on. */
  minutes?: number;
}

/**
 * The position in this list is the component id. `read` also relies on its length and its zeros.
 */
const dark: BulbColor = [0, 0, 0, 0, 0];

export const bulbAction = {
  code: "c15",
  name: "z-LEDBulb",
  icon: "icon-ic_led_bulb",
  follows: always,
  ...commandsTo(codes.subdeviceTypes.ZWaveLEDBulb),
  make: (device, { color, level, minutes }) => {
    const commands = bulbCommands(color, level);
    if (minutes === undefined) return zwaveAction(device, ...commands);
    const halves = pair(device, commands, bulbCommands(dark, 0));
    return halves && { TypeId: ContinuesAction, ...halves, Duration: minutes };
  },
  read: (action) => {
    const components: { colorComponentId: number; value: number }[] =
      readParameters(action).vg1 ?? [];
    // A component that the action doesn't contain falls back to 0, so `color` has five entries
    // whatever was stored.
    return {
      color: dark.map(
        (none, id) => components.find((each) => each.colorComponentId === id)?.value ?? none,
      ) as unknown as BulbColor,
      level: readNumber(action, 0, 1) || 0,
      ...(action.TypeId === ContinuesAction && { minutes: action.Duration }),
    };
  },
} satisfies ActionKind<BulbChoice>;

/** The action that `bulbAction` makes when `minutes` are given. It isn't offered separately. */
export const timedBulbAction = {
  ...bulbAction,
  code: "c16",
  follows: [],
  devices: [],
  // `switchOnAction` makes the same `TypeId`, so the stored commands have to tell the two apart.
  is: (action) =>
    action.TypeId === ContinuesAction &&
    String(action.FirstActionData).includes("SWITCH_COLOR_SET"),
} satisfies ActionKind<BulbChoice>;
