/*
 * Defines the settings rows that Z-Wave devices add to the device page: facts about the chip and
 * the controller, flags for switches, and the settings of a lock sensor. A row is worked out from
 * the device it is given, and those that lead to an editor do so through a hash address. The two
 * flags are built by `noteFlag`, and saving the power strip flag also brings the favorites into
 * line with it.
 */
import { codes } from "@/codes";
import { getLockSensorLEDIndication } from "@/codes/lookups/devices";
import type { SettingRow } from "@/common/templates";
import { texts } from "@/i18n/manager";
import {
  getAttributeValue,
  isFeatureSupported,
  isNotMultiChannelDeviceOfSubType,
} from "@/lib/zwave_util";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { ZwaveLockSensor } from "@/services/devices/kinds/zwave_lock_sensor";
import { shortcuts } from "@/services/favorites/shortcuts";
import {
  isControllerPrimary,
  isControllerSecondary,
  isControllerSecondaryInclusion,
} from "@/services/smart_home/zwave/controller_role";
import { becomePrimary, isHubController } from "./controller_network";
import type { PlainRow, Setting } from "./device_page";
import { noteFlag } from "./notes";

const { ZWavePowerStrip, ZWaveSwitch } = codes.subdeviceTypes;

export const chipType: PlainRow = ({ device }) => ({
  label: texts.devicesSection.chipType,
  value: getAttributeValue(device, "SERIES"),
});

export const role: Setting = {
  save: becomePrimary,
  row({ device, isRestricted }) {
    const { role: label, primary, secondary, secondaryInclusion } = texts.devicesSection;
    const isGuest = isControllerSecondary(device) || isControllerSecondaryInclusion(device);
    // The link is for a hub's own controller in a secondary or inclusion role, seen by an
    // unrestricted user. Otherwise `false` is spread below, which adds no `href`, and the row only
    // shows the role.
    const canChange = isGuest && isHubController(device) && !isRestricted;
    return {
      label,
      value:
        (isControllerPrimary(device) && primary) ||
        (isControllerSecondary(device) && secondary) ||
        (isControllerSecondaryInclusion(device) && secondaryInclusion) ||
        "",
      ...(canChange && { href: `#changeStatusNetwork/${device.id}` }),
    };
  },
};

const isOutlet = ({ attributes: { subType } }: Device) =>
  subType === ZWaveSwitch || subType === ZWavePowerStrip;

/** Whether a device can be shown as a power strip: it has several outlets, and nothing else. */
export function canBePowerStrip(device: Device): boolean {
  // `every` is true for an empty list, so a device without children is judged by its own subtype
  // and features. One child of another subtype is enough to rule it out.
  return (
    isOutlet(device) &&
    (device.get("subType") === ZWavePowerStrip ||
      isFeatureSupported(device, "COMMAND_CLASS_MULTI_CHANNEL")) &&
    devicesManager.where({ ParentDeviceId: Number(device.id) }).every(isOutlet)
  );
}

export const powerStrip = noteFlag("isPowerStrip", {
  row({ device }) {
    const { isPowerStripSwitchTitle, isPowerStripSwitchSubTitleOff, isPowerStripSwitchSubTitleOn } =
      texts.devicesSection;
    const { isPowerStrip } = device.getDeviceAdditionalData();
    return {
      label: isPowerStripSwitchTitle,
      note: isPowerStrip ? isPowerStripSwitchSubTitleOff : isPowerStripSwitchSubTitleOn,
    };
  },
  onSaved: followShortcuts,
});

/** Updates the favorites, since the outlets of a power strip can't be favorites of their own. */
function followShortcuts({ id }: Device, isPowerStrip: boolean): void {
  // Works on the device that the manager holds under this id, and leaves the favorites alone if it
  // is no longer there.
  const device = devicesManager.getDeviceByPkId(id);
  if (!device) return;
  if (isPowerStrip) {
    const isOutletOf = (other: Device) => other.get("ParentDeviceId") === device.get("PkId");
    shortcuts.updateShortcuts(devicesManager.getControllableDevices().filter(isOutletOf), true);
  }
  // The favorite has to follow the flag just saved, whatever subtype the device has at this
  // moment. The subtype is set on a clone, so that the device shared through the manager keeps its
  // own.
  const subType = isPowerStrip ? ZWavePowerStrip : ZWaveSwitch;
  shortcuts.updateShortcutOfDevice(device, (device.clone() as Device).set({ subType }));
}

export const isSingleSwitch = (device: Device) =>
  isNotMultiChannelDeviceOfSubType(device, "ZWaveSwitch");

/**
 * Saving this flag has no further effect here, unlike the power strip flag, which passes
 * `onSaved`.
 */
export const reverseSwitch = noteFlag("reverseSwitch", {
  row: () => ({
    label: texts.devicesSection.reverseSwitchTitle,
    note: texts.devicesSection.reverseSwitchSubtitle,
  }),
});

/**
 * Lets a row be written for a lock sensor without a check of its own: for a device of another
 * class the row is undefined and `define` isn't called, so `getSettings` is there whenever it
 * runs. The rows made here share the same two fields.
 */
const ofLockSensor = (
  define: (sensor: ZwaveLockSensor) => SettingRow,
): Setting<"lockedPosition" | "modifyDeviceParameters"> => ({
  fields: ["lockedPosition", "modifyDeviceParameters"],
  row: ({ device }) => (device instanceof ZwaveLockSensor ? define(device) : undefined),
});

export const lockedPosition = ofLockSensor((sensor) => {
  const { lockedPosition: label, lockSensorHorizontal, lockSensorVertical } = texts.devicesSection;
  // Any value but "Vertical", even a missing one, is shown as horizontal.
  const isVertical = sensor.getSettings().lockedPosition === "Vertical";
  return {
    label,
    value: isVertical ? lockSensorVertical : lockSensorHorizontal,
    href: `#controls/setLockedPosition/${sensor.id}`,
  };
});

export const reportingInterval = ofLockSensor((sensor) => ({
  label: texts.devicesSection.reportingInterval,
  value: `${sensor.getSettings().reportingInterval} ${texts.sec}`,
  href: `#controls/setReportingInterval/${sensor.id}`,
}));

export const ledIndication = ofLockSensor((sensor) => {
  // The setting becomes a code, the code a name, and the name the end of a text key: a name "X"
  // would read `lockSensorX`. Without a name the value stays empty, and no text is looked up.
  const code = sensor.getLEDIndication(undefined, sensor.getSettings().ledIndication);
  const name = getLockSensorLEDIndication(code);
  return {
    label: texts.devicesSection.ledIndication,
    value: name && texts.devicesSection[`lockSensor${name}`],
    href: `#controls/setLedIndication/${sensor.id}`,
  };
});
