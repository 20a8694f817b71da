import { codes } from "@/codes";
import { endpointCommand } from "@/services/rules/zwave_texts";
import {
  type ActionKind,
  commandsTo,
  extendedTrigger,
  type PlainTrigger,
  readParameters,
  zwaveAction,
} from "./kind";

const { ruleParameterEquationEnum, SmartHomeTriggerType, subdeviceTypes } = codes;
const { SmartHomeExtendedTrigger } = codes.triggerTypes;

/** Waits until an input leaves its range, which is a setting of the module. */
export const inputTrigger = {
  code: "b12",
  name: "z-wave_mimo",
  icon: "icon-ic_dry_contact",
  cause: "input",
  devices: [{ subType: subdeviceTypes.ZWaveMIMOInput }],
  is: (trigger) =>
    trigger.TypeId === SmartHomeExtendedTrigger &&
    trigger.SmartHomeTriggerType === SmartHomeTriggerType.MIMO,
  make: (device) =>
    extendedTrigger(device, {
      SmartHomeTriggerType: SmartHomeTriggerType.MIMO,
      ParamEquation: ruleParameterEquationEnum.Irelevant,
      EndPoint: 1,
      FirstParamValue: 0,
    }),
} satisfies PlainTrigger;

/** The choice is true for a closed contact and false for an open one. */
export const outputAction = {
  code: "c17",
  isSelfEvident: true,
  name: "z-MIMO",
  icon: "icon-ic_dry_contact",
  follows: ["arming"],
  ...commandsTo(subdeviceTypes.ZWaveMIMOOutput),
  make: (device, isClosed) => zwaveAction(device, endpointCommand(device.get("Id"), isClosed)),
  read: (action) => (readParameters(action).parameter?.[0] ?? 255) !== 0,
} satisfies ActionKind<boolean>;
