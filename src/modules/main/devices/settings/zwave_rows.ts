import { codes } from "@/codes";
import { getLockSensorLEDIndication } from "@/codes/lookups/devices";
import { texts } from "@/i18n/manager";
import {
  getAttributeValue,
  isFeatureSupported,
  isNotMultiChannelDeviceOfSubType,
  readAdditionalData,
} from "@/lib/zwave_util";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { editedDevice } from "@/services/devices/edit/edited_device";
import { ZwaveLockSensor } from "@/services/devices/kinds/zwave_lock_sensor";
import {
  isControllerPrimary,
  isControllerSecondary,
  isControllerSecondaryInclusion,
} from "@/services/smart_home/zwave/controller_role";
import type { Row } from "./device_page";

const { ZWavePowerStrip, ZWaveSwitch } = codes.subdeviceTypes;

export const chipType: Row = ({ device }) => ({
  label: texts.devicesSection.chipType,
  value: getAttributeValue(device, "SERIES"),
});

export const role: Row = ({ device, isRestricted }) => {
  const { role: label, primary, secondary, secondaryInclusion } = texts.devicesSection;
  const isGuest = isControllerSecondary(device) || isControllerSecondaryInclusion(device);
  return {
    label,
    value:
      (isControllerPrimary(device) && primary) ||
      (isControllerSecondary(device) && secondary) ||
      (isControllerSecondaryInclusion(device) && secondaryInclusion) ||
      "",
    ...(isGuest && !isRestricted && { href: `#changeStatusNetwork/${device.id}` }),
  };
};

const isOutlet = ({ attributes: { subType } }: Device) =>
  subType === ZWaveSwitch || subType === ZWavePowerStrip;

/** A switch with several outlets can be shown as one strip, if it has nothing but outlets. */
export function canBePowerStrip(device: Device): boolean {
  return (
    isOutlet(device) &&
    (device.get("subType") === ZWavePowerStrip ||
      isFeatureSupported(device, "COMMAND_CLASS_MULTI_CHANNEL")) &&
    devicesManager.where({ ParentDeviceId: Number(device.id) }).every(isOutlet)
  );
}

export const powerStrip: Row = ({ device }) => {
  const { isPowerStripSwitchTitle, isPowerStripSwitchSubTitleOff, isPowerStripSwitchSubTitleOn } =
    texts.devicesSection;
  const isOn = Boolean(readAdditionalData(device).isPowerStrip);
  return {
    label: isPowerStripSwitchTitle,
    note: isOn ? isPowerStripSwitchSubTitleOff : isPowerStripSwitchSubTitleOn,
    flag: {
      isOn,
      onChange: (isPowerStrip) => editedDevice.changeAdditionalData({ isPowerStrip }),
    },
  };
};

export const isSingleSwitch = (device: Device) =>
  isNotMultiChannelDeviceOfSubType(device, "ZWaveSwitch");

export const reverseSwitch: Row = ({ device }) => ({
  label: texts.devicesSection.reverseSwitchTitle,
  note: texts.devicesSection.reverseSwitchSubtitle,
  flag: {
    isOn: Boolean(readAdditionalData(device).reverseSwitch),
    onChange: (reverseSwitch) => editedDevice.changeAdditionalData({ reverseSwitch }),
  },
});

const ofLockSensor =
  (define: (sensor: ZwaveLockSensor) => ReturnType<Row>): Row =>
  ({ device }) =>
    device instanceof ZwaveLockSensor ? define(device) : undefined;

export const lockedPosition = ofLockSensor((sensor) => {
  const { lockedPosition: label, lockSensorHorizontal, lockSensorVertical } = texts.devicesSection;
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
  const code = sensor.getLEDIndication(undefined, sensor.getSettings().ledIndication);
  const name = getLockSensorLEDIndication(code);
  return {
    label: texts.devicesSection.ledIndication,
    value: name && texts.devicesSection[`lockSensor${name}`],
    href: `#controls/setLedIndication/${sensor.id}`,
  };
});
