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
import { isAccepted, type Outcome } from "@/services/requests/sync";
import { tellUnexplained } from "@/services/requests/unexplained";
import { withSpinner } from "@/services/requests/waits";
import type { Reply } from "@/wire/reply";
import type { Naming } from "./add_device_success_popup";
import { nameKeyFob } from "./key_fob_name";

/** A device that was just added. */
export interface NewDevice {
  device: Device;
  /** The device's name. For a key fob it is the one that the app has chosen. */
  name: string;
  /** Resolves to the outcome of the renaming if the app has chosen the name. */
  setUp: Promise<Outcome<Reply> | undefined>;
}

/**
 * Sends the first settings of a new device. This doesn't wait until the user has answered the
 * popup, since an alarm may call them away.
 */
export function setUpNewDevice(device: Device): NewDevice {
  const { Type, Name = "" } = device.attributes;
  if (Type === codes.deviceTypes.KeyFob) {
    const name = findKeyFobName(device);
    return { device, name, setUp: deviceRequestManager.renameDevice(device, name) };
  }
  return { device, name: Name, setUp: sendDefaults(device) };
}

async function sendDefaults(device: Device): Promise<undefined> {
  const defaults = device instanceof ModifiableZwaveDevice && device.getDefaultSettings();
  if (defaults) tellUnexplained(await deviceRequestManager.modifyDeviceData(device, defaults));
}

function findKeyFobName(keyFob: Device): string {
  const { userName, Id = 0 } = keyFob.attributes;
  const isTaken = (name: string) => devicesManager.some((device) => device.get("Name") === name);
  return nameKeyFob(userName ?? "", Number(Id), isTaken);
}

/** Saves what the user has entered about a new device, and opens the next screen. */
export async function saveNewDevice(
  found: NewDevice,
  naming: Naming,
  ended: AbortSignal,
): Promise<void> {
  const { goTo } = fromHere();
  const outcome = await withSpinner(() => save(found, naming));
  if (!outcome) {
    goTo("#controls");
    return;
  }
  const page = `#controls/device/${encodeURIComponent(found.device.id)}`;
  if (outcome.kind !== "reply" || ended.aborted) return;
  if (outcome.reply.Response === codes.errors.DuplicateDeviceName) {
    goTo(page);
    explain(outcome, texts.devicesSection.popups.invalidDevice);
    return;
  }
  tellUnexplained(outcome);
  if (naming.buttonClicked === texts.devicesSection.popups.configure) goTo(page);
  else if (installationToolService.isInInstallationMode()) openPopup("installationToolDashboard");
  else goTo("#controls");
}

/** Resolves to `undefined` if the device was removed meanwhile. */
async function save(
  { device: found, setUp }: NewDevice,
  { deviceName, isOutdoor }: Naming,
): Promise<Outcome<Reply> | undefined> {
  const named = await setUp;
  // A poll may have replaced the device's model, or another phone may have removed the device.
  const device = devicesManager.getDeviceByPkId(found.id);
  if (!device) return undefined;
  // If the server has refused the name that the app chose, it is sent again: now the user can read
  // the reason.
  if (named && isAccepted(named)) return named;
  if (isOutdoor === undefined) return deviceRequestManager.renameDevice(device, deviceName);
  const changes = { Name: deviceName, isOutdoorMode: isOutdoor };
  const saved = await deviceRequestManager.setDeviceData({ ...device.attributes, ...changes });
  if (isAccepted(saved)) device.set(changes);
  return saved;
}
