import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { openPopup } from "@/lib/popups";
import { fromHere } from "@/lib/screen_router";
import { deviceRequestManager } from "@/services/devices/commands/device_request_manager";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { ModifiableZwaveDevice } from "@/services/devices/kinds/modifiable_zwave_device";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { explain } from "@/services/requests/explanations";
import { isAccepted } from "@/services/requests/sync";
import { tellUnexplained } from "@/services/requests/unexplained";
import { withSpinner } from "@/services/requests/waits";

/** What the popup of a new device gives. */
export interface Naming {
  deviceName: string;
  /** Only of devices that may hang outside. */
  isOutdoor?: boolean;
  /** The label of the button that was tapped. */
  buttonClicked: string;
}

/** Saves what the user said of a new device, and leads on. */
export async function saveNewDevice(
  found: Device,
  { deviceName, isOutdoor, buttonClicked }: Naming,
  ended: AbortSignal,
): Promise<void> {
  const { goTo } = fromHere();
  // Polls may have brought another model of it, or somebody has removed it meanwhile.
  const device = devicesManager.getDeviceByPkId(found.id);
  if (!device) {
    goTo("#controls");
    return;
  }
  const page = `#controls/device/${encodeURIComponent(device.id)}`;
  const outcome = await withSpinner(async () => {
    const defaults = device instanceof ModifiableZwaveDevice && device.getDefaultSettings();
    if (defaults) tellUnexplained(await deviceRequestManager.modifyDeviceData(device, defaults));
    if (isOutdoor === undefined) return deviceRequestManager.renameDevice(device, deviceName);
    const changes = { Name: deviceName, isOutdoorMode: isOutdoor };
    const saved = await deviceRequestManager.setDeviceData({ ...device.attributes, ...changes });
    if (isAccepted(saved)) device.set(changes);
    return saved;
  });
  if (outcome.kind !== "reply" || ended.aborted) return;
  if (outcome.reply.Response === codes.errors.DuplicateDeviceName) {
    goTo(page);
    explain(outcome, texts.devicesSection.popups.invalidDevice);
    return;
  }
  tellUnexplained(outcome);
  if (buttonClicked === texts.devicesSection.popups.configure) goTo(page);
  else if (installationToolService.isInInstallationMode()) openPopup("installationToolDashboard");
  else goTo("#controls");
}
