import { codes } from "@/codes";
import { sameId } from "@/lib/ids";
import { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { Rule } from "@/services/rules/rule";
import { rules } from "@/services/rules/rules";
import type { Id } from "@/wire/reply";
import type { RuleRecord } from "@/wire/rules";
import type { ShortcutRecord } from "@/wire/storage";

/** What a shortcut can lead to. */
export type Target = Rule | RuleRecord | Device;

const { deviceTypes, shortcutTypes, triggerTypes } = codes;

const kinds: Readonly<Record<number, number>> = {
  [deviceTypes.ZWave]: shortcutTypes.ZWave,
  [deviceTypes.NestThermostat]: shortcutTypes.Nest,
  [deviceTypes.PhotoPir]: shortcutTypes.Camera,
  [deviceTypes.CameramanagerCamera]: shortcutTypes.Camera,
  [deviceTypes.ProvisionCamera]: shortcutTypes.Camera,
};

type Description = Omit<ShortcutRecord, "shortcutPosition">;

/** Returns `undefined` for devices that no shortcut can lead to. */
export function createShortcut(target: Target): Description | undefined {
  return target instanceof Device ? describeDevice(target) : describeRule(target);
}

function describeRule(rule: Rule | RuleRecord): Description {
  const [name, trigger] =
    rule instanceof Rule
      ? [rule.get("name"), rule.get("triggerArmMode")]
      : [rule.Name, rule.Triggers?.[0]];
  return {
    shortcutId: (rule instanceof Rule ? rule.get("Id") : rule.Id) ?? 0,
    shortcutName: name ?? "",
    shortcutType: shortcutTypes.Rule,
    isTap: trigger?.TypeId === triggerTypes.UserActionTrigger,
  };
}

function describeDevice({ attributes }: Device): Description | undefined {
  const { PkId, Type = 0, subType, serialNumber, Name = "" } = attributes;
  const kind = kinds[Type];
  if (kind === undefined) return undefined;
  const parts = [PkId, Type, ...(kind === shortcutTypes.ZWave ? [subType] : []), serialNumber];
  return { shortcutId: parts.join("."), shortcutName: Name, shortcutType: kind, isTap: false };
}

const partsOf = (id: Id) => String(id).split(".");

/**
 * Whether a shortcut leads to a rule or device. Only the first part of the id counts, since the
 * other parts may have changed.
 */
export function leadsTo(shortcut: ShortcutRecord, target: Target): boolean {
  const own = createShortcut(target);
  if (own?.shortcutType !== shortcut.shortcutType) return false;
  return sameId(partsOf(own.shortcutId)[0], partsOf(shortcut.shortcutId)[0]);
}

export function findRule({ shortcutId, shortcutType }: ShortcutRecord): Rule | undefined {
  return shortcutType === shortcutTypes.Rule ? rules.get(shortcutId) : undefined;
}

/**
 * Finds a shortcut's device by its key, or else by its serial number: a device that was removed and
 * added again has another key.
 */
export function findDevice({ shortcutId, shortcutType }: ShortcutRecord): Device | undefined {
  if (shortcutType === shortcutTypes.Rule) return undefined;
  const [key = "", type, ...rest] = partsOf(shortcutId);
  const serialNumber = rest.at(-1);
  const device = devicesManager.getDeviceByPkId(key);
  if (device?.get("serialNumber") === serialNumber) return device;
  return devicesManager.findWhere({ Type: Number(type), serialNumber });
}

/** Reads the kind of device from the shortcut's id, which works for removed devices, too. */
export function readKind({ shortcutId }: ShortcutRecord): { Type: number; subType: number } {
  const [, type, subType] = partsOf(shortcutId);
  return { Type: Number(type), subType: Number(subType) };
}

/** Numbers the shortcuts by their place in the list. */
export function inOrder(
  shortcuts: readonly (Description | ShortcutRecord)[],
): readonly ShortcutRecord[] {
  return shortcuts.map((shortcut, index) => ({ ...shortcut, shortcutPosition: index + 1 }));
}
