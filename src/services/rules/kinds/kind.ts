import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { getCommands, type RulePart, readJson } from "@/services/rules/rule_parts";
import type {
  AnyDeviceTrigger,
  ExtendedZwaveTrigger,
  RuleAction,
  RuleDevice,
  ZwaveRuleAction,
  ZwaveTrigger,
} from "@/wire/rules";
import type { ZwaveAction } from "@/wire/zwave";

/** What a detail screen lets the user choose, and the trigger that holds it. */
export interface TriggerKind<Choice> {
  /** Nothing for an endpoint whose root device has gone: the hub wouldn't know it. */
  make(device: Device, choice: Choice): AnyDeviceTrigger | undefined;
  /** Nothing for a trigger of another kind. */
  read(trigger: AnyDeviceTrigger | undefined, device: Device): Choice | undefined;
}

/** The same for an action. */
export interface ActionKind<Choice> {
  make(device: Device, choice: Choice): RuleAction | undefined;
  read(action: RuleAction | undefined, device: Device): Choice | undefined;
}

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
