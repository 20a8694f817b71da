/*
 * Defines the settings rows for how a device takes part in the alarm, and the row that names its
 * hub or repeater. Arm modes, alarm behaviour and the connection show the present value and link
 * to a screen of their own, while pet immunity and chime are switches built by `flagFor`. The
 * texts are read inside the row functions, each time a row is made.
 */
import type { codes } from "@/codes";
import { getDeviceSecurityModeKeyName } from "@/codes/lookups/devices";
import { texts } from "@/i18n/manager";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelSettings } from "@/services/hub/panel_settings";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { flagFor, leadAway, type Setting } from "./device_page";

export const armModes: Setting<"dayPartition" | "nightPartition"> = {
  fields: ["dayPartition", "nightPartition"],
  row({ device }) {
    const { armTypeTitle, armTypeSubtitle, fullMode, dayMode, nightMode } = texts.devicesSection;
    // Full mode is listed for every device, since only the other two have a flag. With
    // `dayPartition` true and `nightPartition` false, the value is the full and day labels joined
    // by ", "; `filter(Boolean)` drops the false entry.
    const { dayPartition, nightPartition } = device.attributes;
    return {
      label: armTypeTitle,
      note: armTypeSubtitle,
      value: [fullMode, dayPartition && dayMode, nightPartition && nightMode]
        .filter(Boolean)
        .join(", "),
      href: `#controls/armMode/${device.id}`,
    };
  },
};

export const detectionBehavior: Setting<"securityMode"> = {
  fields: ["securityMode"],
  row({ device }) {
    // A device without a mode is shown as mode 0. The lookup returns a key of the texts, not a
    // label, and without a key the row has no label to show as its value.
    const mode = getDeviceSecurityModeKeyName(device.get("securityMode") ?? 0);
    return {
      label: texts.devicesSection.alarmBehaviorTitle,
      value: mode && texts.devicesSection[mode as keyof typeof codes.deviceSecurityMode],
      href: `#controls/securityMode/${device.id}`,
    };
  },
};

export const petImmune = flagFor("petImmune", ({ device }) => {
  const { petImmuneInstalled, petImmuneInstalledEnabled, petImmuneInstalledDisabled } =
    texts.devicesSection;
  return {
    label: petImmuneInstalled,
    note: device.get("petImmune") ? petImmuneInstalledEnabled : petImmuneInstalledDisabled,
    isShown: panelServicePackage.isActionAllowed("PetImmune"),
  };
});

export const chime = flagFor("chime", () => ({ label: texts.devicesSection.chime }));

/** The hub or repeater that a device belongs to. Shown only if there are repeaters. */
export const connectedTo: Setting = {
  isSavedThere: true,
  row(page) {
    const { device } = page;
    if (!devicesManager.getRepeaters().length) return undefined;
    // No repeater with this panel ID means that the device is connected to the hub itself, so the
    // current panel's name is shown instead.
    const repeater = devicesManager.getRepeaterByPanelId(device.get("PanelId"));
    return {
      label: texts.devicesSection.connectedTo,
      value: repeater?.get("Name") ?? panelSettings.getCurrentPanelName(),
      ...leadAway(page, `#controls/connectToPanel/${device.id}`),
    };
  },
};
