import { texts } from "@/i18n/manager";
import type { MessageTexts } from "@/lib/messages";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { panelSettings } from "@/services/hub/panel_settings";
import type { DevicePage, PageState } from "./device_page";
import { drivesCannon } from "./module_rows";
import { canHaveCode, findCodeFault, hasCode, plainCode, storedCode } from "./tag_code";

export interface Fault {
  message: MessageTexts;
  /** The field that has to be corrected. */
  field?: PageState["refused"];
}

/** Returns the reason why the page can't be saved, if there is one. */
export function findFault(page: DevicePage): Fault | undefined {
  const { device } = page;
  const name = (device.get("Name") ?? "").trim();
  const { accessCodeEmpty, badDeviceNamePopup, smokeCannonNotUniqueEndpointsPopup } =
    texts.devicesSection.popups;
  const wrongName = name.length < 2 ? badDeviceNamePopup : findNameFault(device, name);
  if (wrongName) return { message: wrongName, field: "Name" };
  const hasTypedCode = canHaveCode(page) && hasCode(page);
  const code = device.get("accessCode") ?? "";
  // Only the switch removes a code, since a field may have been emptied by mistake.
  const isEmptied = !code.trim() && plainCode(storedCode(device)) !== "";
  const wrongCode = hasTypedCode && (isEmptied ? accessCodeEmpty : findCodeFault(code));
  if (wrongCode) return { message: wrongCode, field: "accessCode" };
  if (drivesCannon(device) && !device.validateSmokeCannonEndpointsConfigurations()) {
    return { message: smokeCannonNotUniqueEndpointsPopup };
  }
  return undefined;
}

/** Returns a message if another device or the hub already has this name. */
export function findNameFault(device: Device, name: string): MessageTexts | undefined {
  const isTaken =
    devicesManager.getDeviceWithTheSameName({ Name: name }, device.id).length > 0 ||
    name === panelSettings.getCurrentPanelName();
  return isTaken ? texts.devicesSection.popups.invalidDevice : undefined;
}
