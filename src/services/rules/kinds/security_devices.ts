import { codes } from "@/codes";
import type { Device } from "@/services/devices/device";
import { getActionCode, getTriggerCode } from "@/services/rules/rule_codes";
import type { DeviceAction, DeviceTrigger } from "@/wire/rules";
import { type ActionKind, refer, type TriggerKind } from "./kind";

const { triggerEvents, ruleParameterEquationEnum } = codes;
const { Higher, Irelevant, Lower } = ruleParameterEquationEnum;

const temperatureHysteresis = 2;
const clipSeconds = 15;

const noCondition = { ParamEquation: Irelevant as number, ParamValue: 0, DataHysteresis: 0 };

function trigger(
  device: Device,
  event: keyof typeof triggerEvents,
  condition = noCondition,
): DeviceTrigger | undefined {
  const reference = refer(device);
  return reference && { TypeId: 0, ...reference, Event: triggerEvents[event], ...condition };
}

export const motionTrigger = (device: Device) => trigger(device, "Detection");
/** Smoke, a flood or whatever a transmitter stands for. */
export const alertTrigger = (device: Device) => trigger(device, "Alert");

/** Whether a door or window is closed, not opened. */
export const contactTrigger: TriggerKind<boolean> = {
  make: (device, isClosed) => trigger(device, isClosed ? "Close" : "Open"),
  read: (part) =>
    getTriggerCode(part) === "b6"
      ? (part as DeviceTrigger).Event === triggerEvents.Close
      : undefined,
};

export interface TemperatureLimit {
  isLower: boolean;
  value: number;
}

export const temperatureTrigger: TriggerKind<TemperatureLimit> = {
  make: (device, { isLower, value }) =>
    trigger(device, "Temperature", {
      ParamEquation: isLower ? Lower : Higher,
      ParamValue: value,
      DataHysteresis: temperatureHysteresis,
    }),
  read: (part) => {
    if (getTriggerCode(part) !== "b7") return undefined;
    const { ParamEquation, ParamValue } = part as DeviceTrigger;
    return { isLower: ParamEquation === Lower, value: ParamValue };
  },
};

function action(device: Device, Action: number, ActionParameters: number) {
  const reference = refer(device);
  return reference && ({ TypeId: 1, ...reference, Action, ActionParameters } as const);
}

export const cameraAction = (device: Device) => action(device, 0, clipSeconds);

/** Whether the siren chimes twice, not once. */
export const sirenAction: ActionKind<boolean> = {
  make: (device, isTwice) => action(device, 1, isTwice ? 1 : 0),
  read: (part) =>
    getActionCode(part) === "c9" ? (part as DeviceAction).ActionParameters === 1 : undefined,
};
