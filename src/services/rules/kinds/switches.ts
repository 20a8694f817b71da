import { codes } from "@/codes";
import { isReversedSwitch } from "@/lib/zwave_util";
import type { Device } from "@/services/devices/device";
import * as zwave from "@/services/rules/zwave_texts";
import type { RuleTrigger, TimedAction } from "@/wire/rules";
import { dimmerOnAndOff } from "./dimmers";
import {
  type ActionKind,
  always,
  commandsTo,
  everyday,
  extendedTrigger,
  pair,
  readNumber,
  readParameters,
  reportsOf,
  type TriggerKind,
  zwaveAction,
  zwaveTrigger,
} from "./kind";

const { ruleParameterEquationEnum, SmartHomeTriggerType, subdeviceTypes } = codes;
const { ContinuesAction, RepetitiveAction } = codes.actionTypes;
const { SmartHomeExtendedTrigger, SmartHomeTrigger } = codes.triggerTypes;
const { ZWaveDimmer, ZWaveLEDBulb, ZWavePowerStrip, ZWaveSwitch } = subdeviceTypes;

const switches = [ZWaveSwitch, ZWaveDimmer, ZWavePowerStrip].map((subType) => ({ subType }));

const isDimmerOn = (trigger: RuleTrigger) =>
  trigger.TypeId === SmartHomeExtendedTrigger &&
  trigger.SmartHomeTriggerType === SmartHomeTriggerType.Dimmer;

/** The choice is true for "on" and false for "off". */
export const switchTrigger = {
  code: "b5",
  name: "z-wave",
  icon: "icon-ic_switch",
  cause: "sensor",
  ...reportsOf(ZWaveSwitch, ZWaveDimmer, ZWaveLEDBulb, ZWavePowerStrip),
  // Fits every trigger of a Z-Wave device. More specific kinds come later in `deviceTriggers`, and
  // the last one that fits is used.
  is: ({ TypeId }) => TypeId === SmartHomeTrigger || TypeId === SmartHomeExtendedTrigger,
  make: (device, isOn) => {
    if (device.isMultiChannelEndpoint()) {
      return extendedTrigger(device, {
        SmartHomeTriggerType: SmartHomeTriggerType.PowerStrip,
        ParamEquation: ruleParameterEquationEnum.Equal,
        EndPoint: 1,
        FirstParamValue: isOn ? 255 : 0,
      });
    }
    // A dimmer can be switched on at any level, so the condition is "not 0".
    if (isOn && device.get("subType") === ZWaveDimmer) {
      return extendedTrigger(device, {
        SmartHomeTriggerType: SmartHomeTriggerType.Dimmer,
        ParamEquation: ruleParameterEquationEnum.NotEqual,
        EndPoint: 0,
        FirstParamValue: 0,
      });
    }
    return zwaveTrigger(device, zwave.switchReport(device, isOn));
  },
  read: (trigger, device) => {
    if (isDimmerOn(trigger)) return true;
    return device.isMultiChannelEndpoint()
      ? trigger.TypeId === SmartHomeExtendedTrigger && trigger.FirstParamValue === 255
      : readNumber(trigger) === zwave.getFullValue(device);
  },
} satisfies TriggerKind<boolean>;

/** The trigger that `switchTrigger` makes for "on" of a dimmer. It isn't offered separately. */
export const dimmerOnTrigger = {
  ...switchTrigger,
  code: "b14",
  devices: [],
  is: isDimmerOn,
} satisfies TriggerKind<boolean>;

/** The choice is true for "on" and false for "off". */
export const switchAction = {
  code: "c4",
  name: "z-switch",
  icon: "icon-ic_switch",
  follows: always,
  ...commandsTo(ZWaveSwitch, ZWavePowerStrip),
  make: (device, isOn) => zwaveAction(device, zwave.switchCommand(device, isOn)),
  read: (action, device) =>
    device.isMultiChannelEndpoint()
      ? readParameters(action).parameter?.[0] === 255
      : readNumber(action) === zwave.getFullValue(device),
} satisfies ActionKind<boolean>;

/**
 * Returns the commands for "on" and then "off" as the user sees them: a reversed switch gets the
 * opposite ones.
 */
const onAndOff = (device: Device, options?: { hasKey: boolean }) => {
  const isReversed = isReversedSwitch(device);
  const command = (isOn: boolean) => [zwave.timedSwitchCommand(device, isOn !== isReversed)];
  return pair(device, command(true), command(false), options);
};

/** Switches on and off at random during the time range of the rule's schedule. */
export const randomAction = {
  code: "c10",
  name: "z-switch-random-minutes",
  icon: "icon-ic_switch",
  follows: ["range"],
  devices: switches,
  is: ({ TypeId }) => TypeId === RepetitiveAction,
  make: (device) => {
    const options = { hasKey: device.isMultiChannelEndpoint() };
    const isDimmer = device.get("subType") === ZWaveDimmer;
    const halves = isDimmer ? dimmerOnAndOff(device, 99, options) : onAndOff(device, options);
    return halves && { TypeId: RepetitiveAction, ...halves };
  },
  read: () => undefined,
} satisfies ActionKind<undefined>;

/** Switches on for some minutes, then off. The choice is the number of minutes. */
export const switchOnAction = {
  code: "c11",
  isSelfEvident: true,
  name: "z-switch-on-minutes",
  icon: "icon-ic_switch",
  follows: [...everyday, "alarm"],
  devices: switches,
  is: ({ TypeId }) => TypeId === ContinuesAction,
  make: (device, Duration) => {
    const halves = onAndOff(device);
    return halves && { TypeId: ContinuesAction, ...halves, Duration };
  },
  read: (action) => (action as TimedAction).Duration,
} satisfies ActionKind<number>;
