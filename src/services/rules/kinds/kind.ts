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

/** What starts a rule, as far as it decides what may follow: most things, or few after a danger. */
export const everyday = ["time", "tap", "arming", "motion", "door", "garage", "sensor"] as const;
export const always = [...everyday, "alarm", "danger"] as const;
export type Cause = (typeof always)[number] | "range" | "input";

/** What a detail screen lets the user choose, and the action or trigger that holds it. */
export interface Holder<Choice, Part = RuleAction> {
  /** Nothing for an endpoint whose root device has gone: the hub wouldn't know it. */
  make(device: Device, choice: Choice): Part | undefined;
  read(part: Part, device: Device): Choice;
}

/** By `Type` or, where it speaks Z-Wave, by `subType`. */
export interface DeviceKind {
  type?: number;
  subType?: number;
}

export const isOf = ({ type, subType }: DeviceKind, device: Device): boolean =>
  type === undefined ? device.get("subType") === subType : device.get("Type") === type;

interface Kind<Part> {
  /** In `rules.newEventTypes`. */
  name: keyof Texts["rules"]["newEventTypes"];
  icon: `icon-${string}` | undefined;
  /** What it is for; nothing where it needs no device. */
  devices: readonly DeviceKind[];
  /** Whether a part that the hub has is of this kind. */
  is(part: Part, device: Device | undefined): boolean;
}

export interface AnyTrigger extends Kind<RuleTrigger> {
  /** In addresses. */
  code: `b${number}`;
  cause: Cause;
  /** For what not every device of its kinds tells. */
  isToldBy?(device: Device): boolean;
}

export interface AnyAction extends Kind<RuleAction> {
  /** In addresses and, for what it says below its name, in `rules.newTypeNameDescription`. */
  code: `c${number}`;
  /** It says nothing there. */
  isSelfEvident?: true;
  follows: readonly Cause[];
  /** A rule holds one at most. */
  isOnce?: true;
  /** For what not every hub or plan has. */
  isAvailable?(): boolean;
}

/** All about a trigger or an action that a screen asks more about. */
export type TriggerKind<Choice> = AnyTrigger & Holder<Choice, AnyDeviceTrigger>;
export type ActionKind<Choice> = AnyAction & Holder<Choice>;

/** All about one that leaves nothing to choose but its device. */
export type PlainTrigger = AnyTrigger & Pick<TriggerKind<void>, "make">;
export type PlainAction = AnyAction & Pick<ActionKind<void>, "make">;

/** For a trigger: security devices tell one of these events. */
export const eventsOf = (types: readonly number[], ...events: number[]) => ({
  devices: types.map((type) => ({ type })),
  is: (trigger: RuleTrigger) => trigger.TypeId === 0 && events.includes(trigger.Event),
});

const ofZwave = (TypeId: number, subTypes: readonly number[]) => ({
  devices: subTypes.map((subType) => ({ subType })),
  is: (part: RulePart, device?: Device) =>
    part.TypeId === TypeId && subTypes.includes(device?.get("subType") ?? -1),
});

/** For a trigger: Z-Wave devices report something. */
export const reportsOf = (...subTypes: number[]) => ofZwave(1, subTypes);
/** For an action: Z-Wave devices get commands. */
export const commandsTo = (...subTypes: number[]) => ofZwave(2, subTypes);

/** An endpoint is named by its root device's number and its own key. */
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
  return reference && { TypeId: 1, ...reference, Actions: write(report) };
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
  return { TypeId: 6, DeviceId, DevicePkId, ...condition, SecondParamValue: 0 };
}

export function zwaveAction(
  device: Device,
  ...commands: ZwaveAction[]
): ZwaveRuleAction | undefined {
  const reference = refer(device);
  return reference && { TypeId: 2, ...reference, Actions: write(...commands) };
}

/** What the hub does first and what it does later, each as a text. */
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
      TypeId: 2,
      ...(hasKey && { DevicePkId }),
    });
  return { FirstActionData: half(first), SecondActionData: half(second) };
}

const readValue = (part: RulePart | undefined, place: number, command: number) =>
  getCommands(part)[command]?.ActionValues?.[place]?.ActionValue;

/** One value of a part's commands, as a whole number. */
export function readNumber(part: RulePart | undefined, place = 0, command = 0): number {
  return Number.parseInt(String(readValue(part, place, command)), 10);
}

/** The parameters that a command holds as one text. */
export const readParameters = (part: RulePart | undefined, command = 0) =>
  readJson(readValue(part, 0, command));
