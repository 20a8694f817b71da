import { texts } from "@/i18n/manager";
import type { MessageTexts } from "@/lib/messages";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelSettings } from "@/services/hub/panel_settings";
import type { DevicePage } from "./device_page";
import { drivesCannon } from "./module_rows";
import { canHaveCode, findCodeFault, hasCode } from "./tag_code";

/** What keeps the page from being saved, if anything. */
export function findFault(page: DevicePage): MessageTexts | undefined {
  const { device } = page;
  const name = device.get("Name") ?? "";
  const { badDeviceNamePopup, smokeCannonNotUniqueEndpointsPopup } = texts.devicesSection.popups;
  if (name.length < 2) return badDeviceNamePopup;
  const taken = findNameFault(device, name);
  if (taken) return taken;
  if (canHaveCode(page) && hasCode(page)) return findCodeFault(device.get("accessCode") ?? "");
  if (drivesCannon(device) && !device.validateSmokeCannonEndpointsConfigurations()) {
    return smokeCannonNotUniqueEndpointsPopup;
  }
  return undefined;
}

/** Devices and their hub have different names. */
export function findNameFault(device: Device, name: string): MessageTexts | undefined {
  const isTaken =
    devicesManager.getDeviceWithTheSameName({ Name: name }, device.id).length > 0 ||
    name === panelSettings.getCurrentPanelName();
  return isTaken ? texts.devicesSection.popups.invalidDevice : undefined;
}
