import { codes } from "@/codes";
import { isReversedSwitch } from "@/lib/zwave_util";
import type { Device } from "@/services/devices/device";
import { getActionCode, getTriggerCode } from "@/services/rules/rule_codes";
import {
  getFullValue,
  switchCommand,
  switchReport,
  timedSwitchCommand,
} from "@/services/rules/zwave_texts";
import type { ExtendedZwaveTrigger, RuleAction, TimedAction } from "@/wire/rules";
import {
  type ActionKind,
  extendedTrigger,
  pair,
  readNumber,
  readParameters,
  type TriggerKind,
  zwaveAction,
  zwaveTrigger,
} from "./kind";

const { ruleParameterEquationEnum, SmartHomeTriggerType, subdeviceTypes } = codes;

/** Whether a switch, dimmer, bulb or outlet is switched on, not off. */
export const switchTrigger: TriggerKind<boolean> = {
  make: (device, isOn) => {
    if (device.isMultiChannelEndpoint()) {
      return extendedTrigger(device, {
        SmartHomeTriggerType: SmartHomeTriggerType.PowerStrip,
        ParamEquation: ruleParameterEquationEnum.Equal,
        EndPoint: 1,
        FirstParamValue: isOn ? 255 : 0,
      });
    }
    // A dimmer may be switched on at any level.
    if (isOn && device.get("subType") === subdeviceTypes.ZWaveDimmer) {
      return extendedTrigger(device, {
        SmartHomeTriggerType: SmartHomeTriggerType.Dimmer,
        ParamEquation: ruleParameterEquationEnum.NotEqual,
        EndPoint: 0,
        FirstParamValue: 0,
      });
    }
    return zwaveTrigger(device, switchReport(device, isOn));
  },
  read: (part, device) => {
    const code = getTriggerCode(part);
    if (code === "b14") return true;
    if (code !== "b5") return undefined;
    return device.isMultiChannelEndpoint()
      ? (part as ExtendedZwaveTrigger).FirstParamValue === 255
      : readNumber(part) === getFullValue(device);
  },
};

/** Whether it is switched on, not off. */
export const switchAction: ActionKind<boolean> = {
  make: (device, isOn) => zwaveAction(device, switchCommand(device, isOn)),
  read: (part, device) => {
    if (getActionCode(part) !== "c4") return undefined;
    return device.isMultiChannelEndpoint()
      ? readParameters(part).parameter?.[0] === 255
      : readNumber(part) === getFullValue(device);
  },
};

/** On first, then off, as people see it. */
const onAndOff = (device: Device, options?: { hasKey: boolean }) => {
  const isReversed = isReversedSwitch(device);
  const command = (isOn: boolean) => [timedSwitchCommand(device, isOn !== isReversed)];
  return pair(device, command(true), command(false), options);
};

/** On and off at random for as long as the rule's schedule lasts. */
export function randomAction(device: Device): RuleAction | undefined {
  const halves = onAndOff(device, { hasKey: device.isMultiChannelEndpoint() });
  return halves && { TypeId: 4, ...halves };
}

/** For how many minutes it is switched on. */
export const switchOnAction: ActionKind<number> = {
  make: (device, Duration) => {
    const halves = onAndOff(device);
    return halves && { TypeId: 3, ...halves, Duration };
  },
  read: (part) => (getActionCode(part) === "c11" ? (part as TimedAction).Duration : undefined),
};
