/*
 * Finds the hub's devices, or their distinct types, that can serve in a rule. Functions that take
 * `used` leave out the devices which those parts already name, and Z-Wave lookups by subtype also
 * require the `enabledForRules` flag. Everything is read from `devicesManager` at the time of the
 * call, so no result is kept here.
 */
import { codes } from "@/codes";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import type { Id } from "@/wire/reply";

/** A trigger or an action of a rule; it may be about a device. */
interface Part {
  device?: Device;
}

const { ZWavePowerStrip, ZWaveSwitch } = codes.subdeviceTypes;

export const getFilteredDeviceTypes = (used: Part[]) =>
  distinct(unused(devicesManager.models, used), "Type");

export const getFilteredZwaveTypes = (used: Part[]) =>
  distinct(unused(devicesManager.models, used).filter(isEnabledForRules), "subType");

export function getDevicesByTypesWithoutTrigger(types: readonly Id[], used: Part[]): Device[] {
  return unused(devicesManager.getDevicesByTypes(types), used);
}

export function getDevicesBySubTypesWithoutTrigger(
  subTypes: readonly Id[],
  used: Part[],
): Device[] {
  const devices = subTypes.flatMap((subType) => devicesManager.getDevicesBySubType(subType));
  return unused(devices, used).filter(
    (device) => isEnabledForRules(device) && device.isEnabledForRuleTrigger(),
  );
}

/** Returns the devices of these kinds. Power strips are included with the switches. */
export function getDevicesByTypesAndSubtype(kinds: { type?: Id; subType?: Id }[]): Device[] {
  // If a kind has both fields, `type` wins. Nothing removes duplicates: asking for switches and
  // for power strips returns each strip twice.
  return kinds.flatMap(({ type, subType }) => {
    if (type !== undefined) return devicesManager.getDevicesByTypes([type]);
    // Without the dongle, kinds given by `subType` yield nothing.
    if (subType === undefined || !devicesManager.isDongleConnected()) return [];
    const subTypes = subType === ZWaveSwitch ? [subType, ZWavePowerStrip] : [subType];
    return subTypes
      .flatMap((each) => devicesManager.getDevicesBySubType(each))
      .filter(isEnabledForRules);
  });
}

function isEnabledForRules(device: Device): boolean {
  return Boolean(device.get("enabledForRules"));
}

function unused(devices: Device[], parts: Part[]): Device[] {
  // Parts without a device add `undefined` to the set, which excludes no device that has an id.
  const keys = new Set(parts.map(({ device }) => device?.id));
  return devices.filter((device) => !keys.has(device.id));
}

function distinct<Field extends "Type" | "subType">(devices: Device[], field: Field) {
  return [...new Set(devices.map((device) => device.get(field)))];
}
