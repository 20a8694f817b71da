import { codes } from "@/codes";
import { getDeviceTypeString, getSubDeviceTypeString } from "@/codes/lookups/devices";
import { findText, texts } from "@/i18n/manager";
import { type DeviceLike, fieldsOf, isRegularMultiChannelDevice } from "@/lib/zwave_util";
import { Device } from "@/services/devices/device";
import { getDeviceIcon } from "@/services/devices/device_icon";
import { updateAgent } from "@/services/polling/update_agent";
import type { DeviceRecord } from "@/wire/devices";
import { type Content, classIcon } from "./templates";

const { deviceTypes } = codes;

/** How a device is shown wherever it appears. */
interface DeviceFace {
  /** Empty for kinds without a picture. */
  icon: Content;
  name: string;
  /** Empty for kinds without a text. */
  kind: string;
}

/** Returns the key under which the icon and the text of the device's kind are found. */
function deviceKind(device: DeviceLike): string {
  const fields = fieldsOf(device);
  if (fields.Type !== deviceTypes.ZWave)
    return getDeviceTypeString(fields.Type) ?? "ZWaveController";
  if (isRegularMultiChannelDevice(device)) return "ZWaveMultiChannel";
  return device instanceof Device
    ? device.getSubTypeName()
    : getSubDeviceTypeString(fields.subType);
}

export function deviceFace(device: DeviceLike): DeviceFace {
  const kind = deviceKind(device);
  const fields = fieldsOf(device);
  const icon = getDeviceIcon(fields.Type, kind);
  return {
    icon: icon ? classIcon(icon + contactClasses(fields), word(fields)) : undefined,
    name: fields.Name ?? "",
    kind: findText(kind) ?? "",
  };
}

const contacts: readonly number[] = [
  deviceTypes.MagneticContact,
  deviceTypes.UniversalTransmitterSecurity,
];

/** A word for users who can't see the icon's colour. */
const word = ({ Type = 0, isOpen }: Partial<DeviceRecord>) =>
  isOpen && contacts.includes(Type) && !updateAgent.isBehind()
    ? texts.devicesSection.garageDoorController.statusOpened
    : undefined;

/**
 * Returns the style classes for a contact, whose colour shows whether it is open. Door contacts
 * have a different icon for each state, too. After a pause, a contact is grey until the next poll.
 */
function contactClasses({ Type, isOpen }: Partial<DeviceRecord>): string {
  const [shape, tone] = updateAgent.isBehind()
    ? ["_unknown", " light_grey_icon"]
    : isOpen
      ? ["_unlock", " red_icon"]
      : ["_lock", " green_icon"];
  if (Type === deviceTypes.MagneticContact) return shape + tone;
  return Type === deviceTypes.UniversalTransmitterSecurity ? tone : "";
}
