import type { codes } from "@/codes";
import { getDeviceSecurityModeKeyName } from "@/codes/lookups/devices";
import { texts } from "@/i18n/manager";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { leadAway, type Row } from "./device_page";

export const armModes: Row = ({ device }) => {
  const { armTypeTitle, armTypeSubtitle, fullMode, dayMode, nightMode } = texts.devicesSection;
  const { dayPartition, nightPartition } = device.attributes;
  return {
    label: armTypeTitle,
    note: armTypeSubtitle,
    value: [fullMode, dayPartition && dayMode, nightPartition && nightMode]
      .filter(Boolean)
      .join(", "),
    href: `#controls/armMode/${device.id}`,
  };
};

export const detectionBehavior: Row = ({ device }) => {
  const mode = getDeviceSecurityModeKeyName(device.get("securityMode") ?? 0);
  return {
    label: texts.devicesSection.alarmBehaviorTitle,
    value: mode && texts.devicesSection[mode as keyof typeof codes.deviceSecurityMode],
    href: `#controls/securityMode/${device.id}`,
  };
};

export const petImmune: Row = ({ device, draft }) => {
  const isOn = Boolean(device.get("petImmune"));
  const { petImmuneInstalled, petImmuneInstalledEnabled, petImmuneInstalledDisabled } =
    texts.devicesSection;
  return {
    label: petImmuneInstalled,
    note: isOn ? petImmuneInstalledEnabled : petImmuneInstalledDisabled,
    flag: { isOn, onChange: (petImmune) => draft.change({ petImmune }) },
    isShown: panelServicePackage.isActionAllowed("PetImmune"),
  };
};

export const chime: Row = ({ device, draft }) => ({
  label: texts.devicesSection.chime,
  flag: { isOn: Boolean(device.get("chime")), onChange: (chime) => draft.change({ chime }) },
});

/** Where there is something to choose: the hub, or one of its repeaters. */
export const connectedTo: Row = (page) => {
  const { device } = page;
  if (!devicesManager.getRepeaters().length) return undefined;
  const repeater = devicesManager.getRepeaterByPanelId(device.get("PanelId"));
  return {
    label: texts.devicesSection.connectedTo,
    value: repeater?.get("Name") ?? panelSettings.getCurrentPanelName(),
    ...leadAway(page, `#controls/connectToPanel/${device.id}`),
  };
};
