import { codes } from "@/codes";
import type { Device } from "@/services/devices/device";
import type { RuleAction } from "@/wire/rules";
import { type ArmModeRow, armModes } from "./arm_modes";
import { actions } from "./kinds";
import { type AnyAction, type Cause, type DeviceKind, isOf } from "./kinds/kind";
import { armActions } from "./kinds/without_device";
import type { Rule } from "./rule";
import { getActionCode, getActionCodes, getActionKind, getTriggerKind } from "./rule_codes";
import { getDevicesByTypesAndSubtype } from "./rule_devices";
import { getDevice } from "./rule_parts";
import { getFireEndpoint, getSmokeCannon } from "./smoke_cannon";

const { SystemAction, ThirdPartyAction } = codes.actionTypes;

interface Offer {
  devices: Device[];
  /** The kinds of action that can be added, apart from arming and disarming. */
  deviceTypes: (typeof actions)[number][];
  /** The modes that the rule can set. Left out if the rule may not arm or disarm. */
  armModes?: readonly ArmModeRow[];
}

/** Returns the text key of an action in `rules.newEventTypes`. */
export const getTypeName = (action: RuleAction): string =>
  getActionKind(action)?.name ??
  (action.TypeId === ThirdPartyAction ? "ipcamera-video" : "z-waveUnknown");

export const getIconFor = (action: RuleAction) => getActionKind(action)?.icon;

/** Returns the group of the rule's trigger, which decides what actions are possible. */
function getCause(rule: Rule): Cause | undefined {
  const { schedule, triggerArmMode, triggerDevice } = rule.attributes;
  const trigger = triggerArmMode ?? triggerDevice;
  if (trigger) return getTriggerKind(trigger)?.cause;
  return schedule?.Duration ? "range" : "time";
}

/** Returns what can be added to the rule next. */
export function getPossibleActions(rule: Rule): Offer {
  const cause = getCause(rule);
  const mayFollow = ({ follows }: Pick<AnyAction, "follows">) =>
    cause !== undefined && follows.includes(cause);
  const allowed = actions.filter(mayFollow);
  const held: readonly unknown[] = getActionCodes(rule);
  const offered = allowed.filter(
    (kind: AnyAction) =>
      kind.isAvailable?.() !== false && !(kind.isOnce && held.includes(kind.code)),
  );
  const devices = findDevices(rule, allowed);
  return {
    devices,
    deviceTypes: [
      ...new Set([
        ...devices.flatMap((device) =>
          offered.filter((kind) => kind.devices.some((each) => isOf(each, device))),
        ),
        ...offered.filter((kind) => !kind.devices.length),
      ]),
    ],
    ...(armActions.some(mayFollow) && { armModes: armModes.slice(0, -1) }),
  };
}

function findDevices(rule: Rule, allowed: readonly AnyAction[]): Device[] {
  const kinds = allowed.flatMap(({ devices }) => devices);
  const trigger = getDevice(rule.get("triggerDevice"));
  const taken = new Set([
    ...rule.getActions().map((action) => getDevice(action)?.id),
    trigger?.id,
    trigger?.get("ParentDeviceId"),
  ]);
  const found = new Set(getDevicesByTypesAndSubtype(kinds));
  return [...found].filter((device) => !taken.has(device.id) && !isKeptForCannon(device, rule));
}

/**
 * Whether the device is an output of a smoke cannon that this rule can't use. Only rules that
 * arming or disarming starts can use these outputs, and none can release the smoke.
 */
function isKeptForCannon(device: Device, rule: Rule): boolean {
  const cannon = getSmokeCannon(device);
  if (!cannon) return false;
  const isForArming = !rule.get("schedule") && getCause(rule) === "arming";
  return !isForArming || device.get("Id") === getFireEndpoint(cannon);
}

/** Returns the devices that can still be used for this kind of action. */
export function getDeviceTypeCodes(rule: Rule, code: string): Device[] {
  const kinds: readonly DeviceKind[] = actions.find((kind) => kind.code === code)?.devices ?? [];
  const { devices } = getPossibleActions(rule);
  return kinds.flatMap((kind) => devices.filter((device) => isOf(kind, device)));
}

/**
 * Adds an action of a kind that a rule can have only once, and replaces an earlier one. Arming and
 * disarming count as one kind.
 */
export function addOnlyAction(rule: Rule, action: RuleAction): void {
  const kindOf = (each: RuleAction) =>
    each.TypeId === SystemAction ? "arm mode" : getActionCode(each);
  const others = rule.getActions().filter((each) => kindOf(each) !== kindOf(action));
  rule.setActions([...others, action]);
}
