import { codes } from "@/codes";
import { getTriggerEventString } from "@/codes/lookups/rules";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import type { AnyDeviceTrigger } from "@/wire/rules";
import { deviceTriggers } from "./kinds";
import type { AnyTrigger } from "./kinds/kind";
import type { Rule } from "./rule";
import { getTriggerCode } from "./rule_codes";
import {
  getDevicesBySubTypesWithoutTrigger,
  getDevicesByTypesWithoutTrigger,
  getFilteredDeviceTypes,
  getFilteredZwaveTypes,
} from "./rule_devices";
import { getDevice } from "./rule_parts";

type Section = "schedule" | "arm-modes" | "devices" | "tap";

const findKind = (code: string | undefined): AnyTrigger | undefined =>
  deviceTriggers.find((kind) => kind.code === code);

/**
 * Returns the kinds of device trigger for which there is a device that the rule's actions don't
 * use.
 */
export function getPossibleTriggers(rule: Rule): (typeof deviceTriggers)[number][] {
  const used = getUsedDevices(rule);
  const types = getFilteredDeviceTypes(used);
  const subTypes = devicesManager.isDongleConnected() ? getFilteredZwaveTypes(used) : [];
  const kindsOf = (key: "type" | "subType", found: readonly unknown[]) =>
    found.flatMap((value) =>
      deviceTriggers.filter(
        ({ devices }: AnyTrigger) => value && devices.some((each) => each[key] === value),
      ),
    );
  return [...new Set([...kindsOf("type", types), ...kindsOf("subType", subTypes)])];
}

/** The devices that can be the trigger of this kind. */
export function getTriggerDevices(rule: Rule, code: string): Device[] {
  const kind = findKind(code);
  const all = (key: "type" | "subType") => kind?.devices.flatMap((each) => each[key] ?? []) ?? [];
  const used = getUsedDevices(rule);
  const devices = [
    ...getDevicesByTypesWithoutTrigger(all("type"), used),
    ...getDevicesBySubTypesWithoutTrigger(all("subType"), used),
  ];
  return devices.filter((device) => kind?.isToldBy?.(device) !== false);
}

const getUsedDevices = (rule: Rule) =>
  rule.getActions().map((action) => ({ device: getDevice(action) }));

/**
 * Returns the text key of a trigger in `rules.newEventTypes`. For security devices it is the name
 * of the event, such as "Open".
 */
export function getEventType(trigger: AnyDeviceTrigger): string | undefined {
  return trigger.TypeId === codes.triggerTypes.ZolTrigger
    ? getTriggerEventString(trigger.Event)
    : findKind(getTriggerCode(trigger))?.name;
}

/** Returns the kinds of trigger that can still be added to the rule. */
export function getAvailableSections(rule: Rule): Section[] {
  const { schedule, triggerArmMode, triggerDevice } = rule.attributes;
  const hasTrigger = Boolean(triggerArmMode || triggerDevice);
  if (!schedule) return hasTrigger ? ["schedule"] : ["schedule", "arm-modes", "devices", "tap"];
  const isRange = schedule.Duration > 0;
  return isRange && !hasTrigger ? ["arm-modes", "devices"] : [];
}
