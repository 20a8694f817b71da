/*
 * Answers yes-or-no questions about the hub's devices and narrows lists of them for the rule
 * editor. The lists come from `DeviceLists`. The helpers at the end then drop devices that a rule
 * already uses, drop those not enabled for rules, or reduce devices to distinct hub ids, types or
 * subtypes. Nothing is stored between calls.
 */
import { codes } from "@/codes";
import { sameId } from "@/lib/ids";
import { isMainZWaveController } from "@/lib/zwave_util";
import type { DeviceRecord } from "@/wire/devices";
import type { Id } from "@/wire/reply";
import type { Device } from "./device";
import { DeviceLists } from "./device_lists";
import { ZwaveMimo } from "./kinds/zwave_mimo";

/** A trigger or an action of a rule; it may be about a device. */
interface RulePart {
  device?: Device;
}

const { Tag, TagReader, TagReaderKeypad, ZWave } = codes.deviceTypes;
const { ZWavePowerStrip, ZWaveSwitch } = codes.subdeviceTypes;

/** What screens and services ask about the hub's devices as a whole, and for rules. */
export class DeviceQueries extends DeviceLists {
  qb7Exist = () => this.getDevicesByTypes([TagReader]).length > 0;
  kpdExist = () => this.getDevicesByTypes([TagReaderKeypad]).length > 0;
  hasSmokeCannon = () =>
    this.some((device) => device instanceof ZwaveMimo && device.isSmokeCannon());

  /** Z-Wave nodes without the hub's controller don't count. */
  isMainHubEmpty(): boolean {
    const devices = this.getDevicesOfPanel();
    if (!devices.length) return true;
    // With three devices that are all Z-Wave nodes and no controller, 3 equals 3 and the hub
    // counts as empty. A siren besides them makes it 3 against 4, so it doesn't.
    return this.getDevicesByTypes([ZWave]).length === devices.length && !this.isDongleConnected();
  }

  getPanelIDsWithMainZwaveController(): number[] {
    return panelIds(this.filter(isMainZWaveController));
  }

  isPanelHaveZwaveController(panelId: Id): boolean {
    return this.getPanelIDsWithMainZwaveController().some((id) => sameId(id, panelId));
  }

  getExistingDeviceCodePanelIds = (type: number) => panelIds(this.getDevicesByTypes([type]));
  getExistingDeviceCodesPanelIds = (types: number[]) => panelIds(this.getDevicesByTypes(types));

  isHDCameraExistProvision(uid: string): boolean {
    // An empty `uid` matches nothing, not even a device whose own `Uid` is empty.
    return this.some((device) => Boolean(uid) && device.get("Uid") === uid);
  }

  /** Letters, digits and blanks only. */
  getHDCameraAlphaNumericMacAddress = (address: string) => address.replace(/[^a-z\d\s]/gi, "");

  /** The devices whose names a new name of the device called `name` is compared with. */
  getDevicesName(name: string): Device[] {
    return this.filter((device) => Boolean(device.get("Name")) && device.get("Name") !== name);
  }

  /** Others with these fields. A tag that several hubs know has one name everywhere. */
  getDeviceWithTheSameName(fields: Partial<DeviceRecord>, key: Id): Device[] {
    const own = this.getDeviceByPkId(key);
    const others = this.where(fields).filter(
      (device) => own?.get("Type") !== Tag || device.get("Id") !== own.get("Id"),
    );
    // A device that isn't a tag can still match itself. If it's the first match, the name counts
    // as free.
    return sameId(others[0]?.id, key) ? [] : others;
  }

  getTagAccessCodeDuplications(): string[] {
    const taken = this.getTags().flatMap((tag) => tag.get("accessCode") || []);
    // A code is taken from its second occurrence on, and the set then lists it once: A, B, A, A
    // gives A. Tags without a code were dropped before.
    return [...new Set(taken.filter((code, index) => taken.indexOf(code) < index))];
  }

  getFilteredDeviceTypes = (used: RulePart[]) => distinct(unused(this.models, used), "Type");
  getFilteredZwaveTypes = (used: RulePart[]) =>
    distinct(unused(this.models, used).filter(isEnabledForRules), "subType");

  getDevicesByTypesWithoutTrigger(types: readonly Id[], used: RulePart[]): Device[] {
    return unused(this.getDevicesByTypes(types), used);
  }

  getDevicesBySubTypesWithoutTrigger(subTypes: readonly Id[], used: RulePart[]): Device[] {
    const devices = subTypes.flatMap((subType) => this.getDevicesBySubType(subType));
    return unused(devices, used).filter(
      (device) => isEnabledForRules(device) && device.isEnabledForRuleTrigger(),
    );
  }

  /** Power strips are offered with the switches. */
  getDevicesByTypesAndSubtype(kinds: { type?: Id; subType?: Id }[]): Device[] {
    return kinds.flatMap(({ type, subType }) => {
      // A `type` takes precedence over a `subType`, and its devices are returned even if they
      // aren't enabled for rules.
      if (type !== undefined) return this.getDevicesByTypes([type]);
      if (subType === undefined || !this.isDongleConnected()) return [];
      const subTypes = subType === ZWaveSwitch ? [subType, ZWavePowerStrip] : [subType];
      return subTypes.flatMap((each) => this.getDevicesBySubType(each)).filter(isEnabledForRules);
    });
  }
}

function isEnabledForRules(device: Device): boolean {
  return Boolean(device.get("enabledForRules"));
}

function unused(devices: Device[], parts: RulePart[]): Device[] {
  // A part without a device adds `undefined`, which excludes no device that has an id.
  const keys = new Set(parts.map(({ device }) => device?.id));
  return devices.filter((device) => !keys.has(device.id));
}

function panelIds(devices: Device[]): number[] {
  // The set keeps the order in which the hubs first appear. `Number` makes ids given as text and
  // as numbers equal.
  return [...new Set(devices.map((device) => Number(device.get("PanelId"))))];
}

function distinct<Field extends "Type" | "subType">(devices: Device[], field: Field) {
  return [...new Set(devices.map((device) => device.get(field)))];
}
