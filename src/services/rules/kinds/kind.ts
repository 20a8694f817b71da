import { codes } from "@/codes";
import type { Texts } from "@/i18n/text_types";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { getCommands, type RulePart, readJson } from "@/services/rules/rule_parts";
import type {
  AnyDeviceTrigger,
  ExtendedZwaveTrigger,
  RuleAction,
  RuleDevice,
  RuleTrigger,
  ZwaveRuleAction,
  ZwaveTrigger,
} from "@/wire/rules";
import type { ZwaveAction } from "@/wire/zwave";

const { SmartHomeAction } = codes.actionTypes;
const { SmartHomeExtendedTrigger, SmartHomeTrigger, ZolTrigger } = codes.triggerTypes;

/** Groups of triggers. The `follows` of an action lists the groups that it can be combined with. */
export const everyday = ["time", "tap", "arming", "motion", "door", "garage", "sensor"] as const;
export const always = [...everyday, "alarm", "danger"] as const;
export type Cause = (typeof always)[number] | "range" | "input";

/** Converts what the user chooses on a detail screen into an action or a trigger, and back. */
export interface Holder<Choice, Part = RuleAction> {
  /** Returns `undefined` for an endpoint whose root device was removed, since a rule names both. */
  make(device: Device, choice: Choice): Part | undefined;
  read(part: Part, device: Device): Choice;
}

/** A kind of device: its `Type` or, for Z-Wave devices, its `subType`. */
export interface DeviceKind {
  type?: number;
  subType?: number;
}

export const isOf = ({ type, subType }: DeviceKind, device: Device): boolean =>
  type === undefined ? device.get("subType") === subType : device.get("Type") === type;

interface Kind<Part> {
  /** Text key in `rules.newEventTypes`. */
  name: keyof Texts["rules"]["newEventTypes"];
  icon: `icon-${string}` | undefined;
  /** The kinds of device that can be used. Empty if no device is needed. */
  devices: readonly DeviceKind[];
  /** Whether a trigger or an action of an existing rule is of this kind. */
  is(part: Part, device: Device | undefined): boolean;
}

export interface AnyTrigger extends Kind<RuleTrigger> {
  /** Names the kind in addresses. */
  code: `b${number}`;
  cause: Cause;
  /** Whether this device can be the trigger. Left out where all devices of these kinds can. */
  isToldBy?(device: Device): boolean;
}

export interface AnyAction extends Kind<RuleAction> {
  /** Names the kind in addresses, and its description in `rules.newTypeNameDescription`. */
  code: `c${number}`;
  /** The kind has no description. */
  isSelfEvident?: true;
  follows: readonly Cause[];
  /** A rule can have only one action of this kind. */
  isOnce?: true;
  /** Whether the hub and the plan support the kind. Left out where all do. */
  isAvailable?(): boolean;
}

/**
 * A trigger or an action for which the user chooses more than the device, such as "on" or "off".
 */
export type TriggerKind<Choice> = AnyTrigger & Holder<Choice, AnyDeviceTrigger>;
export type ActionKind<Choice> = AnyAction & Holder<Choice>;

/** A trigger or an action with nothing to choose but its device. */
export type PlainTrigger = AnyTrigger & Pick<TriggerKind<void>, "make">;
export type PlainAction = AnyAction & Pick<ActionKind<void>, "make">;

/**
 * Makes `devices` and `is` for a trigger that waits for one of these events of security devices.
 */
export const eventsOf = (types: readonly number[], ...events: number[]) => ({
  devices: types.map((type) => ({ type })),
  is: (trigger: RuleTrigger) => trigger.TypeId === ZolTrigger && events.includes(trigger.Event),
});

const ofZwave = (TypeId: number, subTypes: readonly number[]) => ({
  devices: subTypes.map((subType) => ({ subType })),
  is: (part: RulePart, device?: Device) =>
    part.TypeId === TypeId && subTypes.includes(device?.get("subType") ?? -1),
});

/** Makes `devices` and `is` for a trigger that waits for a report of Z-Wave devices. */
export const reportsOf = (...subTypes: number[]) => ofZwave(SmartHomeTrigger, subTypes);
/** Makes `devices` and `is` for an action that sends commands to Z-Wave devices. */
export const commandsTo = (...subTypes: number[]) => ofZwave(SmartHomeAction, subTypes);

/**
 * Returns the fields by which a rule names a device. For an endpoint, these are the `Id` and the
 * `Type` of its root device, and its own `PkId`.
 */
export function refer(device: Device): RuleDevice | undefined {
  const root = device.isMultiChannelEndpoint()
    ? devicesManager.getDeviceByPkId(device.get("ParentDeviceId"))
    : device;
  const { Id, Type } = root?.attributes ?? {};
  const DevicePkId = device.get("PkId");
  if (Id === undefined || Type === undefined || DevicePkId === undefined) return undefined;
  return { DeviceId: Id, DeviceType: Type, DevicePkId };
}

const write = (...ZwaveActions: ZwaveAction[]) => JSON.stringify({ ZwaveActions });

export function zwaveTrigger(device: Device, report: ZwaveAction): ZwaveTrigger | undefined {
  const reference = refer(device);
  return reference && { TypeId: SmartHomeTrigger, ...reference, Actions: write(report) };
}

type Condition = Pick<
  ExtendedZwaveTrigger,
  "SmartHomeTriggerType" | "ParamEquation" | "EndPoint" | "FirstParamValue"
>;

export function extendedTrigger(
  device: Device,
  condition: Condition,
): ExtendedZwaveTrigger | undefined {
  const reference = refer(device);
  if (!reference) return undefined;
  const { DeviceId, DevicePkId } = reference;
  return {
    TypeId: SmartHomeExtendedTrigger,
    DeviceId,
    DevicePkId,
    ...condition,
    SecondParamValue: 0,
  };
}

export function zwaveAction(
  device: Device,
  ...commands: ZwaveAction[]
): ZwaveRuleAction | undefined {
  const reference = refer(device);
  return reference && { TypeId: SmartHomeAction, ...reference, Actions: write(...commands) };
}

/**
 * Returns the two halves of an action, each as a JSON text: what the hub does first and what it
 * does later.
 */
export function pair(
  device: Device,
  first: ZwaveAction[],
  second: ZwaveAction[],
  { hasKey = true } = {},
) {
  const reference = refer(device);
  if (!reference) return undefined;
  const { DeviceId, DevicePkId } = reference;
  const half = (commands: ZwaveAction[]) =>
    JSON.stringify({
      Actions: write(...commands),
      DeviceId,
      Id: 0,
      TypeId: SmartHomeAction,
      ...(hasKey && { DevicePkId }),
    });
  return { FirstActionData: half(first), SecondActionData: half(second) };
}

const readValue = (part: RulePart | undefined, place: number, command: number) =>
  getCommands(part)[command]?.ActionValues?.[place]?.ActionValue;

/** Returns one value from the commands of a trigger or an action, as a whole number. */
export function readNumber(part: RulePart | undefined, place = 0, command = 0): number {
  return Number.parseInt(String(readValue(part, place, command)), 10);
}

/** Returns the parameters of a command that holds them all in one JSON text. */
export const readParameters = (part: RulePart | undefined, command = 0) =>
  readJson(readValue(part, 0, command));
